#include "engine/ui/Widgets.h"
#include "game/core/SceneInstance.h"
#include "game/core/util/TavroUtils.h"
#include "game/run/rules/ModeReach.h"
#include "game/ui/widgets/PanelBase.h"
#include "game/ui/widgets/UiHelpers.h"

/// Explains the status effects on one page, and the reactions between them on another.
class DebuffShowPanel : public ModalPanel {
	COMPONENT(DebuffShowPanel, ModalPanel)

public:
	/// Loads it at its first use in a scene. It lies on the top canvas, as do the panels that open it.
	static void ShowDebuffPanel() {
		if (auto* panel = SceneInstance<DebuffShowPanel>()) return panel->Show();
		Ui::Spawn<DebuffShowPanel>("UI/Prefabs/DebuffShow/DebuffShow", Ui::CanvasTop(), [](auto& panel) { panel.Show(); });
	}

private:
	Needed<Toggle> debuffToggle, chainToggle;
	Needed<SceneObject> debuffLayerGo, chainLayerGo;
	FIELDS(debuffToggle, chainToggle, debuffLayerGo, chainLayerGo)

	void OnCreate() override {
		for (Toggle* tab : {debuffToggle.Get(), chainToggle.Get()})
			tab->onChange.Add(this, [this, isDebuffTab = tab == debuffToggle.Get()](bool isOn) {
				if (isOn) ShowPage(isDebuffTab);
			});
	}
	void OnOpen() override {
		debuffToggle->SetOn(true);
		ShowPage(true);
	}
	void ShowPage(bool debuffs) {
		debuffLayerGo->SetActive(debuffs);
		chainLayerGo->SetActive(!debuffs);
	}
};
REGISTER_COMPONENT(DebuffShowPanel)

/// The small button that opens it from other panels, in the modes that have status effects.
class DebuffTipBtn : public Component {
	COMPONENT(DebuffTipBtn, Component)

	void OnStart() override { object->SetActive(ModeReach::Enemies()); }
	void OnDebuffTipClick() {
		if (TavroUtils::CanClick("ShowDebuffPanel", 0.5f)) DebuffShowPanel::ShowDebuffPanel();
	}
	OPERATIONS(OnDebuffTipClick)
};
REGISTER_COMPONENT(DebuffTipBtn)
