/*
 * Measures what farm, front, run and achievements yield, each as a number that can be compared
 * between two states of the game. Many of the measurements play inside Futures::Of, so whatever
 * they wreck, kill or use up is gone with the copy; the others leave their traces in the world
 * they were given. Where chance plays a part, an average over many tries is the answer. An empty
 * answer means that a copy broke, which is different from a measured zero.
 */
#include <map>

#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/GameManager.h"
#include "game/data/GameData.h"
#include "game/data/TokenConfig.h"
#include "game/effects/Building.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/spawning/EnemyNewSpawner.h"
#include "game/farm/FarmDevices.h"
#include "game/farm/MergeControl.h"
#include "game/farm/SlimeEgg.h"
#include "game/farm/SlimeShit.h"
#include "game/flow/loot/Pickups.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/homebase/defence/AmmoSupply.h"
#include "game/homebase/defence/MainEnemyContainer.h"
#include "game/homebase/defence/Towers.h"
#include "game/input/JoystickControl.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/run/panels/RewardShops.h"
#include "game/run/widgets/OfferCard.h"
#include "game/skills/release/ReleaseSkillBase.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "tests/play/Yardsticks.h"

using namespace GameConstant;
using Answer = Futures::Answer;

// ---- On the farm

static constexpr float TenMinutes = 600; // s
static MergeControl& TheFarm(ProvingGround& ground) { return *ground.world.Find<MergeControl>(); }

/// In steps that are as good as any for who only waits.
template <class Each>
static void Pass(ProvingGround& ground, float seconds, Each each) {
	// Ends by the world's own clock, not after a number of frames, and calls `each` after every
	// frame.
	for (double end = ground.world.time.now + double(seconds); ground.world.time.now < end; each()) ground.world.Frame(0.05f);
}

// Opens a handler of Component to this file. The pointer to member taken through Finger has
// Component's type, so it can be called on things of other classes, and no Finger has to exist.
struct Finger : Component {
	using Component::OnPointerDown;
	static void Press(Component& thing) { (thing.*&Finger::OnPointerDown)({}); }
};

Answer Yardsticks::Hatchlings(ProvingGround& ground) {
	// 20 batches of 100 make 2000 eggs. Each batch hatches in a copy that starts from the same
	// farm, so they don't pile up. If 2300 slimes come out, the answer is 1.15.
	constexpr int Batches = 20, Eggs = 100; // a farm holds no more
	float slimes = 0;
	for (int batch = 0; batch < Batches; batch++) {
		Answer hatched = Futures::Of([&] {
			MergeControl& farm = TheFarm(ground);
			size_t before = farm.Record().slimeLevelList.size();
			for (int egg = 0; egg < Eggs; egg++) {
				SlimeEgg::CreateEggInNest(farm, {1, 1, DateUtils::GetDateTimeNowCheckCheat()});
				// Seeds run from 0 to 1999; egg 7 of batch 3 gets 307. Set between laying and
				// pressing, so that chance used up before has no influence on the hatching.
				ground.world.random.Seed(uint64_t(batch * Eggs + egg)); // each egg is as lucky as without the talent
				Finger::Press(*farm.Nest(1)->hatchingEgg);
			}
			return Answer{float(farm.Record().slimeLevelList.size() - before)};
		});
		// A broken copy spoils the average, so there is no answer at all.
		if (hatched.empty()) return {};
		slimes += hatched.front();
	}
	return {slimes / (Batches * Eggs)};
}

Answer Yardsticks::Nests(ProvingGround& ground) { return {float(ground.world.FindAll<SlimeNest>().size())}; }

Answer Yardsticks::SlimeForSale(ProvingGround& ground) {
	MergeControl& farm = TheFarm(ground);
	// Enough that the price of the levels shouldn't decide the result. This isn't played in a
	// copy, so the diamonds and levels stay.
	GameData::Instance()->AddResourceByType(ResType::Diamond, 1'000'000);
	for (int i = 0; i < 20; i++) farm.BuyLevelUp(), ground.Play(0.2f);
	farm.BuyNewSlime();
	const auto& slimes = farm.Record().slimeLevelList;
	// The level at the end of the list is the answer, or 0 for an empty farm.
	return {slimes.empty() ? 0 : float(slimes.back())};
}

Answer Yardsticks::FarmHelp(ProvingGround& ground) {
	auto* button = ground.world.Find<AutoCollectBtn>();
	auto* robot = ground.world.Find<MergeSweep>();
	if (!button || !robot) return {0};
	button->object->GetInChildren<Button>()->Click();
	double start = ground.world.time.now, last = start;
	// Watches for 40 minutes and keeps the last moment at which the robot swept. Pauses in between
	// therefore don't shorten the answer, and it can't be much more than 2400 seconds.
	Pass(ground, 4 * TenMinutes, [&] {
		if (robot->IsSweeping()) last = ground.world.time.now;
	});
	return {float(last - start)};
}

Answer Yardsticks::Sweeps(ProvingGround& ground) {
	MergeControl& farm = TheFarm(ground);
	if (auto* robot = ground.world.Find<MergeSweep>()) Finger::Press(*robot);
	int made = 0;
	Pass(ground, TenMinutes, [&] {
		// A new dropping lies there as soon as the farm is clear, so the robot doesn't run out of
		// work. The answer counts droppings made, including one that may still lie there at the
		// end.
		if (farm.Droppings().empty()) farm.CreateShit(1, farm.AroundCentre(4), false), made++;
	});
	return {float(made)};
}

Answer Yardsticks::Merges(ProvingGround& ground) {
	MergeControl& farm = TheFarm(ground);
	if (auto* censer = ground.world.Find<MergeCenser>()) Finger::Press(*censer);
	size_t made = farm.Record().slimeLevelList.size();
	Pass(ground, TenMinutes, [&] {
		// Adds a slime only while no two can pair, so there is work but no crowd.
		if (!farm.Record().CanPair()) farm.AddNewSlime(1), made++;
	});
	// A merge makes one slime out of two, so each takes one off the count. Beginning with 5,
	// adding 100 and ending with 12 means 93 merges.
	return {float(made) - float(farm.Record().slimeLevelList.size())};
}

// ---- At the front

Answer Yardsticks::AmmoBrought(ProvingGround& ground) {
	constexpr int FiredAtOnce = 20;
	auto& front = *MainEnemyContainer::Instance();
	front.Robot().SwitchStatus();
	int brought = 0;
	std::map<MainSceneTowerContainer*, int> held;
	Pass(ground, TenMinutes, [&] {
		for (auto& tower : front.Towers()) {
			// Only rises count; a tower that fired gives a negative difference, which max turns
			// into 0. From 0 to 12 and then to 20 adds 12 and 8.
			brought += std::max(0, tower->AmmoCount() - held[tower]);
			if (tower->AmmoCount() >= FiredAtOnce) tower->SetAmmo(0); // so another one needs it more by now
			// Noted after the emptying, or the next delivery would be measured against the old
			// stock and lost.
			held[tower] = tower->AmmoCount();
		}
	});
	return {float(brought)};
}

// ---- On the way through a run

Answer Yardsticks::Swallows(ProvingGround& ground) {
	return Futures::Of([&] {
		ground.Disarm();
		ground.Add("SoldierGun", ProvingGround::Middle + Forward * 2.0f);
		ground.Push(Right);
		ground.Play(0.2f);
		ground.Push(Vec3(0));
		// 1 when the body was taken within five seconds, otherwise 0.
		return Answer{float(ground.PlayUntil([&] { return ground.Party().IsControlled(); }, 5))};
	});
}

Answer Yardsticks::OpenDoors(ProvingGround&) {
	constexpr int Doors = 3;
	auto doors = EndlessStageControl::Instance()->GetRandomType(Doors, 1);
	// Draws three doors and takes off the locked ones: with one lock among them the answer is 2.
	return {float(Doors - std::ranges::count(doors, EndlessPartType::Lock))};
}
Answer Yardsticks::StrangeZones(ProvingGround&) {
	constexpr int Zones = 5;
	// Zones count as strange from number 6 on.
	return {float(std::ranges::count_if(EndlessStageControl::Instance()->ZoneList, [](int zone) { return zone > Zones; }))};
}

Answer Yardsticks::ClearCards(ProvingGround& ground) {
	return Futures::Of([&] {
		auto& shop = *ConsumeItemShop::GetItemShop();
		shop.Show();
		// A condition that never holds makes this simply play for one second.
		ground.PlayUntil([] { return false; }, 1);
		return Answer{float(std::ranges::count_if(shop.Cards(), [](OfferCard* card) {
			// A card is clear when its back is hidden or at least partly see-through.
			auto* back = card->object->FindDeep("Back");
			return !back->IsActive() || back->GetComponent<Image>()->color.a < 1;
		}))};
	});
}

/// Wrecks pots until chance evens out. Hearts heal, and gold comes, by so much for each that was found.
template <class Found>
static Answer Wreck(ProvingGround& ground, Found found) {
	// The average is taken over pots that held something, not over all 200: if 40 pots give 0.1
	// each, the answer is 0.1 and not 0.02. When none does, it is 0.
	constexpr int Pots = 200;
	return Futures::Of([&] {
		float sum = 0;
		int count = 0;
		for (int i = 0; i < Pots; i++) {
			SceneObject* pot = ground.world.Instantiate(
			    "Prefabs/Breakables/Pot", {ground.Room().object, Pose{ProvingGround::Middle + Forward * 15.0f}});
			ground.Play(0.05f);
			pot->GetComponent<Building>()->ChangeToPartBuilding();
			ground.Play(0.1f);
			// `found` must also remove what it counts, or the next pot would find it again.
			if (float value = found()) sum += value, count++;
		}
		return Answer{count ? sum / float(count) : 0};
	});
}
Answer Yardsticks::HeartsInPots(ProvingGround& ground) {
	return Wreck(ground, [&] {
		auto* heart = ground.world.Find<LootHeart>();
		float heals = heart ? heart->restoreRatio : 0;
		if (heart) heart->Remove();
		return heals;
	});
}
Answer Yardsticks::GoldInPots(ProvingGround& ground) {
	return Wreck(ground, [&] {
		int gold = 0;
		for (LootRes* piece : ground.world.FindAll<LootRes>())
			if (piece->resType == ResType::Gold) gold += piece->Price, piece->Remove();
		// Measured in what this part of the run pays: 30 pieces where GetGoldByPartNo says 20 give
		// 1.5.
		return float(gold) / float(EndlessStageControl::Instance()->GetGoldByPartNo());
	});
}

Answer Yardsticks::Reinforcements(ProvingGround& ground) {
	return Futures::Of([&] {
		size_t came = 0;
		for (auto* spawner : ground.world.FindAll<EnemyPressureSpawner>(true)) {
			spawner->object->SetActive(true);
			spawner->Active();
			ground.Play(10);
			// Whoever is alive ten seconds after the spawner began counts. The room is emptied
			// afterwards, so that the next spawner starts without them.
			came += ground.Room().aliveEnemyList.size();
			// Goes over a copy of the list, so that removing enemies can't disturb the loop.
			for (auto& enemy : std::vector(ground.Room().aliveEnemyList))
				if (enemy) enemy->DestroyOnly();
		}
		return Answer{float(came)};
	});
}

// ---- Charged skills

namespace {
/// Stands on all sides, and counts what a charged skill takes off it.
class Onlookers {
public:
	explicit Onlookers(ProvingGround& ground) : ground_(ground) {
		// Three rings of six make 18 anvils. Each ring is turned by 20 degrees per unit of
		// distance, that is 50, 90 and 130, so none stands straight behind another as seen from
		// the middle.
		for (float away : {2.5f, 4.5f, 6.5f})
			for (float yaw = 0; yaw < 360; yaw += 60)
				all_.push_back(&ground.AddAnvil(ProvingGround::Middle + Euler({0, yaw + away * 20, 0}) * Forward * away));
	}

	float Release() {
		constexpr float Patience = 30, Effect = 6; // s
		ReleaseSkillBase* skill = ReleaseSkillControl::Current();
		if (!skill) return 0;
		// An earlier cast and its cooldown must be over first, or charging would measure the wrong
		// release. Both waits give up after 30 seconds and go on regardless.
		ground_.PlayUntil([&] { return !skill->IsCasting && !skill->IsCooldown(); }, Patience);
		ReleaseSkillControl::Charge();
		ground_.PlayUntil([&] { return skill->IsReadyToRelease || skill->IsCasting; }, Patience);
		// The result is dropped on purpose: this fills the anvils up, so that damage from before
		// the release isn't counted.
		Lost();
		ReleaseSkillControl::StopCharge();
		float lost = 0;
		// Adds up the losses frame by frame for six seconds. As the anvils are refilled each time,
		// long effects don't wear them down.
		for (double end = ground_.world.time.now + double(Effect); ground_.world.time.now < end; lost += Lost())
			ground_.world.Frame(1 / 60.0f);
		return lost;
	}

private:
	float Lost() {
		float lost = 0;
		// Reads the loss and heals in one step: 940 left of 1000 gives 60 and leaves 1000.
		for (EnemyBase* anvil : all_) lost += float(anvil->MaxHp - std::exchange(anvil->CurrentHp, anvil->MaxHp));
		return lost;
	}

	ProvingGround& ground_;
	std::vector<EnemyBase*> all_;
};

/// He holds his fire.
void StandAs(ProvingGround& ground, const std::string& role) {
	// Leaves the present body before taking the next, and gives that a second and a half to
	// finish.
	if (ground.Party().IsControlled()) ground.Hero().EndControl(false, true), ground.Play(1.5f);
	ground.Become(role);
	ground.Disarm();
	JoystickControl::Instance()->IsAttackPress = false;
	ground.Play(1);
}
} // namespace

Answer Yardsticks::Released(ProvingGround& ground, RoleType role) {
	return Futures::Of([&] {
		StandAs(ground, role == RoleType::Goobin ? "" : ToText(role));
		return Answer{Onlookers(ground).Release()};
	});
}
Answer Yardsticks::ReleasedAgain(ProvingGround& ground) {
	return Futures::Of([&] {
		StandAs(ground, "SoldierGun");
		Onlookers all(ground);
		// The first two releases only lead up to the third, which alone is the answer.
		all.Release(), all.Release();
		return Answer{all.Release()};
	});
}
Answer Yardsticks::ReleasedInNextBody(ProvingGround& ground) {
	return Futures::Of([&] {
		// StandAs leaves the first body before it takes the second. The onlookers come only after
		// that, so nothing from the first body is counted.
		for (const char* role : {"SoldierGun", "SuitMelee"}) StandAs(ground, role);
		return Answer{Onlookers(ground).Release()};
	});
}

// ---- What packs bring at once, and what achievements count

Answer Yardsticks::Purse(ProvingGround&) {
	int sum = 0;
	// All seven kinds go into one sum: 10 coins and 3 keys are 13. It is meant for differences
	// between two purses.
	for (ResType type :
	    {ResType::Coin, ResType::Diamond, ResType::Card, ResType::Screw, ResType::Sugar, ResType::Key, ResType::Token})
		sum += GameData::Instance()->GetResourceByType(type);
	return {float(sum)};
}

Answer Yardsticks::Tokens(ProvingGround&) {
	constexpr int Runs = 300;
	const TokenConfig& event = *TokenConfig::Instance();
	int tokens = 0;
	// The mode that is being played decides which formula is asked. 300 results are averaged to
	// even out chance.
	for (int i = 0; i < Runs; i++)
		tokens += GameData::CurrentGameType() == GameType::Potato ? event.CalculatePotato() : event.Calculate();
	return {float(tokens) / Runs};
}

// Set by PlanDeeds and read by each Counted after it, until the next plan. Before the first plan
// it is 0, and Counted then does nothing but compare the counter with itself.
static int deeds;
void Yardsticks::PlanDeeds(int count) { deeds = count; }

// Does the planned deeds for one counter and answers by how much it rose. The counter is known
// when compiling, so each instance holds only its own kind of deed.
template <TaskName counter>
Answer Yardsticks::Counted(ProvingGround& ground) {
	using enum TaskName;
	// For these counters the run is brought to an end in defeat before the second reading;
	// FinishMainStage ends it in success instead.
	constexpr bool needsEnd = counter == KillEnemy || counter == ControlEnemy || counter == PotatoStart || counter == PotatoWave;
	auto slay = [&](const char* role) {
		ground.Add(role, ProvingGround::Middle + Forward * 9.0f)
		    .TakeDamage({.attacker = &ground.Slime(), .dmg = ProvingGround::Plenty});
		ground.Play(1);
	};
	int before = TaskManager::GetTaskData(counter);
	for (int i = 0; i < deeds; i++) {
		if constexpr (counter == KillEnemy) slay("Zombie");
		if constexpr (counter == KillUFO) slay("UFO");
		if constexpr (counter == KillSnowman) slay("Snowman");
		if constexpr (counter == KillVirus) slay("Virus");
		if constexpr (counter == KillPumpkin) slay("Pumpkin");
		if constexpr (counter == KillFrankenstein) slay("Frankenstein");
		if constexpr (counter == ControlEnemy) {
			ground.Become("Zombie");
			ground.Hero().EndControl(false, true);
			ground.Play(1.5f);
		}
	}
	// Waves aren't played one by one. The number is set directly, just before the run ends.
	if constexpr (counter == PotatoWave) PotatoStageControl::Instance()->Wave = deeds;
	if (deeds && (needsEnd || counter == FinishMainStage)) {
		GameManager::Instance()->ChangeGameState(needsEnd ? GameState::Fail : GameState::Success);
		// Gives the game up to ten seconds to leave the run, so that the counter is read after its
		// end.
		ground.PlayUntil([] { return GameData::CurrentGameType() == GameType::None; }, 10);
	}
	return {float(TaskManager::GetTaskData(counter) - before)};
}
// The template's body stands only in this file, so other files can use just the counters listed
// here. A new one needs its line, or linking fails.
#define COUNTED(name) template Answer Yardsticks::Counted<TaskName::name>(ProvingGround&);
COUNTED(KillEnemy)
COUNTED(ControlEnemy)
COUNTED(KillUFO)
COUNTED(KillSnowman)
COUNTED(KillVirus)
COUNTED(KillPumpkin)
COUNTED(KillFrankenstein)
COUNTED(PotatoStart)
COUNTED(PotatoWave)
COUNTED(FinishMainStage)
#undef COUNTED
