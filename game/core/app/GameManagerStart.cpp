// The side of the game manager that knows the whole game: it brings the other managers up, counts play days and grants.
#include "game/core/GameManager.h"

#include "game/core/GameApplication.h"
#include "game/core/SceneInstance.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/save/SaveTrouble.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/util/ClockText.h"
#include "game/core/util/DateUtils.h"
#include "game/core/util/GameClock.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/data/TokenConfig.h"
#include "game/data/panels/TokenPanel.h"
#include "game/data/tables/EconomyTables.h"
#include "game/data/tables/StringTemplate.h"
#include "game/farm/AutoWorking.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/missions/panels/DailyPanel.h"
#include "game/missions/rules/DailyTaskManager.h"
#include "game/missions/rules/TaskManager.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/skills/rules/TalentManager.h"
#include "game/store/rules/AdManager.h"
#include "game/store/rules/IapManager.h"
#include "game/ui/widgets/DialogPanel.h"
#include "game/ui/widgets/ResFlyTip.h"

using namespace GameConstant;

// The order matters: InitPlayTime asks DateUtils for today's date, so InitDate has to run first.
// Listening to the shop begins before the closing direct call, which then handles the purchases
// known at that moment.
void GameManager::OnCreate() {
	LogTrace("StartInitDate");
	DateUtils::InitDate();
	LogTrace("EndInitDate");
	InitPlayTime();
	if (auto* iap = IapManager::Instance()) iap->OnIapStatusChanged.Add(this, &GameManager::OnIapStatusChanged);
	GameApplication::Instance();
	TalentManager::Instance();
	TaskManager::Instance();
	DailyTaskManager::Instance();
	OnIapStatusChanged(); // what was owned before anybody listened
}

// ---- Play time and days

static int64_t StoredLastPlayTime() { return std::strtoll(GamePlayerPrefs::GetString("LAST_PLAY_TIME").c_str(), nullptr, 10); }

// The date text itself is the save key under which that day's starts are counted. On a first ever
// start the count goes from 0 to 1 and PLAY_DAY is 0, so the default resources are given and
// PLAY_DAY becomes 1. A second start on that day makes the count 2 and only sends SessionStart.
void GameManager::InitPlayTime() {
	playTime_ = GamePlayerPrefs::GetInt("GamePlayTime");
	playDay_ = GamePlayerPrefs::GetInt("PLAY_DAY");
	lastPlayTime_ = StoredLastPlayTime();
	today_ = DateUtils::GetDateToday();
	totalPlayCount_ = SaturatedSum(GamePlayerPrefs::GetInt(today_), 1);
	GamePlayerPrefs::SetInt(today_, totalPlayCount_);
	if (totalPlayCount_ == 1) {
		if (playDay_ == 0) {
			GameData::EngineAnalyticsCustom("Install");
			for (auto& res : GameConfig::Instance()->DefaultResList)
				GameData::Instance()->AddResourceByType(res.resType, res.resCount);
		}
		// This must come after the test for playDay_ == 0, because it raises playDay_ and the
		// starting resources would otherwise not be given.
		CountPlayDay();
		GameData::EngineAnalyticsCustom("Active");
	}
	GameData::EngineAnalyticsCustom("SessionStart");
}

void GameManager::CountPlayDay() {
	playDay_ = SaturatedSum(GamePlayerPrefs::GetInt("PLAY_DAY"), 1);
	GamePlayerPrefs::SetInt("PLAY_DAY", playDay_);
}

static void TellSaveTrouble(int playTime) {
	auto title = [](const std::string& trouble) { return StringTemplate::TextOf("DialogTitle:" + trouble); };
	auto question = [](const std::string& trouble) { return StringTemplate::TextOf("DialogDesc:" + trouble); };
	using enum GamePlayerPrefs::Trouble;
	switch (GamePlayerPrefs::TakeTrouble()) {
		case None: return;
		// This case pairs its title with a description stored under another key,
		// DialogDesc:KeepsTrying, so the two texts are not found under one name as in the other
		// cases.
		case NotSaved:
			return DialogPanel::ShowDialogOK(
			    title("NotSaved"), FillText(question("KeepsTrying"), {GamePlayerPrefs::SavesFolder()}), {}, true);
		case OutOfReach:
			return DialogPanel::ShowDialogNew(
			    title("OutOfReach"), question("OutOfReach"), GamePlayerPrefs::GoOnWithoutFile, true);
		case Damaged:
			return DialogPanel::ShowDialogOK(title("Damaged"), FillText(question("Damaged"), {HoursText(playTime)}), {}, true);
		case FoundAgain:
			// Members such as playTime_ were read from the save used so far, and OnUpdate writes
			// them back every second. Hence the game quits once the found save has been taken, and
			// plays on if taking it failed.
			auto take = [] {
				if (GamePlayerPrefs::TakeFoundSave()) World::Current()->Quit();
			};
			// The found save's hours fill the first place in the text and the current save's hours
			// the second, so a translation has to keep them apart.
			std::string times =
			    FillText(question("FoundAgain"), {HoursText(GamePlayerPrefs::FoundPlayTime()), HoursText(playTime)});
			return DialogPanel::ShowDialogNew(title("FoundAgain"), times, take, true);
	}
}

void GameManager::OnUpdate(float) {
	tempTime_ += world->time.realDelta;
	if (tempTime_ < 1) return;
	// While the loading scene is up the trouble is not even taken, so it waits for a later second
	// instead of being lost.
	if (!LoadingScene::Loading()) TellSaveTrouble(playTime_);
	// Subtracting keeps the remainder, where setting zero would lose a little time each second.
	// Each frame counts one second at most: after a hitch that brings the sum to 3.5, this frame
	// leaves 2.5, the next about 1.5 and the one after about 0.5, so three seconds are counted.
	tempTime_ -= 1;
	playTime_ = SaturatedSum(playTime_, 1);
	thisSessionTime_++;
	GamePlayerPrefs::SetInt("GamePlayTime", playTime_, false);
	// Seconds times 1e7 outgrow an int, so the value is kept as decimal text, which
	// StoredLastPlayTime parses back into 64 bits.
	GamePlayerPrefs::SetString("LAST_PLAY_TIME", std::to_string(int64_t(DateUtils::GetDeviceNow().seconds * 1e7)), false);
	DateUtils::KeepLatestTime();
	OnFocus(true); // a late answer may have moved the clock, and midnight comes while one plays
}

/// A run under way keeps its day.
static void BeginDayAtHome() {
	if (World::Current()->ActiveScene() != SCENE_MAINBASE) return;
	// The token data starts its new day before the panels refresh, since they would otherwise draw
	// yesterday's state. Each panel is refreshed only if the scene has one.
	TokenGameData::InitTokenGameDataByDay();
	if (auto* tokens = SceneInstance<TokenPanel>()) tokens->RefreshState();
	if (auto* gift = SceneInstance<DailyPanel>()) gift->Refresh();
	if (auto* button = SceneInstance<DailyBtn>()) button->RefreshRedDot();
}

// Besides real focus changes, OnUpdate calls this every second, so it returns at once unless the
// date text differs from today_. Setting today_ right after that check makes the change of day run
// once.
void GameManager::OnFocus(bool focused) {
	std::string today = DateUtils::GetDateToday();
	if (!focused || today == today_) return;
	today_ = today;
	playTime_ = GamePlayerPrefs::GetInt("GamePlayTime");
	totalPlayCount_ = GamePlayerPrefs::GetInt(today);
	// A stored count above zero means this date was already played, for instance after the clock
	// moved back, and the play day is then not counted twice.
	if (totalPlayCount_ == 0) {
		totalPlayCount_ = 1;
		GamePlayerPrefs::SetInt(today, 1);
		CountPlayDay();
		lastPlayTime_ = StoredLastPlayTime();
	}
	BeginDayAtHome();
}

// ---- Grants

/// What a perk keeps running is built with it, so that no shop sells it to the perk's owner.
static void BuildDevicesOfPerks() {
	static constexpr std::pair<VipType, BuilderItemType> Devices[] = {{VipType::automerge, BuilderItemType::MergeAutoMerge},
	    {VipType::autocollect, BuilderItemType::MergeAutoSweep}, {VipType::autoreload, BuilderItemType::CrazyStageAutoReload}};
	// This runs at every purchase status change, so devices already unlocked are passed over.
	for (auto [perk, device] : Devices)
		if (AutoWorking::HasPerk(perk) && !BuilderDataControl::IsUnlock(device)) BuilderGameData::Instance().Unlock(device);
}

void GameManager::OnIapStatusChanged() {
	BuildDevicesOfPerks();
	const IapManager& iap = *IapManager::Instance();
	for (VipType package : {VipType::rewards_master, VipType::rewards_auto, VipType::rewards_skin01, VipType::rewards_skin02,
	         VipType::rewards_wing01, VipType::rewards_wing02, VipType::rewards_wing03, VipType::rewards_vipToken}) {
		// The package's name serves both as the key of its row in IapTemplate and as the saved
		// mark that its reward was given.
		const std::string& name = ToText(package);
		if (!iap.IsUnlockVip(package) || GamePlayerPrefs::GetInt(name, 0) != 0) continue;
		// The mark is set only after a successful grant, so a package whose row could not be read
		// is tried again at the next status change.
		if (AddResByIapRewards(name)) GamePlayerPrefs::SetInt(name, 1);
	}
}

/// `read` makes an amount of the n-th piece of the package's row.
template <class Read>
static bool GrantPackage(const std::string& packageKey, Read read) {
	if (packageKey.empty()) return false;
	auto row = IapTemplate::Tem(packageKey);
	if (!row) {
		LogError("IapTemplate: there is no package '" + packageKey + "'");
		return false;
	}
	// The whole row is read before anything is given: if the third piece is faulty, the first two
	// are not granted either.
	std::vector<GameConfig::DefaultRes> amounts;
	for (std::string_view piece : TableField::Cut(row->resInfo, ",")) {
		// The number of amounts read so far is also the index of the current piece, starting at 0.
		std::optional<GameConfig::DefaultRes> amount = read(amounts.size(), piece);
		if (!amount) {
			LogError("IapTemplate: '" + packageKey + "': '" + std::string(piece) + "' is no reward");
			return false;
		}
		amounts.push_back(*amount);
	}
	for (auto& amount : amounts) {
		GameData::Instance()->AddResourceByType(amount.resType, amount.resCount);
		// An amount of zero is valid in a row, but shows no tip.
		if (amount.resCount) ResFlyTipBig::AddResTip(amount.resType, amount.resCount);
	}
	return true;
}

static std::optional<GameConfig::DefaultRes> AmountOf(std::optional<ResType> type, std::string_view count) {
	auto number = TableField::WholeNumberOf(count);
	if (!type || !number || *number < 0) return {};
	return GameConfig::DefaultRes{*type, *number};
}

// Each piece names its own resource, as in "Coin:500,Diamond:20", so order is free. The second
// half is read only when there are exactly two.
bool GameManager::AddResByIapRewards(const std::string& packageKey) {
	return GrantPackage(packageKey, [](size_t, std::string_view piece) {
		auto halves = TableField::Cut(piece, ":");
		return AmountOf(FromText<ResType>(halves[0]), halves.size() == 2 ? halves[1] : "");
	});
}

// Here the position decides the resource: "500,20,0,3" gives 500 coins, 20 diamonds, no cards and
// 3 screws. A shorter row is fine, but a fifth piece has no type and makes the whole row fail.
bool GameManager::AddResByIapPackage(const std::string& packageKey) {
	static constexpr ResType types[] = {ResType::Coin, ResType::Diamond, ResType::Card, ResType::Screw};
	return GrantPackage(packageKey, [](size_t n, std::string_view piece) {
		return AmountOf(n < std::size(types) ? std::optional(types[n]) : std::nullopt, piece);
	});
}

// Unlike the purchase rewards, this leaves no mark, so each call adds everything again on top of
// what is held.
void GameManager::AddTestRes() {
	GameData& data = *GameData::Instance();
	data.AddResourceByType(ResType::Coin, 100'000);
	for (ResType type : {ResType::Diamond, ResType::Card, ResType::Screw, ResType::Sugar, ResType::Key})
		data.AddResourceByType(type, 10'000);
	data.AddResourceByType(ResType::Drug, 1000);
	data.AddResourceByType(ResType::Token, 10'000);
	for (int i = 0; i < 1000; i++) AdManager::AddRewardAdCount();
	data.AddTempRes(ResType::Gold, 1000);
	data.AddTempRes(ResType::Hammer, 5);
	using enum DifficultType;
	for (DifficultType type :
	    {NoPossess, RoomReduce, ChooseReduce, EnemySpeedBonus, EnemyDmgBonus, EnemyShield, PriceUp, EnemyHpBonus})
		DifficultDataControl::SetDifficult(type, 0);
	for (const ItemDataSO* item : ItemDataControl::Instance()->itemDataList) item->Use();
}
