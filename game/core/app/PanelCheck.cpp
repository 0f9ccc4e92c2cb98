// What --check asks of panels: the player can leave them.
#include "engine/app/Check.h"
#include "engine/ui/Widgets.h"
#include "game/core/app/Findings.h"
#include "game/ui/widgets/PanelBase.h"

// Reports a panel whose Window/Close is switched on and has a Button, but whose onClick holds no
// calls. A prefab that does not load, has no ModalPanel on its root, or lacks that object or its
// Button passes without a finding.
static void CheckPanel(World& world, const std::string& path) {
	auto* loaded = world.assets.Load<Template>(path);
	const SceneObject* panel = loaded ? loaded->Original() : nullptr;
	SceneObject* close = panel && panel->GetComponent<ModalPanel>() ? panel->Find("Window/Close") : nullptr;
	if (auto* button = close && close->IsActiveSelf() ? close->GetComponent<Button>() : nullptr)
		Findings{path}.Expect(!button->onClick.calls.Empty(), "Window/Close does nothing: give it an onClick, or switch it off");
}
static const bool checksPanels = AddContentCheck("UI/Prefabs/", CheckPanel);
