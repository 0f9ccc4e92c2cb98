/*
 * Starts a run with its items cleared and with gold and hammers to spend, then waits for the
 * circles to call its operations. Some of these open a shop or panel, the others put things into
 * the world, placed from where the controlled player stands. Revive also lends the stage control a
 * config that lives in this component, so the two are tied together until OnDestroy.
 */
#include "game/actors/PlayerContainer.h"
#include "game/actors/companions/HostageBase.h"
#include "game/data/GameData.h"
#include "game/flow/loot/DeadShit.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/panels/RunEndPanels.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rules/StageControl.h"
#include "game/run/panels/ItemShops.h"
#include "game/run/panels/PartnerShops.h"
#include "game/run/panels/RewardShops.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/WingControl.h"

using namespace GameConstant;

/// What the circles of the scene samples/shops do.
class Bazaar : public Component {
	COMPONENT(Bazaar, Component)

	void OnStart() override {
		TheRun().ClearItem();
		GameData::Instance()->AddTempRes(ResType::Gold, 900);
		GameData::Instance()->AddTempRes(ResType::Hammer, 6);
		world->Find<LevelPart>()->ActiveLevelPart();
	}

	void Items() { ItemShop::GetItemShop()->Show(); }
	void Relics() { RelicShop::GetRelicShop()->Show(); }
	void Elite() { EliteShop::GetEliteShop()->Show(); }
	void Fortune() { ConsumeItemShop::GetItemShop()->Show(); }
	void Forge() { Smithy::GetSmithy()->Show(); }
	void Cards() { CardChoosePanel::GetCardChoosePanel()->Show(CrazyStageSO::CardType::All); }
	void Rescue() {
		world->Instantiate("Prefabs/AllItem/Hostage/HostageSlime", {.pose = Pose{Here()}})->GetComponent<HostageBase>()->Rescue();
	}
	void Revive() {
		// The stage control gets a pointer to the member, not to a local, because it must stay
		// valid after this call. The enemies are filled in before the panel shows.
		StageControl::Instance()->CurrentStageConfig = &stage_;
		stage_.RebornEnemy = {RoleType::SoldierGun, RoleType::SwordMan, RoleType::RPGMan, RoleType::Orc};
		Ui::Panel<FailPanelNew>("UI/Prefabs/FailPanelNew")->Show();
	}
	// Without this the stage control would keep pointing into a destroyed component.
	void OnDestroy() override { StageControl::Instance()->CurrentStageConfig = nullptr; }

	void Rain() {
		using enum LootObject;
		// Forward is the world's direction, not the player's, so the heap lies 7 m along it
		// however the player is turned. Items land up to 4 m to either side, and the weapon 3 m
		// nearer, at 4 m.
		Vec3 at = Here() + Forward * 7.0f;
		for (LootObject res : {Coin, Diamond, Card, Gold, Hammer, Sugar, Key}) LootControl::ThrowRes(res, at, 6, 6);
		for (LootObject item : {Heart, Magnet, Clock})
			LootControl::ThrowItem(item, at + Right * world->random.Range(-4, 4), true);
		LootControl::ThrowWeapon(world->random.Chance(0.5f) ? Gatling : Staff, at - Forward * 3.0f);
		DeadShit::Place(0, {at + Up}, Vec3(1));
	}
	// Both ends count, so 1 and 14 can come up too.
	void Wings() { world->Instantiate(WingControl::PathOf(world->random.Inclusive(1, 14)), {.pose = Pose{Here()}}); }
	OPERATIONS(Items, Relics, Elite, Fortune, Forge, Cards, Rescue, Revive, Rain, Wings)

	static Vec3 Here() { return PlayerContainer::Instance()->ControlledPlayerTrans()->Position(); }
	StageConfig stage_;
};
REGISTER_COMPONENT(Bazaar)
