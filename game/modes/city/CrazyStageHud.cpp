// What the scenes of the crazy stage show and offer during the battle.
#include "engine/ui/Graphic.h"
#include "game/actors/companions/SonSlimeContainer.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/util/ClockText.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/WeaponData.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/modes/city/CrazyStageManager.h"

/// The clock of a defence. It goes when the boss comes.
class CrazyStageTitlePanel : public Component {
	COMPONENT(CrazyStageTitlePanel, Component)

	Needed<Text> timeText;
	FIELDS(timeText)

protected:
	void OnUpdate(float) override {
		const CrazyStageManager& battle = *CrazyStageManager::Instance();
		if (battle.IsInSurvive && battle.CrazyBattleMode != GameData::CrazyBattleMode::Simulate && battle.StageTime <= 0)
			return object->SetActive(false);
		int seconds = int(battle.StageTime);
		if (std::exchange(shown_, seconds) != seconds) timeText->SetText(MinutesText(seconds));
	}

private:
	int shown_ = -1; // s
};
REGISTER_COMPONENT(CrazyStageTitlePanel)

/// The clock of a simulation.
class CrazyStageSimulateTitlePanel : public CrazyStageTitlePanel {
	COMPONENT(CrazyStageSimulateTitlePanel, CrazyStageTitlePanel)
};
REGISTER_COMPONENT(CrazyStageSimulateTitlePanel)

/// Two gifts for trying a battle out.
class CrazyPlayer : public Component {
	COMPONENT(CrazyPlayer, Component)

	/// The body of a special role that the player owns.
	void SlimeChange() {
		auto role = RoleTypeSO::Instance()->GetRandomUnlockSpecialRoleType();
		if (role != GameConstant::RoleType::None) GrantBody(role);
	}
	/// Any weapon, in any slot, at any level.
	void AddSmallWeapon() {
		int slot = TavroUtils::RandomInt(0, 4);
		auto kind = SmallWeaponSO::Instance()->GetRandomLootBySlotLevel(TavroUtils::RandomInt(1, 5));
		if (auto* slots = SonSlimeContainer::Instance()) slots->AddWeaponToSlot(slot, kind, TavroUtils::RandomInt(1, 5));
	}
	OPERATIONS(SlimeChange, AddSmallWeapon)
};
REGISTER_COMPONENT(CrazyPlayer)
