/*
 * Plays the days of a newcomer: he sits down twice a day, and what he does with the game goes
 * through `Do`, which draws the moment of a power cut, starts the game again after one and notes
 * the pastime in the diary. Helpers made by `As` and the small games report faults as text, which
 * `Must` throws. Between pastimes the game runs on at the home base, and there the choices of what
 * to play or buy are made from its live data. Spending is held back by `Spare`, so that buildings
 * come first.
 */
#include "tests/play/Newcomer.h"

#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/rules/PlayerPropManager.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/GameManager.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/util/DateUtils.h"
#include "game/core/util/Numbers.h"
#include "game/data/CanPay.h"
#include "game/data/GameConfig.h"
#include "game/data/Gotcha.h"
#include "game/data/WeaponData.h"
#include "game/farm/AutoWorking.h"
#include "game/farm/rules/MergeResCreateSO.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/flow/rules/StageControl.h"
#include "game/flow/stage/MainStageData.h"
#include "game/homebase/defence/DefenceRules.h"
#include "game/homebase/defence/MainEnemyContainer.h"
#include "game/homebase/defence/Towers.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/panels/TalentPanel.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/skills/rules/TalentManager.h"
#include "tests/play/ChestClaim.h"
#include "tests/play/Cleaner.h"
#include "tests/play/Collector.h"
#include "tests/play/CrowdFighter.h"
#include "tests/play/FarmHand.h"
#include "tests/play/Gunner.h"
#include "tests/play/Pupil.h"
#include "tests/play/Racer.h"
#include "tests/play/Shopper.h"
#include "tests/play/StageHand.h"
#include "tests/play/Survivor.h"

using namespace GameConstant;
using enum BuilderItemType;

static constexpr double MorningHour = 8, EveningHour = 20.25; // the city is attacked at both
static constexpr double DailyPlay = 30 * 60; // s after which he begins no second run
static constexpr double LongestPastime = 90 * 60; // s
static constexpr float CutChance = 0.12f, RoughCutChance = 0.3f; // for each pastime
static constexpr float UntilSaved = 6; // s
static constexpr float EarliestCut = 1, LatestCut = 400; // s into it
static constexpr int MostPurchases = 8; // of one kind at a time
static constexpr int WavesAtOnce = 15;
static constexpr int DayOfTricks = 3; // from which on he dashes and charges

// Empty text means success. `Do` catches only `Phone::PowerCut`, so a fault thrown here leaves the
// pastime and the day.
static void Must(const std::string& fault) {
	if (!fault.empty()) throw Phone::Fault{fault};
}
static bool Stands(BuilderItemType item) { return BuilderDataControl::IsUnlock(item); }
static bool IsBuilding(BuilderItemType item) { return ToText(item).starts_with("Building"); }
static bool IsForSale(const BuilderDataControl::BuilderData& item) {
	using Big = BuilderDataControl::BigType;
	// The tab's item is found by its name, "Tab" plus that of the type, so each type other than
	// `Tab` needs an item named so. `Tab` itself is ruled out first, before a name is put together
	// for it.
	bool hasTab = item.bigType != Big::Tab && Stands(*FromText<BuilderItemType>("Tab" + ToText(item.bigType)));
	return hasTab && !item.hideItem && !Stands(item.builderItemType) && item.unlockCondition.CanUnlock();
}

// ---- The day

void Newcomer::LiveDay() {
	// The morning's pastimes use up this half hour too. An evening of runs still has one run when
	// nothing is left, as `Evening` asks only after it.
	dayEndsAt_ = phone_.Played() + DailyPlay;
	SitDownAt(MorningHour);
	Morning();
	SitDownAt(EveningHour);
	Evening();
	diary.EndDay();
}

void Newcomer::SitDownAt(double hour) {
	if (phone_.IsRunning()) { // he puts the phone away without haste, so that the diary counts nothing twice
		// The last cut that was drawn may still lie ahead and would strike during the wait for
		// saving, outside the `try` in `Do`.
		phone_.cutAt = Phone::Never;
		As<Villager>().Wait(UntilSaved);
		phone_.Break();
	}
	// The phone's clock must stand at midnight when the newcomer is made. The evening of day 2 is
	// then 24 + 20.25 = 44.25 hours later, or 159300 s.
	phone_.SleepUntil(firstMidnight_ + ((diary.Day() - 1) * 24 + hour) * 3600);
	// The wait is only a pretext: the phone is off by now, so `Do` goes through `StartGame`, and
	// there the lesson and its run are played.
	Do(diary.HasTried("lesson, run") ? "coming back" : "lesson, run", [this] { As<Villager>().Wait(3); });
}

void Newcomer::Morning() {
	TakeGifts();
	ServeAtFront();
	TendFarm();
	PlayStage();
	DefendCity();
	PlaySmallGames(2);
	Spend();
}

void Newcomer::Evening() {
	ServeAtFront();
	PlayStage();
	// The first evening on which the building stands goes to the waves, later every third day.
	// Such an evening has neither runs nor farm work.
	if (Stands(BuildingPotato) && (!diary.HasTried("waves") || diary.Day() % 3 == 0)) return SurviveWaves(), Spend();
	do {
		Run();
		Spend();
	} while (phone_.Played() < dayEndsAt_);
	TendFarm();
}

// `play` is called once at most. A cut within it leads to a restart that finishes what can be
// resumed, and the pastime is noted as "cut off". A cut before it began, while the game was
// starting, is forgotten, and `play` still gets its turn.
void Newcomer::Do(const std::string& pastime, const std::function<void()>& play) {
	doing = pastime;
	// Set once, outside the loop, so that all restarts of a pastime share its 90 minutes.
	phone_.stuckAt = phone_.Played() + LongestPastime;
	for (bool hasBegun = false, wasCut = false;;) {
		// Drawn again for each attempt, so a restart may be cut off as well. The power spreads the
		// moments evenly over orders of magnitude: a draw of 0 gives 1 s, 0.5 gives 20 s and 1
		// gives 400 s, which makes early cuts as likely as late ones.
		bool cuts = random_.Chance(phone_.isRough ? RoughCutChance : CutChance);
		phone_.cutAt =
		    cuts ? phone_.Played() + EarliestCut * std::pow(LatestCut / EarliestCut, random_.Range(0.0f, 1.0f)) : Phone::Never;
		try {
			if (!phone_.IsRunning()) StartGame();
			if (!std::exchange(hasBegun, true)) wasCut = false, play();
			// The lesson keeps its name even after a cut, because `StartGame` has played it to its
			// end by then. Under "cut off", `SitDownAt` would take it for untried the next time.
			return diary.Note(wasCut && pastime != "lesson, run" ? "cut off" : pastime, phone_.Played());
		} catch (Phone::PowerCut) {
			// The scene is read before `Break`, while there is still a game to ask.
			diary.Say("cut off in " + phone_.Game().ActiveScene() + " (" + pastime + ")");
			wasCut = true;
			phone_.Break();
		}
	}
}

void Newcomer::StartGame() {
	phone_.Start();
	phone_.Pilot().knowsTricks = diary.Day() >= DayOfTricks;
	World& world = phone_.Game();
	auto waitForScene = [&] {
		while (LoadingScene::Loading()) world.Frame(1 / 60.0f);
	};
	// Taken before "Start" is pressed and compared once the scene has loaded, so that only what
	// the start itself changes is judged.
	Progress left = Progress::Now();
	Must(As<CrowdFighter>().Press({"Start"}));
	waitForScene();
	Must(left.SpentIn(Progress::Now())); // a saved run that can't be played is dropped here
	// Each test from here on reads the active scene afresh. A lesson that leads into a run is thus
	// finished by `FinishRun`, just like a run resumed after a cut, and all ways end at the home
	// base, where `play` expects to begin.
	if (world.ActiveScene() == SCENE_LEARNING) Must(TakeLesson(world, phone_.Pilot()));
	waitForScene();
	if (world.ActiveScene() == SCENE_ENDLESS) FinishRun();
	if (world.ActiveScene() == SCENE_POTATO) Must(As<CrowdFighter>().FinishWaves(WavesAtOnce));
	Must(As<CrowdFighter>().Reach(SCENE_MAINBASE));
	As<Villager>().Wait(1);
	Must(As<Villager>().ReadNews());
}

// Each name has a space before it, and nothing missed gives empty text. The pastimes must be spelt
// as they are given to `Do`, or they would count as missed for ever.
std::string Newcomer::Missed() const {
	std::string missed;
	for (BuilderItemType item : AllOf<BuilderItemType>())
		if (IsBuilding(item) && !Stands(item)) missed += " " + ToText(item);
	for (const char* pastime : {"run", "stage", "chapter", "front", "armoury", "farm", "genes", "talents", "prizes", "race",
	         "arena", "hole", "robot", "drill", "outskirts", "city", "waves", "gifts", "adverts"})
		if (!diary.HasTried(pastime)) missed += std::string(" ") + pastime;
	return missed;
}

// ---- Playing

void Newcomer::Run() {
	Do("run", [this] {
		Must(As<Villager>().Launch());
		FinishRun();
	});
}

/// Where the run stands, and what lasting upgrades and the run itself have made of the slime.
static std::string DescribeRun(const Autopilot& pilot) {
	// Reads the live run, so it needs a controlled body and at least one visited room. An item
	// held three times is written as its key and "*3", one held once as its key alone.
	const PlayerBase& body = *PlayerContainer::Instance()->ControlledPlayerBase;
	const PlayerPropManager& props = *PlayerPropManager::Instance();
	const PlayerGameState& run = TheRun();
	std::string text = FillText(" in {0} as {1}, with {2} and {3} upgrades of health and damage; health {4}, armour {5:0.00}, "
	                            "damage +{6:0.00}, pace +{7:0.00}, holding",
	    {pilot.visits.back().room, ToText(body.roleType),
	        props.GetCurrentPropLevel(PropType::Hp) + GeneDataControl::GetGeneLevel(GeneType::HpAdd),
	        props.GetCurrentPropLevel(PropType::DamageBonus) + GeneDataControl::GetGeneLevel(GeneType::DamageBonus), body.MaxHp,
	        body.Defense, run.GetPropBonus(PropType::AttackDamage), run.GetPropBonus(PropType::AttackSpeed)});
	for (const HeldItem& held : run.ItemDicts)
		text += " " + held.item->key() + (held.count > 1 ? "*" + std::to_string(held.count) : "");
	for (auto& partner : run.SlimeWeaponDataList)
		text += " " + ToText(partner.weapon->weaponType) + std::to_string(partner.weaponLevel);
	return text;
}

void Newcomer::FinishRun() {
	auto fighter = As<CrowdFighter>();
	// The count goes on over all runs, so the rooms of this one are a difference: 40 before and 52
	// after make 12.
	int roomsBefore = EndlessGameData::Instance().GetFinishPartCount();
	Must(fighter.Fight());
	// Described before "Home" is pressed, while the body and the run are still there. `fighter` is
	// kept in a variable since `As` makes a new one at each call, and `hasWon` belongs to the one
	// that fought.
	std::string end = DescribeRun(phone_.Pilot());
	Must(fighter.Press({"Home"}));
	Must(fighter.Reach(SCENE_MAINBASE));
	const EndlessGameData& ever = EndlessGameData::Instance();
	diary.Say(FillText("run {0} is {1} after {2} rooms",
	              {ever.GetFinishStageNo(), fighter.hasWon ? "won" : "lost", ever.GetFinishPartCount() - roomsBefore}) +
	    end);
	As<Villager>().Wait(1);
	Must(As<Villager>().ReadNews());
}

// A saved stage is continued before anything else. After the normal stages are cleared, a chapter
// comes first once and then on odd days. Losing is no fault here, so that result is turned into
// empty text.
void Newcomer::PlayStage() {
	auto winOrLose = [](const std::string& result) { Must(result == StageHand::Lost ? "" : result); };
	auto hand = [this] {
		auto hand = As<StageHand>();
		// With 1000 coins and 500 to spare he keeps 500; while he saves coins for a building he
		// keeps all 1000. The helper is made only when `play` runs, since `Do` may have started
		// the game anew before that.
		hand.coinsToKeep = GameData::Instance()->GetResourceByType(ResType::Coin) - Spare(ResType::Coin);
		return hand;
	};
	if (MainStageProgressData::LoadData().IsPlayable()) return Do("stage", [&] { winOrLose(hand().ContinueStage()); });
	bool isThrough = MainStageNewData::Instance().IsNormalClear();
	if (isThrough && (!diary.HasTried("chapter") || diary.Day() % 2))
		return Do("chapter", [&] { winOrLose(hand().PlayChapter()); });
	Do("stage", [&] { winOrLose(hand().PlayStage(MainStageNewData::Instance().GetMaxUnlockStage(isThrough), isThrough)); });
}

void Newcomer::PlaySmallGames(int count) {
	struct SmallGame {
		const char *name, *place;
		BuilderItemType building;
		std::function<std::string()> play;
	};
	auto clean = [this] { return Cleaner(phone_.Game(), DeviceKind::Touchscreen).Play(); };
	const SmallGame games[] = {
	    {"robot", "BlackHole", BuildingBlackHole, clean},
	    {"hole", "Push", BuildingPush, clean},
	    {"race", "Racing", BuildingRacing, [this] { return Racer(phone_.Game(), DeviceKind::Touchscreen).Drive(); }},
	    {"arena", "Survive", BuildingSurvive, [this] { return FightForPoints(phone_.Game(), phone_.Pilot()); }},
	};
	// Looks at each game once at most, so it ends even if no building stands. The index lasts over
	// the days and gives all a turn: from 3, with all standing and a count of 2, he plays "arena"
	// and "robot", and goes on from 5 the next time.
	for (size_t looks = 0; looks < std::size(games) && count > 0; looks++) {
		const SmallGame& game = games[nextSmallGame_++ % std::size(games)];
		if (!Stands(game.building)) continue;
		count--;
		Do(game.name, [&] {
			Must(As<Villager>().Enter(game.place));
			Must(game.play());
			Must(ClaimChests(phone_.Game(), phone_.Pilot(), random_.Chance(0.5f)));
		});
	}
}

/// A wrong date may have used up today's.
static bool AnAttackWaits() {
	auto& windows = GameConfig::Instance()->timeRangeList;
	// The window's place in the list is also the number under which its end is recorded. Both
	// calls must give 0 for an attack to wait.
	for (int no = 0; no < int(windows.size()); no++)
		if (windows[size_t(no)].IsTimeInRange(DateUtils::GetDeviceNow().TimeOfDay()) == 0 &&
		    GameData::Instance()->GetFinishTimeRangeState(no) == 0)
			return true;
	return false;
}

void Newcomer::DefendCity() {
	if (!Stands(BuildingCrazyStage) || (phone_.isRough && !AnAttackWaits())) return;
	// A broken city takes the place of the day's defence; the rebuilding is noted among the
	// adverts.
	if (GameData::Instance()->CheckCityBroken(true)) return Do("adverts", [this] { Must(As<CrowdFighter>().Rebuild()); });
	// Drill, outskirts and city are each tried once in this order. Then the day decides: day 8 is
	// a drill, 9 outskirts, 10 the city and 11 outskirts again.
	if (!diary.HasTried("drill") || diary.Day() % 4 == 0)
		Do("drill", [this] { Must(As<CrowdFighter>().Drill(random_.Chance(0.5f))); });
	else if (diary.HasTried("outskirts") && (!diary.HasTried("city") || diary.Day() % 4 == 2))
		Do("city", [this] { Must(As<CrowdFighter>().DefendCity()); });
	else
		Do("outskirts", [this] { Must(As<CrowdFighter>().HoldOutskirts()); });
}

void Newcomer::SurviveWaves() {
	Do("waves",
	    [this] { Must(As<CrowdFighter>().SurviveWaves(GameData::Instance()->GetPotatoMaxWaveEasy() == 0, WavesAtOnce)); });
}

void Newcomer::ServeAtFront() {
	Do("front", [this] {
		auto gunner = As<Gunner>();
		for (auto& tower : MainEnemyContainer::Instance()->Towers())
			if (tower->IsUnlocked() && tower->AmmoSurplus() < 0.5f) Must(gunner.Load(tower->en_GradesType));
		const AutoWorking& robot = *phone_.Game().Find<AutoWorking>(true);
		if (Stands(CrazyStageAutoReload) && !robot.IsWorking && !robot.IsCharging) Must(gunner.StartRobot());
		Must(gunner.OpenChests());
		Must(gunner.Leave());
	});
	// Stands outside the pastime above because it begins its own: a `Do` within another would
	// overwrite `doing`, `stuckAt` and `cutAt`.
	UpgradeTowers();
}

void Newcomer::TendFarm() {
	if (!Stands(BuildingMerge)) return; // cut off between the lesson and his first run, he hasn't played one yet
	Do("farm", [this] {
		int spare = Spare(ResType::Diamond);
		Must(As<Villager>().Enter("Merge"));
		Must(As<CrowdFighter>().Reach(SCENE_MERGESCENE));
		auto& tuning = *MergeResCreateSO::Instance();
		int price = tuning.GetSlimePrice(std::max(1, tuning.GetCurrentBuildingLevelData().maxSlimeLevel));
		bool knowsFarm = GameData::Instance()->IsGameProcessFinish(Process_FinishLearnMerge);
		// With 50 diamonds to spare and a price of 20 he buys 2 slimes, and never more than 8.
		// Until the farm's lesson is finished he buys none.
		Must(FarmHand(phone_.Game()).DoChoresAndGoHome(knowsFarm ? std::min(MostPurchases, spare / price) : 0));
	});
}

void Newcomer::TakeGifts() {
	Do("gifts", [this] {
		Must(As<Shopper>().TakeDailyGift());
		Must(As<Shopper>().CollectAchievements());
	});
	Do("adverts", [this] {
		for (int i = 0; i < 2; i++) { // the day's first is free
			std::string fault = As<Shopper>().Take(ResIapType::card0);
			Must(phone_.isRough && fault.ends_with(Shopper::NotNow) ? "" : fault); // a wrong date may have begun its pause
		}
	});
}

// ---- Spending

int Newcomer::Spare(ResType type) const {
	// One building for sale at this resource is enough to hold all of it back, whatever its price.
	// Otherwise half is free, rounded down, so a single piece gives 0. `Build` asks `CanPay` for
	// buildings and so may spend what is saved here.
	bool saves = std::ranges::any_of(BuilderDataControl::Instance()->builderList,
	    [type](auto& item) { return IsBuilding(item.builderItemType) && item.unlockRes.resType == type && IsForSale(item); });
	return saves ? 0 : GameData::Instance()->GetResourceByType(type) / 2;
}

void Newcomer::Spend() {
	Build();
	BuyGenes();
	UseTokens();
	auto canLearn = [this] {
		const TalentManager& talents = *TalentManager::Instance();
		return phone_.Game().Find<TalentBtnUnlock>() && talents.GetTalentCount() < talents.GetMaxTalentCount() &&
		    TalentManager::GetPrice(talents.GetTalentCount()) <= Spare(ResType::Card);
	};
	// Bodies and talents are both paid with cards, and the body has the first choice. `canLearn`
	// is asked again before each talent, so the spare half shrinks with what was bought.
	BuyBody();
	for (int i = 0; i < MostPurchases && canLearn(); i++) Do("talents", [this] { Must(As<Collector>().LearnTalent()); });
}

/// Buildings first, and the cheapest first.
void Newcomer::Build() {
	for (;;) {
		const BuilderDataControl::BuilderData* best = nullptr;
		auto rank = [](auto& item) { return std::pair(!IsBuilding(item.builderItemType), item.unlockRes.unlockPrice); };
		for (auto& item : BuilderDataControl::Instance()->builderList) {
			auto [type, price] = item.unlockRes;
			// A building need only be payable. Anything else also needs something to spare of its
			// resource, but its price may be more than that half.
			if (!IsForSale(item) || !CanPay(type, price) || (!IsBuilding(item.builderItemType) && !Spare(type))) continue;
			// `false` sorts before `true`, so a building at 900 beats a decoration at 10; among
			// equals the earlier one in the list stays.
			if (!best || rank(item) < rank(*best)) best = &item;
		}
		if (!best) return;
		Do("workshop", [this, item = best->builderItemType] { Must(As<Villager>().Build(item)); });
	}
}

/// A new layer as soon as he has the keys, else the cheapest level.
static std::string NextGeneOffer(int sugar) {
	const GeneDataControl& tree = *GeneDataControl::Instance();
	int layer = GeneDataControl::GetCurrentLayer();
	if (GeneDataControl::CheckCanUnlockLayer(layer + 1) &&
	    CanPay(ResType::Key, GeneDataControl::GetNextUnlockLayerPrice(layer + 1)))
		return "Layer";
	// `CheckCanPromote` has to come before the prices, as `next` is used as an index into both
	// lists. A promotion takes keys and drugs, and both must be payable.
	if (size_t next = size_t(GeneDataControl::GetCurrentPromoteLayer()); GeneDataControl::CheckCanPromote() &&
	    CanPay(ResType::Key, tree.promoteLayerKeyPrice[next]) && CanPay(ResType::Drug, tree.promoteLayerDrugPrice[next]))
		return "Promote";
	std::string cheapest;
	for (const GeneDataBaseSO& gene : tree.geneDataList) {
		int price = gene.GetUnlockNextLevelPrice(GeneDataControl::GetGeneLevel(gene.effectType));
		// `sugar` falls below each price taken, so only a cheaper gene can follow: with 100 sugar
		// and prices of 80, 90 and 60, the first and then the third are taken. A negative price is
		// no offer.
		if (gene.IsOffered() && price >= 0 && price <= sugar) cheapest = gene.key(), sugar = price - 1;
	}
	return cheapest;
}

void Newcomer::BuyGenes() {
	for (int i = 0; i < MostPurchases && Stands(BuildingGene); i++) {
		std::string offer = NextGeneOffer(Spare(ResType::Sugar));
		if (offer.empty()) return;
		Do("genes", [&] { Must(As<Collector>().BuyGene(offer)); });
	}
}

void Newcomer::BuyBody() {
	for (auto& role : RoleTypeSO::Instance()->GetAllSpecialRoleInfos())
		if (!RoleTypeSO::Instance()->IsRoleUnlock(role.roleType) && role.needCard <= Spare(ResType::Card))
			return Do("bodies", [this, body = role.roleType] { Must(As<Collector>().BuyBody(body)); });
}

void Newcomer::UpgradeTowers() {
	auto next = [this] {
		std::optional<GradesType> lowest;
		for (GradesType grade : AllOf<GradesType>()) {
			// The price may be absent, and such a tower is passed over. Of the rest the lowest
			// level wins, the first of them at a tie, which keeps the towers level.
			auto price = Defence::GetPrice(grade, Defence::Level(grade));
			if (!Defence::IsUnlocked(grade) || !price || price->amount > Spare(price->type)) continue;
			if (!lowest || Defence::Level(grade) < Defence::Level(*lowest)) lowest = grade;
		}
		return lowest;
	};
	// Asked before `Do`, so that the diary notes no visit on which nothing could be bought.
	if (!next()) return;
	Do("armoury", [&] {
		for (int i = 0; i < MostPurchases && next(); i++) Must(As<Gunner>().Upgrade(*next()));
		Must(As<Gunner>().Leave());
	});
}

void Newcomer::UseTokens() {
	// Tokens are spent to the last, without `Spare`. An empty pool counts as one whose prizes are
	// all won, so nothing is drawn from it.
	auto canDraw = [] {
		auto prizes = GotchaGameData::Instance().GetGotchaList(GotchaGameData::Pool::GotchaPool1);
		return CanPay(ResType::Token, GotchaDataSo::Instance()->gotchaPrice) &&
		    !std::ranges::all_of(prizes, &GotchaGameData::GotchaStatusData::isGet);
	};
	for (int i = 0; i < MostPurchases && Stands(BuildingGotcha) && canDraw(); i++)
		Do("prizes", [this] { Must(As<Collector>().DrawPrize()); });
}
