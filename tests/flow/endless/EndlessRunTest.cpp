/*
 * Plays the endless mode in a running game and checks what a player sees, owns and finds again
 * after quitting. The tests share a fixture that holds a save folder and a started game. Restart
 * replaces the game but keeps the folder, so a new game knows just what the old one had saved. A
 * typical test enters a room of a chosen kind, clears it without a fight, puts the player on the
 * reward or a door and lets game time pass before it looks. Scene objects and managers belong to
 * the game in which they were found, so they must be fetched again after a Restart.
 */
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/sound/Sound2D.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/effects/Building.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/spawning/EnemyNewSpawner.h"
#include "game/flow/endless/EndlessFinishLogic.h"
#include "game/flow/endless/EndlessManager.h"
#include "game/flow/endless/EndlessProgressData.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/loot/Pickups.h"
#include "game/flow/panels/RunEndPanels.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/flow/rules/StageControl.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/missions/rules/TaskManager.h"
#include "game/run/panels/ItemShops.h"
#include "game/run/panels/PartnerShops.h"
#include "game/run/panels/RewardShops.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/skills/WingControl.h"
#include "game/skills/items/ItemWeapons.h"
#include "game/ui/panels/PausePanel.h"
#include "tests/RunGold.h"
#include "tests/Started.h"

using namespace GameConstant;
using Kind = EndlessPartType;

namespace {
/// A run whose program can be ended and started again.
struct Endless : testing::Test {
	// The game is started in the body, after the save folder has been built, and each test begins
	// in the active first room of a run.
	Endless() { Restart(); }
	// An error that the world has collected fails the test even if its own checks passed. The
	// comparison with an empty list, instead of a mere test for emptiness, prints the messages.
	~Endless() override { EXPECT_EQ(game->world.errors, std::vector<std::string>()); }
	// The old game is destroyed before the new one opens the same folder, as when a program ends
	// and is started again. Nothing is saved here on purpose: a test that needs a save on disk
	// must see to it beforehand.
	void Restart() {
		game.reset();
		game.emplace(saves, "Endless");
		Arrive();
	}
	// Polls for at most 100 steps of 0.1 s, so 10 s of game time, until the room is active. It
	// gives up silently, and a room that never begins shows up in the checks that follow. The
	// state is then set to Playing, whatever the arrival left behind.
	void Arrive() {
		for (int i = 0; i < 100 && !(Run().CurrentLevelPart && Run().CurrentLevelPart->IsActive); i++) game->Play(0.1f);
		game->Play(0.3f);
		GameManager::Instance()->ChangeGameState(GameState::Playing);
	}
	// Goes straight to a room of this kind, whatever the doors of the present one promise.
	void Enter(Kind kind) { Run().LoadNextPart(kind), Arrive(); }
	// Clears the room by decree; its enemies need not be beaten first.
	void Win() { Run().CurrentLevelPart->LevelClear(); }
	// He is set down on the place instead of walking there. The time played afterwards is what
	// lets the place notice him and act.
	void StepOn(SceneObject* place, float seconds = 1.2f) {
		Slime().object->SetPosition(place->Position());
		game->Play(seconds);
	}
	/// He stands before the rocket then.
	void BeatBossOf(int zone) {
		// The zone has to be set before the boss room is loaded. Winning alone brings no rocket:
		// the boss's card must be picked up, so it is thrown at the player's feet and given a
		// second to reach him.
		Tower().CurrentZone = zone;
		Enter(Kind::Boss);
		Win();
		LootControl::ThrowBossItem(Slime().object->Position());
		game->Play(1);
	}
	// Asks to end the run from the detail panel. After the last boss this leads straight to the
	// result; at other times a question follows that the test has to answer with OK.
	void ClickFinish() {
		DetailPanel::ShowWithHome();
		game->Play(0.5f);
		game->Click("DetailPanel/Window/Bar/Home");
		game->Play(0.5f);
	}
	// Looked up anew at each call, since it hangs below the current room. In a boss room this is
	// where the rocket stands.
	SceneObject* Rewards() { return Run().CurrentLevelPart->object->Find("Rewards"); }
	// Counts over the whole world, so 0 can mean closed doors as well as no doors.
	int OpenDoors() { return int(std::ranges::count_if(game->world.FindAll<EndlessFinishDoor>(), &EndlessFinishDoor::IsOpen)); }

	// These ask for the instance at each use, because a Restart leaves the former one behind.
	static EndlessManager& Run() { return *EndlessManager::Instance(); }
	static EndlessStageControl& Tower() { return *EndlessStageControl::Instance(); }
	static QuibPlayer& Slime() { return *PlayerContainer::Instance()->MasterPlayer; }

	// Declared before the game and therefore destroyed after it, so the folder still exists while
	// the game shuts down.
	TempFolder saves;
	std::optional<Started> game;
};
} // namespace

TEST_F(Endless, AStandPaysOnceAndThenTheDoorsLeadOn) {
	Enter(Kind::Diamond);
	int before = GameData::Instance()->GetResourceByType(ResType::Diamond);
	Win();
	EXPECT_EQ(OpenDoors(), 0);
	// The hint at the closed doors gives way to "Cleared!": after 1 s it must still be missing,
	// after 1.5 s it must be there.
	StepOn(game->world.Find<EndlessFinishDoor>()->object, 1);
	EXPECT_FALSE(game->Shows("Diamonds first!")) << "beside \"Cleared!\"";
	game->Play(0.5f);
	EXPECT_TRUE(game->Shows("Diamonds first!")) << "at the closed doors";
	StepOn(Rewards());
	EXPECT_EQ(OpenDoors(), 2);
	EXPECT_FALSE(game->Shows("Diamonds first!"));
	// Quitting after the reward must bring back a won room: doors open, end wall down, no enemies.
	// Standing on the reward's place for 3 s more must not pay the 120 diamonds again.
	Restart();
	EXPECT_EQ(OpenDoors(), 2);
	EXPECT_FALSE(Run().CurrentLevelPart->logicWallControl->EndWall->wallGo->IsActive());
	StepOn(Rewards(), 3);
	EXPECT_TRUE(EnemyContainer::Instance()->targetEnemyList.empty());
	EXPECT_EQ(GameData::Instance()->GetResourceByType(ResType::Diamond), before + 120);
	EndlessFinishDoor* door = game->world.Find<EndlessFinishDoor>();
	// Read before he steps in, because the door goes away with its room.
	Kind promised = door->Kind();
	StepOn(door->object, 2);
	EXPECT_EQ(Run().CurrentPartType, promised);
	// The first room counts 1, the Diamond room 2 and the one behind the door 3; the Restart in
	// between adds none.
	EXPECT_EQ(Tower().TotalShowPartCount, 3);
}

TEST_F(Endless, AnOpenDoorLeadsOnAtATouch) {
	Enter(Kind::GoldPig); // no stand comes before its doors
	StepOn(game->world.Find<EndlessFinishDoor>()->object, 0.5f);
	EXPECT_FALSE(GameManager::IsStageLoading());
	int rooms = Tower().TotalShowPartCount;
	Win();
	EXPECT_EQ(OpenDoors(), 2);
	// He has stood in the doorway since before the win, so the door must take him without being
	// entered anew. A tenth of a second is enough for loading to begin.
	game->Play(0.1f);
	EXPECT_TRUE(GameManager::IsStageLoading());
	game->Play(1.5f);
	EXPECT_EQ(Tower().TotalShowPartCount, rooms + 1);
}

TEST_F(Endless, WhoRunsOnAfterAnEliteStillChoosesHisRewardAndKeepsHisGold) {
	Enter(Kind::Elite);
	EnemyContainer& room = *EnemyContainer::Instance();
	// Touching the spawner's trigger calls the elite, and four seconds give him time to appear.
	StepOn(room.spawnerTriggers.front()->object, 4); // he comes
	// Counted before the kill: what the player has plus what the room still holds. Both must be in
	// his purse at the end.
	int gold = RunGold() + room.gold;
	room.KillAllEnemy();
	// The open door must not carry him off while the elite's reward is unchosen; the shop opens
	// instead, and closing it sets the journey going.
	StepOn(game->world.Find<EndlessFinishDoor>()->object, 2);
	EXPECT_FALSE(GameManager::IsStageLoading());
	ASSERT_TRUE(EliteShop::GetEliteShop()->IsOpen());
	LootControl::ThrowRes(LootObject::Gold, Slime().object->Position(), 50); // still in the air as he leaves
	EliteShop::GetEliteShop()->Close();
	game->Play(0.1f);
	EXPECT_TRUE(GameManager::IsStageLoading()) << "he need not step in again";
	// The 50 coins were thrown while the shop was open and had no time to land, so leaving has to
	// credit them.
	EXPECT_EQ(RunGold(), gold + 50);
}

TEST_F(Endless, ARoomIsWonInSoManyWordsAndItsRewardComesUpBesideThePlayer) {
	Enter(Kind::Diamond);
	// He waits on the very place where the reward will rise. Being there already must not count as
	// taking it, or he would never see what he got.
	Slime().object->SetPosition(Rewards()->Position());
	Win();
	game->Play(0.5f);
	EXPECT_TRUE(game->Shows("Cleared!"));
	game->Play(2);
	EXPECT_FALSE(game->Shows("Cleared!"));
	EXPECT_EQ(OpenDoors(), 0) << "he stood on it when it came";
	// Visits the stands where they really are, not the place of "Rewards", since the reward comes
	// up beside him.
	for (auto* stand : game->world.FindAll<LevelPartReward>()) StepOn(stand->object);
	EXPECT_EQ(OpenDoors(), 2);
}

TEST_F(Endless, AGoldPigIsIntroducedAtTheFirstMeetingAndShowsHowLongItStays) {
	// Both rounds run in the same game, so the second meeting must do without the introduction.
	for (bool isFirst : {true, false}) {
		Enter(Kind::GoldPig);
		Slime().object->SetPosition({0, 0, 9});
		game->Play(0.5f);
		EXPECT_EQ(game->Shows("Hit it for gold"), isFirst);
		game->Play(3);
		// Nearly four seconds have passed since the room began. Two values are accepted, as the
		// countdown may be on either side of a full second.
		EXPECT_TRUE(game->Shows("18s") || game->Shows("17s"));
	}
}

TEST_F(Endless, ARestRoomShowsTheBodiesOnOfferAndHealthOnlyToWhoLacksIt) {
	constexpr float Advert = 8; // s
	// A medium, a narrow and a wide picture, with ratios of about 1.78, 1.33 and 2.17. What fits
	// in one may be cut off in another.
	for (Int2 screen : {Int2(1136, 640), {960, 720}, {2340, 1080}}) {
		game->world.Get<Screen>().Resize(screen);
		Enter(Kind::Rest);
		game->Play(2);
		for (const char* stand : {"Stand1", "Stand2", "Stand3"}) {
			Vec3 place = Run().CurrentLevelPart->object->FindDeep(stand)->Position() + Up;
			// Dividing by the screen size gives shares of the picture, so the same limits hold for
			// the three sizes.
			Vec2 seen = Vec2(game->world.Get<Cameras>().Now().ToScreen(place)) / Vec2(screen);
			EXPECT_TRUE(seen.x < 0.93f && seen.y > 0.3f && seen.y < 0.85f) << screen.x << ": " << seen.x << ", " << seen.y;
		}
		EXPECT_FALSE(game->Shows("Ad: full health"));
		// A single missing hit point is enough to bring the offer up; at full health it must be
		// absent.
		Slime().CurrentHp -= 1;
		game->Play(0.5f);
		EXPECT_TRUE(game->Shows("Ad: full health"));
		// He has to stay for the whole length of the advert before he is healed, and then the
		// offer goes away again.
		StepOn(Run().CurrentLevelPart->object->FindDeep("Heal"), Advert);
		EXPECT_EQ(Slime().CurrentHp, Slime().MaxHp);
		EXPECT_FALSE(game->Shows("Ad: full health"));
	}
}

TEST_F(Endless, WhoWaitsBesideHisPreyWithoutATouchIsToldHowToSwallow) {
	Enter(Kind::Diamond);
	auto& enemies = EnemyContainer::Instance()->targetEnemyList;
	// Not each enemy can be swallowed, so one is sought whose role allows it. The iterator is used
	// before more time is played, as play may change the list.
	auto prey = std::ranges::find_if(enemies, [](auto& enemy) { return RoleTypeSO::Instance()->CanPossess(enemy->roleType); });
	ASSERT_NE(prey, enemies.end());
	StepOn((*prey)->object, 1);
	EXPECT_FALSE(game->Shows("To swallow:"));
	// One second beside the prey is too early for the hint, two and a half are enough.
	game->Play(1.5f);
	EXPECT_TRUE(game->Shows("To swallow:"));
	Win();
	game->Play(0.5f);
	EXPECT_TRUE(game->Shows("Cleared!"));
	EXPECT_FALSE(game->Shows("To swallow:")) << "it would lie below";
}

TEST_F(Endless, ARoomThatWasWonIsNoNewOneAfterARestart) {
	for (const char* key : {"Bandage", "DustbinLid"}) { // hit points and gold with each new room
		const ItemDataSO* item = ItemDataControl::Instance()->GetItemData(key);
		// The key may name an item or a relic. What the item table does not know is taken from the
		// relic table.
		TheRun().AddItem(item ? item : RelicDataControl::Instance()->GetItemData(key));
	}
	Enter(Kind::Diamond);
	Win();
	// Far from full, so that a heal given by mistake on resuming would show.
	Slime().CurrentHp = 40;
	StepOn(Rewards());
	int gold = RunGold();
	// Two rounds, with a save after each: a bonus paid on resuming would be written down and grow
	// in the next round.
	for (int start = 0; start < 2; start++) {
		Restart();
		game->Play(1);
		EXPECT_EQ(RunGold(), gold);
		EXPECT_EQ(Slime().CurrentHp, 40);
		EXPECT_EQ(TheRun().PartNo, 2);
		EndlessProgressData::SaveDatas();
	}
	// The counter-check: a room that really is new does pay, with 12 gold and some health, so the
	// items were at work all along.
	Enter(Kind::Diamond);
	EXPECT_EQ(RunGold(), gold + 12);
	EXPECT_GT(Slime().CurrentHp, 40);
	EXPECT_EQ(TheRun().PartNo, 3);
}

TEST_F(Endless, AHeartThatWasTakenIsGoneAfterARestartAndOneThatWasLeftIsNot) {
	enum When { Never, InTheFight, AfterTheReward, AtRest, FromACrate };
	BuilderGameData::Instance().Unlock(BuilderItemType::BattleDropHeart);
	for (When taken : {Never, InTheFight, AfterTheReward, AtRest, FromACrate}) {
		SCOPED_TRACE(taken);
		auto heart = [&] { return game->world.Find<LootHeart>(); };
		// Entering the next room raises the count from 8 to 9, and the ninth room holds a heart.
		Tower().TheZoneNormalPartNo = 8; // one lies in the ninth room
		Enter(taken == AtRest ? Kind::Rest : Kind::Diamond);
		ASSERT_TRUE(heart());
		Slime().CurrentHp = 40;
		if (taken == InTheFight) StepOn(heart()->object);
		// The comma keeps both calls under the condition. A rest room needs neither a win nor a
		// reward.
		if (taken != AtRest) Win(), StepOn(Rewards());
		// This heart comes in addition to the room's own, which stays where it lies. Taking it
		// must heal him without marking the room's heart as taken.
		if (taken == FromACrate) LootControl::ThrowItem(LootObject::Heart, Slime().object->Position(), false), game->Play(1);
		if (taken == AfterTheReward || taken == AtRest) StepOn(heart()->object);
		int health = Slime().CurrentHp;
		EXPECT_EQ(health > 40, taken != Never);
		Restart();
		// The room's own heart was left in just two cases: when he took none, and when he took the
		// one from a crate.
		EXPECT_EQ(bool(heart()), taken == Never || taken == FromACrate);
		EXPECT_EQ(Slime().CurrentHp, health);
		EXPECT_GT(OpenDoors(), 0);
	}
}

TEST_F(Endless, GoldFromTheCratesOfAWonRoomIsKeptAndPaidOnce) {
	BuilderGameData::Instance().Unlock(BuilderItemType::BattleDropGold);
	auto smash = [&] {
		// Set at each call, since a Restart brings a new stage control. At a rate of 1 no crate's
		// yield is left to chance.
		Tower().itemDropRate = 1;
		for (Building* crate : game->world.FindAll<Building>())
			for (int blow = 0; blow < 3; blow++) crate->ChangeToPartBuilding();
		game->Play(2);
		return RunGold();
	};
	Enter(Kind::Diamond);
	Win(), StepOn(Rewards());
	// The declarations are evaluated from left to right, so the first value is taken before the
	// crates break.
	int before = RunGold(), gold = smash();
	EXPECT_GT(gold, before);
	Restart();
	EXPECT_EQ(RunGold(), gold);
	// Smashing the crates again after the Restart must bring nothing, or quitting would be a gold
	// mine.
	EXPECT_EQ(smash(), gold);
}

TEST_F(Endless, WhatTheWorkshopSoldPaysWhatItsTextSays) {
	using enum BuilderItemType;
	auto owned = [](ResType type) { return GameData::Instance()->GetResourceByType(type); };
	// Opens a shop and closes it again. Screws and keys must not change while it is open, for the
	// visit counts only once the shop is closed.
	auto visit = [&](ModalPanel* shop) {
		int before = owned(ResType::Screw) + owned(ResType::Key);
		shop->Show();
		game->Play(0.6f);
		EXPECT_EQ(owned(ResType::Screw) + owned(ResType::Key), before) << "who quits now finds the shop unvisited";
		shop->Close();
	};
	Slime().CurrentHp = 10;
	// The first round has none of the workshop's items and must earn nothing; the second unlocks
	// them. The flag also serves as the factor 0 or 1 in the expected amounts.
	for (bool isBuilt : {false, true}) {
		SCOPED_TRACE(isBuilt);
		if (isBuilt)
			for (auto item : {BattleSleepBag, BattleSmithyUp, BattleLuckyFree}) BuilderGameData::Instance().Unlock(item);
		visit(ItemShop::GetItemShop());
		EXPECT_NEAR(Slime().CurrentHp, 10 + isBuilt * 0.1 * Slime().MaxHp, 1);
		game->Play(0.5f); // the news waited for the shop to close
		EXPECT_EQ(game->Shows("A short nap healed 10"), isBuilt);
		visit(Smithy::GetSmithy());
		// Half of what a Screw room would pay, rounded down by the integer division; the keys
		// below are rounded up, so 3 would give 2.
		EXPECT_EQ(owned(ResType::Screw), isBuilt * Tower().CalculateRes(Kind::Screw).second / 2);
		visit(ConsumeItemShop::GetItemShop());
		EXPECT_EQ(owned(ResType::Key), isBuilt * (Tower().CalculateRes(Kind::Key).second + 1) / 2); // rounded up
	}

	BuilderGameData::Instance().Unlock(BattleDropHeart);
	Slime().CurrentHp = 10;
	LootControl::ThrowItem(LootObject::Heart, Slime().object->Position(), false);
	game->Play(2);
	EXPECT_NEAR(Slime().CurrentHp, 10 + 0.08 * Slime().MaxHp, 1);

	// The unlocks stay in force from round to round. Against the plain 120 diamonds the sums are
	// 10, 20, 35 and 55 percent higher, so the steps add 10, 10, 15 and 20.
	for (auto [hole, diamonds] : {std::pair(BlackHoleBattleReward1, 132), {BlackHoleBattleReward2, 144},
	         {BlackHoleBattleReward3, 162}, {BlackHoleBattleReward4, 186}}) {
		BuilderGameData::Instance().Unlock(hole);
		int before = owned(ResType::Diamond);
		Enter(Kind::Diamond);
		Win();
		StepOn(Rewards(), 3);
		EXPECT_EQ(owned(ResType::Diamond) - before, diamonds) << ToText(hole);
	}
}

TEST_F(Endless, TheLockOfAPigsRoomCountsThePig) {
	Enter(Kind::GoldPig);
	game->Play(1.5f);
	// The expected number comes from the enemy container itself, so the test holds however many
	// enemies the room has.
	std::string needed = std::to_string(EnemyContainer::Instance()->GetTotalEnemyCount());
	EXPECT_EQ(game->world.Find<WallLocker>()->mEnemyNumberText->text, "0/" + needed);
}

TEST_F(Endless, ARunEndedInAShopComesBackAsItsRoomBegan) {
	// Takes an unconditional item that raises the maximum health. If resuming applied it twice,
	// MaxHp would betray it.
	const ItemDataSO* sturdy = *std::ranges::find_if(ItemDataControl::Instance()->itemDataList, [](auto* item) {
		return item->conditions.empty() && item->effects[0].effectType == ItemEffectType::StatMaxHp &&
		    item->effects[0].effectValue > 0;
	});
	std::string key = sturdy->key();
	TheRun().AddItem(sturdy);
	// One partner is rescued, armed with the shop's first card and raised by two levels, so his
	// weapon goes from 1 to 3.
	game->world.Instantiate("Prefabs/AllItem/Hostage/HostageSlime")->GetComponent<HostageSlime>()->Rescue();
	WeaponShop::GetWeaponShop()->Cards()[0]->button->Click();
	TheRun().SlimeWeaponDataList[0].slime->LevelUpSmallWeapon(2);
	LootObject weapon = TheRun().SlimeWeaponDataList[0].weapon->weaponType;
	GameData::Instance()->AddTempRes(ResType::Gold, 900);
	game->Play(0.1f);
	Slime().CurrentHp = 40;
	int most = Slime().MaxHp, gold = RunGold();
	// Entering the shop room fixes the state to return to. What happens from here on must be
	// undone by the Restart.
	Enter(Kind::ItemShop);
	std::string room = Run().CurrentLevelPart->object->Name();
	Win();
	StepOn(Rewards());
	ItemShop::GetItemShop()->Cards()[0]->button->Click();
	// Without a purchase the rest would prove nothing, so the test stops here if no gold was
	// spent.
	ASSERT_LT(RunGold(), gold);

	Restart();
	EXPECT_EQ(Run().CurrentLevelPart->object->Name(), room);
	EXPECT_EQ(Run().CurrentPartType, Kind::ItemShop);
	// The win is undone along with the purchase: the doors are shut, the gold is back and only the
	// first item remains.
	EXPECT_EQ(OpenDoors(), 0);
	EXPECT_EQ(RunGold(), gold);
	EXPECT_EQ(Slime().MaxHp, most);
	EXPECT_EQ(Slime().CurrentHp, 40);
	EXPECT_EQ(TheRun().PartNo, 2);
	ASSERT_EQ(TheRun().ItemDicts.size(), 1u);
	EXPECT_EQ(TheRun().ItemDicts[0].item->key(), key);
	ASSERT_EQ(PlayerContainer::Instance()->GetFollowerNumber(), 1);
	EXPECT_EQ(TheRun().SlimeWeaponDataList[0].slime->lootObject, weapon);
	EXPECT_EQ(TheRun().SlimeWeaponDataList[0].slime->WeaponLevel, 3);
	EXPECT_EQ(PlayerContainer::Instance()->m_savedHostageSlime.size(), 1u);
}

TEST_F(Endless, SkillsGoOnAfterDoorsAndAfterARestart) {
	// Hands out each item whose last effect has a skill behind it, so that they all have to work
	// side by side.
	for (auto* item : ItemDataControl::Instance()->itemDataList)
		if (!ItemSkillControl::SkillPath(item->effects.back().effectType).empty()) TheRun().AddItem(item);
	TheRun().AddItem(RelicDataControl::Instance()->GetItemData("Karaoke"));
	for (int room = 0; room < 3; room++) {
		// The first two rounds arrive through a new room, the third through a Restart.
		room == 2 ? Restart() : Enter(Kind::Diamond);
		PlayerContainer::Instance()->IsPlayerDebug = true;
		std::set<std::string> machines;
		for (int second = 0; second < 15; second++) {
			// Renewed every second, so that the kills do not win the room before the fifteen
			// seconds are over.
			EnemyContainer::Instance()->needKillEnemyCount = 9999;
			game->Play(1);
			auto out = game->world.FindAll<MechItem>();
			// The run's count must agree with the machines that really exist. One lost on the way
			// between rooms but still counted would show here.
			EXPECT_EQ(TheRun().GetMechCount(), std::ssize(out));
			for (auto* machine : out) {
				// Names are gathered over the whole time, as the machines need not be out at the
				// same moment.
				machines.insert(machine->object->Name());
				// A machine left behind in an earlier room would be far from the player.
				EXPECT_LT(Distance(machine->object->Position(), Slime().object->Position()), 40) << machine->object->Name();
			}
		}
		for (const char* name : {"Drone", "Pylon", "Fort", "WalkingFort"})
			EXPECT_TRUE(machines.contains(std::string("Prefabs/Skill/") + name)) << name << " in room " << room;
		// This number follows from the items handed out above, so a new item with a skill of its
		// own changes it.
		EXPECT_EQ(game->world.FindAll<ItemSkillBase>().size(), 43u);
		EXPECT_TRUE(Sound2D::GetBackground().starts_with("Audio/Music/Song"));
	}
}

TEST_F(Endless, TheTipJarRaisesWhatAKillPays) {
	TheRun().AddItem(ItemDataControl::Instance()->GetItemData("TipJar"));
	EnemyContainer& room = *EnemyContainer::Instance();
	// A fixed average makes the sum predictable: 100 for the kill and a quarter more from the jar
	// make 125.
	room.avgGold = 100;
	int before = RunGold();
	Vec3 ahead = Slime().object->Position() + Forward * 6.0f;
	auto* enemy =
	    game->world.Instantiate("Prefabs/AllItem/Enemy/Enemy_Zombie", {room.object, Pose{ahead}})->GetInChildren<EnemyBase>();
	enemy->OnActive();
	enemy->TakeDamage({.dmg = 9999});
	game->Play(1);
	// Draws the loot in, so that the amount does not depend on where the coins fell.
	LootControl::Instance()->CollectAll();
	game->Play(1.5f);
	EXPECT_EQ(RunGold(), before + 125);
}

TEST_F(Endless, ResumingAgainAndAgainGainsNothing) {
	BuilderGameData::Instance().Unlock(BuilderItemType::MergeWing);
	GameData::Instance()->UnlockWingSkin(13);
	GameData::Instance()->SetWingSkinNo(13);
	// Written at once, because the Restart that follows keeps only what is on disk.
	GamePlayerPrefs::SaveImmediate();
	Restart();
	for (const char* key : {"NameTags", "Megaphone"}) {
		const ItemDataSO* item = ItemDataControl::Instance()->GetItemData(key);
		TheRun().AddItem(item ? item : RelicDataControl::Instance()->GetItemData(key));
	}
	game->world.Instantiate("Prefabs/AllItem/Hostage/HostageSlime")->GetComponent<HostageSlime>()->Rescue();
	WeaponShop::GetWeaponShop()->Cards()[0]->button->Click();
	Slime().CurrentHp = 40;
	Enter(Kind::Key);
	// Taken after entering the room, with wing, items and partner in effect; each resume has to
	// arrive at exactly this value.
	float bonus = TheRun().GetEffectValue(ItemEffectType::StatDamageBonus);
	for (int start = 0; start < 2; start++) {
		Restart();
		EXPECT_FLOAT_EQ(TheRun().GetEffectValue(ItemEffectType::StatDamageBonus), bonus);
		EXPECT_EQ(Slime().CurrentHp, 40);
		EXPECT_EQ(TheRun().SlimeWeaponDataList.at(0).slime->WeaponLevel, 2);
		// Saves the state as resumed, so that a gain in the first round would add up in the
		// second.
		EndlessProgressData::SaveDatas();
	}
}

TEST_F(Endless, TheWingRidesInTheRocketToo) {
	BuilderGameData::Instance().Unlock(BuilderItemType::MergeWing);
	WingControl::LoadWing();
	SceneObject* wing = game->world.Find<Wing>()->object;
	Run().NextZone();
	game->Play(1);
	// The rocket hides the player by his scale, and the wing has to shrink with him. It must also
	// be the same object after landing, as the pointer is used again.
	ASSERT_TRUE(Slime().IsScaleHide);
	EXPECT_LT(wing->LocalScale().x, 0.01f);
	Arrive();
	game->Play(1);
	EXPECT_FLOAT_EQ(wing->LocalScale().x, 1);
}

TEST_F(Endless, ADamagedSaveCostsThatRunOnly) {
	// Each entry spoils one part of a sound record: no rooms, a prefab that is no room, a stage or
	// zone out of range, a kind that does not fit the room, a wrong zone list, missing doors, or
	// doors that cannot follow the tenth room.
	const std::function<void(EndlessProgressData&)> damages[] = {[](auto& r) { r.chooseLevelPartData.clear(); },
	    [](auto& r) { r.chooseLevelPartData.back().partName = "Prefabs/Scene/Party"; }, [](auto& r) { r.StageNo = 9; },
	    [](auto& r) { r.CurrentZone = 6; }, [](auto& r) { r.chooseLevelPartData.back().currentPartType = Kind::Boss; },
	    [](auto& r) { r.zoneList[3] = 8; }, [](auto& r) { r.chooseLevelPartData.back().showDoorType.clear(); },
	    [](auto& r) { r.TheZoneNormalPartNo = 10, r.chooseLevelPartData.back().showDoorType = {Kind::Key, Kind::Lock}; }};
	GameData::Instance()->SetResourceByType(ResType::Card, 77);
	for (auto& damage : damages) {
		Enter(Kind::Fortune);
		EndlessProgressData record = EndlessProgressData::LoadData();
		damage(record);
		record.SaveData();
		GamePlayerPrefs::SaveImmediate();
		Restart();
		// A resumed run would stand at 2, for the Fortune room is its second; 1 shows that a new
		// run began. The index printed names the damage.
		EXPECT_EQ(Tower().TotalShowPartCount, 1) << &damage - damages;
	}
	// Cards belong to the player and not to the run, so no damaged record may cost him any.
	EXPECT_EQ(GameData::Instance()->GetResourceByType(ResType::Card), 77);
}

TEST_F(Endless, ADeathIsBookedOnceAndLeavesNothingToResume) {
	Enter(Kind::Key);
	Slime().TakeDamage({.dmg = 9999});
	game->Play(4);
	auto* result = game->world.Find<EndlessSuccessPanel>();
	ASSERT_TRUE(result);
	// Showing the result a second time, and then starting the game again, must not book the death
	// again.
	result->Close();
	result->Show();
	Restart();
	EXPECT_EQ(Tower().TotalShowPartCount, 1);
	EXPECT_EQ(EndlessGameData::Instance().GetFinishStageNo(), 1);
	// He dies in the second room: one room lies behind him, while the record names the room he
	// reached.
	EXPECT_EQ(EndlessGameData::Instance().GetFinishPartCount(), 1);
	EXPECT_EQ(EndlessStageControl::GetEndlessRecord(1), 2);
}

TEST_F(Endless, TheResultTellsWhatWasBroughtHomeAndPaysItOnlyOnce) {
	auto sugar = [] { return GameData::Instance()->GetResourceByType(ResType::Sugar); };
	GameData::Instance()->AddResourceByType(ResType::Sugar, 30);
	Enter(Kind::Key);
	Restart();
	GameData::Instance()->AddResourceByType(ResType::Sugar, 5);
	// Spending does not lessen what was brought home: 30 before the Restart and 5 after it make
	// the 35 shown, though 20 are gone.
	GameData::Instance()->UseResourceByType(ResType::Sugar, 20);
	int owned = sugar();
	Slime().TakeDamage({.dmg = 9999});
	game->Play(4);
	EXPECT_TRUE(game->Shows("+35"));
	game->Click("Result/Window/Bar/Home");
	game->Play(2);
	EXPECT_EQ(game->world.ActiveScene(), SCENE_MAINBASE);
	// The sugar was credited as it was found, so going home must not add the 35 once more.
	EXPECT_EQ(sugar(), owned);
}

TEST_F(Endless, AfterADeathThePausesWayHomeLeadsThroughTheResult) {
	Slime().TakeDamage({.dmg = 9999});
	// Long enough for the defeat to register, too short for the result to have opened.
	game->Play(0.3f);
	ASSERT_EQ(GameManager::State(), GameState::Fail);
	game->world.Find<PausePanel>(true)->Show();
	// While the pause panel is open the result has to wait; asking for the way home then brings it
	// up instead of leaving.
	game->Play(2);
	EXPECT_FALSE(game->world.Find<EndlessSuccessPanel>());
	OptionPanel::AskForMainBase();
	game->Play(1);
	EXPECT_TRUE(game->world.Find<EndlessSuccessPanel>());
	EXPECT_EQ(EndlessGameData::Instance().GetFinishStageNo(), 1);
}

TEST_F(Endless, WhoLeavesInABodyHearsThatItStaysBehind) {
	for (bool isInBody : {false, true}) {
		if (isInBody) GrantBody(RoleType::SwordMan);
		game->Play(1);
		OptionPanel::AskForTitle();
		game->Play(0.5f);
		EXPECT_EQ(game->Shows("without this body"), isInBody);
		// Declining closes the question, so that the second round can ask again from the same run.
		game->Click("Buttons/No");
	}
}

TEST_F(Endless, WhoHammersOnHisDashAsHeDiesStillSeesTheResult) {
	auto& input = game->world.Get<Input>();
	for (int tap = 0; tap < 5; tap++) {
		input.PressKey("space"), game->Play(0.1f), input.ReleaseKey("space"), game->Play(0.9f);
		// He dies after the first tap, so four more fall into the defeat and the opening of the
		// result. None of them may dismiss it.
		if (tap == 0) Slime().TakeDamage({.dmg = 9999});
	}
	EXPECT_TRUE(game->world.Find<EndlessSuccessPanel>());
	for (int tap = 0; tap < 4; tap++) input.PressKey("space"), game->Play(0.1f), input.ReleaseKey("space"), game->Play(0.9f);
	EXPECT_FALSE(game->world.Find<EndlessSuccessPanel>()) << "by now he means it";
}

TEST_F(Endless, ARevivalFromThePanelCallsTheResultOff) {
	StageConfig stage;
	stage.RebornEnemy = {RoleType::SwordMan};
	// The game now points to a local variable, so the pointer must be cleared before the test
	// ends.
	StageControl::Instance()->CurrentStageConfig = &stage;
	Slime().TakeDamage({.dmg = 9999});
	for (int i = 0; i < 50 && GameManager::State() != GameState::Fail; i++) game->Play(0.1f);
	auto* offer = game->world.Find<FailPanelNew>(true);
	offer->Show();
	offer->OnVipRebornClick();
	// Three seconds give a result that had already been on its way the chance to appear, which it
	// must not.
	game->Play(3);
	StageControl::Instance()->CurrentStageConfig = nullptr;
	EXPECT_TRUE(GameManager::IsRunning());
	EXPECT_FALSE(game->world.Find<EndlessSuccessPanel>());
	EXPECT_EQ(PlayerContainer::Instance()->ControlledPlayerBase->roleType, RoleType::SwordMan);
}

TEST_F(Endless, EndedInADoorOrInTheRocketItGoesOnFromTheLastRoomThatBegan) {
	// Loaded without waiting for arrival, so that the quit falls into the journey. After 0.1 s the
	// old room is still the saved one, after 0.6 s the new one is.
	for (auto [seconds, rooms] : {std::pair(0.1f, 1), {0.6f, 2}}) { // as the curtain falls, and behind it
		Run().LoadNextPart(Kind::Key);
		game->Play(seconds);
		Restart();
		EXPECT_EQ(Tower().TotalShowPartCount, rooms);
	}
	Run().NextZone();
	game->Play(0.8f);
	Restart();
	EXPECT_EQ(Tower().CurrentZone, 2);
	// The rocket had hidden him when the game ended, and that must not outlast the Restart.
	EXPECT_FALSE(Slime().IsScaleHide);
}

TEST_F(Endless, TheBarNamesTheNewZoneWhileTheRocketFalls) {
	Run().NextZone();
	game->Play(0.8f);
	// Makes sure that the rocket is still under way; otherwise the text would prove nothing about
	// the fall.
	ASSERT_FALSE(Run().CurrentLevelPart->IsActive);
	EXPECT_TRUE(game->Shows("2-1"));
}

TEST_F(Endless, TheBossCardBringsTheRocketAlsoAfterARestartAndTheFifthWinsTheRun) {
	Tower().CurrentZone = 5;
	Enter(Kind::Boss);
	Win();
	// The win alone is not enough, the rocket comes with the card.
	EXPECT_FALSE(game->world.Find<EndlessRocket>());
	int gold = RunGold();
	LootControl::ThrowRes(LootObject::Gold, Slime().object->Position(), 300, 10);
	LootControl::ThrowBossItem(Slime().object->Position());
	// Too short for the loot to be gathered in peace, so the Restart has to credit the 300 gold
	// and remember the card.
	game->Play(0.1f);
	Restart();
	EXPECT_EQ(RunGold(), gold + 300);
	EXPECT_EQ(OpenDoors(), 0);
	const View& view = game->world.Get<Cameras>().Now();
	EXPECT_LT(view.ToScreen(Rewards()->Position() + Up * 2.0f).y, 0.9f * float(view.screen.y)) << "the rocket is out of sight";
	StepOn(Rewards(), 3);
	EXPECT_EQ(GameManager::State(), GameState::Success);
	EXPECT_EQ(EndlessGameData::Instance().GetFinishAllCount(), 1);
	EXPECT_EQ(TaskManager::GetTaskData(TaskName::FinishMainStage), 1);
	game->Play(1);
	game->Click("Home");
	EXPECT_TRUE(game->Reaches("Mainbase"));
	EXPECT_FALSE(GameManager::IsGamePause());
}

TEST_F(Endless, WhoWaitsForABossIsToldToMove) {
	Enter(Kind::Boss);
	game->Play(1);
	EXPECT_FALSE(game->Shows("Move to begin"));
	bool isTold = false;
	// Up to 30 steps of 0.2 s, so the hint may take 6 s more, but it must not be there after the
	// first second.
	for (int i = 0; i < 30 && !isTold; i++) game->Play(0.2f), isTold = game->Shows("Move to begin");
	EXPECT_TRUE(isTold);
}

TEST_F(Endless, ThePictureShowsWhatABossHasLeft) {
	Enter(Kind::Boss);
	Win();
	SceneObject& doors = *Run().CurrentFinish()->object;
	// He stands 2 before the doors and the card lies 12 before them, so it is 10 behind him. The
	// camera must still keep it above the lowest tenth of the picture.
	Slime().object->SetPosition(doors.Position() - Forward * 2.0f);
	LootControl::ThrowBossItem(doors.Position() - Forward * 12.0f);
	game->Play(4);
	const View& view = game->world.Get<Cameras>().Now();
	ASSERT_TRUE(game->world.Find<LootBossItem>());
	EXPECT_GT(view.ToScreen(game->world.Find<LootBossItem>()->object->Position()).y, 0.1f * float(view.screen.y));
}

TEST_F(Endless, OnceTheLastBossIsBeatenEveryWayHomeWinsTheRun) {
	auto clickHome = [&] {
		game->Click("Pause");
		game->Play(0.5f);
		OptionPanel::AskForMainBase();
	};
	const std::function<void()> ways[] = {[&] { StepOn(Rewards(), 3); }, [&] { ClickFinish(); }, clickHome};
	for (auto& goHome : ways) {
		// The position in the list plus one. The counts are saved and outlive each Restart, so the
		// third way home must read 3.
		auto wins = int(&goHome - ways) + 1;
		SCOPED_TRACE(wins);
		BeatBossOf(5);
		goHome();
		game->Play(1);
		EXPECT_TRUE(game->Shows("You made it!"));
		EXPECT_EQ(EndlessGameData::Instance().GetFinishAllCount(), wins);
		EXPECT_EQ(TaskManager::GetTaskData(TaskName::FinishMainStage), wins);
		EXPECT_FALSE(EndlessProgressData::LoadData().haveData);
		game->Click("Result/Window/Bar/Home");
		EXPECT_TRUE(game->Reaches("Mainbase"));
		EXPECT_FALSE(GameManager::IsGamePause());
		Restart();
	}
}

TEST_F(Endless, AnEarlierBossWinsHisZoneButNotYetTheRun) {
	// The unbeaten round comes first: a zone once won stays in the save, and 3 could not be seen
	// after 4.
	for (bool isBeaten : {false, true}) {
		SCOPED_TRACE(isBeaten);
		int rooms = EndlessGameData::Instance().GetFinishPartCount();
		if (isBeaten)
			BeatBossOf(4);
		else
			Tower().CurrentZone = 4, Enter(Kind::Boss);
		ClickFinish();
		game->Click("Buttons/OK");
		game->Play(1);
		EXPECT_TRUE(game->Shows("Enough for today!"));
		EXPECT_EQ(EndlessGameData::Instance().GetFinishMaxZone(), isBeaten ? 4 : 3);
		// Rooms add up over the runs, so the difference is checked: the first room, and the boss's
		// only if he was beaten.
		EXPECT_EQ(EndlessGameData::Instance().GetFinishPartCount() - rooms, isBeaten ? 2 : 1);
		Restart();
	}
	BeatBossOf(4);
	Run().NextZone();
	OptionPanel::AskForMainBase();
	game->Play(0.1f);
	EXPECT_TRUE(game->Shows("This run won't count")) << "on the way to the last zone";
}

TEST_F(Endless, DoorsFollowGoldHealthAndTheEndOfTheZone) {
	// Draws 400 pairs of doors and returns the share that holds this kind. The two doors of a pair
	// differ, so a kind counts once per pair at most, and 1 means that it was there every time.
	auto share = [&](Kind kind, float health = 1) {
		int seen = 0;
		for (int i = 0; i < 400; i++) {
			auto doors = Tower().GetRandomType(2, health);
			EXPECT_NE(doors[0], doors[1]);
			seen += int(std::ranges::count(doors, kind));
		}
		return float(seen) / 400;
	};
	Tower().TotalShowPartCount = 7;
	EXPECT_EQ(share(Kind::ItemShop), 0);
	EXPECT_EQ(share(Kind::Screw), 0);
	EXPECT_EQ(share(Kind::Rest), 0);
	EXPECT_GT(share(Kind::Rest, 0.2f), 0.5f);
	const ItemDataSO* vow = RelicDataControl::Instance()->GetItemData("VowOfPoverty");
	TheRun().AddItem(vow);
	EXPECT_GE(share(Kind::ItemShop), share(Kind::RelicShop)) << "what it gives is free";
	// Taken away again, so that the next checks rest on the gold alone.
	TheRun().RemoveItem(vow);
	GameData::Instance()->AddTempRes(ResType::Gold, 200);
	EXPECT_EQ(share(Kind::ItemShop), 1);
	EXPECT_GT(share(Kind::GoldPig), 0);
	Tower().CurrentZone = 5;
	Tower().TheZoneNormalPartNo = 9;
	EXPECT_EQ(share(Kind::GoldPig), 0) << "no shop can follow";
	DifficultDataControl::SetDifficult(DifficultType::RoomReduce, 1);
	EXPECT_EQ(share(Kind::Lock), 1);
	// After the tenth room the boss must be behind one of the doors, whatever else is drawn.
	Tower().TheZoneNormalPartNo = 10;
	EXPECT_EQ(share(Kind::Boss), 1);
}

TEST_F(Endless, ASmithyIsOfferedOnlyWhereItHasSomethingToDo) {
	// Hammers are in hand from the start, so a missing smithy cannot be due to their lack.
	GameData::Instance()->AddTempRes(ResType::Hammer, 9);
	// The steps build on one another: each changes the run that the one before has left, so their
	// order matters.
	struct {
		const char* now;
		std::function<void()> change;
		bool hasWork;
	} steps[] = {
	    {"alone", [] {}, false},
	    {"with an armed partner",
	        [&] {
		        game->world.Instantiate("Prefabs/AllItem/Hostage/HostageSlime")->GetComponent<HostageSlime>()->Rescue();
		        WeaponShop::GetWeaponShop()->Cards()[0]->button->Click();
	        },
	        true},
	    {"at the top", [] { TheRun().SlimeWeaponDataList[0].slime->LevelUpSmallWeapon(4); }, false},
	    {"with the Scrap Box", [] { BuilderGameData::Instance().Unlock(BuilderItemType::BattleSmithyUp); }, true},
	    {"as a Lone Wolf", [] { TheRun().AddItem(RelicDataControl::Instance()->GetItemData("LoneWolf")); }, false},
	};
	for (auto& [now, change, hasWork] : steps) {
		SCOPED_TRACE(now);
		change();
		Tower().TotalShowPartCount += 2;
		EXPECT_EQ(Tower().GetPartTypeRatio(Kind::Smithy, 1) > 0, hasWork) << "behind a door";
		auto boxes = LootShopBox::Chances(LootShopBox::ShopBoxType::None);
		EXPECT_EQ(std::ranges::count(boxes, LootShopBox::ShopBoxType::Smithy), hasWork) << "in a box";
		Enter(Kind::Smithy);
		Win();
		// A smithy with work keeps the doors shut until its stand has been visited; one without
		// work opens them with the win.
		EXPECT_EQ(OpenDoors() == 0, hasWork) << "its stand comes first";
	}
}

TEST_F(Endless, NothingIsOfferedForRoomsThatCannotComeAnyMore) {
	struct Case {
		int zone, room;
		std::vector<Kind> doors;
		bool hasHammers, hasGold;
	};
	// In zone 5 after room 9 the only rooms left are the one behind a door and the boss. Hammers
	// then make sense if a Smithy or an Elite is on offer, gold only with the Elite. After room 10
	// of zone 4 a whole zone still follows, so both are offered.
	for (auto& [zone, room, doors, hasHammers, hasGold] :
	    {Case{4, 10, {Kind::Boss, Kind::Lock}, true, true}, {5, 8, {Kind::Key, Kind::Sugar}, true, true},
	        {5, 9, {Kind::Key, Kind::Elite}, true, true}, {5, 9, {Kind::Key, Kind::Smithy}, true, false},
	        {5, 9, {Kind::Key, Kind::Sugar}, false, false}, {5, 10, {Kind::Boss, Kind::Lock}, false, false}}) {
		Tower().CurrentZone = zone;
		Tower().TheZoneNormalPartNo = room;
		Tower().chooseLevelPartData.back().showDoorType = doors;
		bool seesHammers = false, seesGold = false;
		// The offers are drawn by chance, so twenty openings are gathered before the test says
		// that something does or does not appear.
		for (int elite = 0; elite < 20; elite++) {
			EliteShop::GetEliteShop()->Show();
			game->Play(0.1f);
			seesHammers |= game->Shows("Toolbox");
			seesGold |= game->Shows("Bag of Gold");
			EliteShop::GetEliteShop()->Close();
		}
		EXPECT_EQ(seesHammers, hasHammers) << zone << "-" << room << " " << ToText(doors[1]);
		EXPECT_EQ(seesGold, hasGold) << zone << "-" << room << " " << ToText(doors[1]);
	}
}

TEST_F(Endless, WhoEndsItHimselfIsNotToldThatHeWasBeaten) {
	// Opens the panel, asks to go home and confirms, with time after each click for the next
	// button to appear.
	for (const char* button : {"Things", "DetailPanel/Window/Bar/Home", "OK"}) game->Click(button), game->Play(0.6f);
	EXPECT_TRUE(game->world.Find<EndlessSuccessPanel>());
	EXPECT_TRUE(game->Shows("Enough for today!"));
	EXPECT_TRUE(GameManager::IsGamePause()) << "nobody strikes him behind his result";
}
