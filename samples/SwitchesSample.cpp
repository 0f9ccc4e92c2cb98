#include "engine/input/Input.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UiSystem.h"
#include "game/core/GameManager.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/SmallComponents.h"
#include "game/input/InputDevices.h"

/// Wires the scene "samples/switches": widgets that are ready for use, and that no screen of the game needs.
class SwitchesSample : public Component {
	COMPONENT(SwitchesSample, Component)

	Needed<UGUIEvent> handle; // turns the watcher when it is dragged
	Needed<TestTargetAngle> watcher;
	Needed<Text> angleText;
	float turn = 0.4f; // degrees a pixel
	FIELDS(handle, watcher, angleText, turn)

	void OnStart() override {
		Input& input = world->Get<Input>();
		for (auto* hint : object->GetAllInChildren<InputDeviceCheck>(true)) {
			hint->OnActiveDeviceChange(input.LastUsed());
			input.onDeviceChange.Add(hint, [hint](InputDevice& device) { hint->OnActiveDeviceChange(&device); });
		}
		handle->onDrag.Add(this, [this](const PointerEvent& e) {
			watcher->object->SetRotation(watcher->object->Rotation() * Euler({0, e.delta.x * turn, 0}));
		});
	}
	void OnLateUpdate(float) override { angleText->SetText(NumberText(watcher->angle) + "°"); }

	void Earn() { GameManager::Instance()->AddCoin(1250, true); }
	OPERATIONS(Earn)
};
REGISTER_COMPONENT(SwitchesSample)
