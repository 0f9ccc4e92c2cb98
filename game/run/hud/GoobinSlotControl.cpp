/*
 * Shows the companions' weapon slots and lets the player empty them. A change of slots leads to
 * Refresh, which fills the rows, and a newly active room leads to SetShown. Both end in ShowNote,
 * since the note depends on the slots as well as on whether the row is shown.
 */
#include "game/run/hud/GoobinSlotControl.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Widgets.h"
#include "game/actors/companions/SonSlimeContainer.h"
#include "game/core/EventManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rules/StageControl.h"
#include "game/run/widgets/OfferCard.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(GoobinSlotControl)

void GoobinSlotControl::OnStart() {
	auto* slots = SonSlimeContainer::Instance();
	// Without slots the row switches itself off before it listens to anything, so no room brings
	// it back.
	if (!slots || !slots->HaveSlot()) return object->SetActive(false);
	slots->OnSlotChange.Add(this, [this](int) { Refresh(); });
	EventManager::StartListening(EVENT_LEVELPART_ACTIVE, this, [this] {
		LevelPart* room = StageControl::CurrentLevelPart();
		// The start part is left out even if it counts as a rest part.
		SetShown(room && room->IsRestPart && room->partType != LevelPart::PartType::StartPart);
	});
	Refresh();
}

void GoobinSlotControl::SetShown(bool shown) {
	auto* group = TavroUtils::AddMissingComponent<Group>(*object);
	// Hiding works through the group and leaves the object active. An invisible row must not catch
	// presses, so these flags go with the alpha.
	group->interactable = group->blocksRays = shown;
	group->alpha = shown;
	isShown_ = shown;
	ShowNote();
}

void GoobinSlotControl::ShowNote() {
	auto* slots = SonSlimeContainer::Instance();
	Ui::Show(noteGo, isShown_ && slots && !slots->CheckEmptySlot());
}

void GoobinSlotControl::Refresh() {
	// Held as a Ref because the click handlers below keep it after this call.
	Ref<SonSlimeContainer> slots = SonSlimeContainer::Instance();
	int slot = 0;
	for (SceneObject* row : Ui::ShowRows(*object, size_t(slots->MaxSlotNumber()))) {
		int level = slots->LevelIn(slot);
		// Level 0 marks an empty slot, which gets no icon. The temporary WeaponDataSO exists only
		// to work out the icon's path.
		row->GetComponent<LevelSlot>()->Show(level ? WeaponDataSO{.weaponType = slots->WeaponIn(slot)}.GetIconPath() : "", level);
		if (auto* remove = TavroUtils::FindComponent<Button>(*row, "Remove")) {
			remove->object->SetActive(level && GameData::CurrentGameType() != GameType::CrazyStage);
			// The slot is captured by value, as the loop counts it on.
			Ui::OnClick(remove, this, [slots, slot] { slots->RemoveWeaponFollower(slot, false); }, 0.5f);
		}
		slot++;
	}
	ShowNote();
}

void GoobinSlotControl::RemoveAllWeapon() {
	auto* slots = SonSlimeContainer::Instance();
	for (int slot = 0; slots && slot < slots->MaxSlotNumber(); slot++) slots->RemoveWeaponFollower(slot, false);
}
