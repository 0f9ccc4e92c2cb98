#pragma once
#include "engine/core/World.h"

/// The row of the companions' weapon slots, shown in rest rooms. Its children are LevelSlots, each with a button "Remove" that
/// takes the weapon away.
class GoobinSlotControl : public Component {
	COMPONENT(GoobinSlotControl, Component)

public:
	void Show() { SetShown(true); }
	void Hide() { SetShown(false); }
	void RemoveAllWeapon();
	OPERATIONS(Show, Hide, RemoveAllWeapon)

private:
	void OnStart() override;
	void OnDrag(const PointerEvent&) override {} // takes the press from a button on it: a thumb that sweeps by removes nothing
	void SetShown(bool shown);
	void Refresh();
	void ShowNote();

	Optional<SceneObject> noteGo; // what the buttons are for
	FIELDS(noteGo)
	bool isShown_ = false;
};
