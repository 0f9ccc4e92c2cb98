#include "game/core/GameManager.h"

#include "game/core/DateUtils.h"
#include "game/core/GameApplication.h"
#include "game/core/GamePlayerPrefs.h"
#include "game/core/Numbers.h"
#include "game/core/TavroUtils.h"
#include "game/data/EconomyTables.h"
#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/missions/DailyTaskManager.h"
#include "game/missions/TaskManager.h"
#include "game/skills/TalentManager.h"
#include "game/store/IapManager.h"
#include "game/ui/ResFlyTip.h"

using namespace GameConstant;

REGISTER_COMPONENT(GameManager)

void GameManager::OnCreate() {
	DateUtils::InitDate();
	InitPlayTime();
	if (auto* iap = IapManager::Instance()) iap->OnIapStatusChanged.Add(this, &GameManager::OnIapStatusChanged);
	GameApplication::Instance();
	TalentManager::Instance();
	TaskManager::Instance();
	DailyTaskManager::Instance();
}

// ---- The round

void GameManager::ChangeGameState(GameState next) {
	GameState now = State();
	bool wonAndLost =
	    (now == GameState::Success && next == GameState::Fail) || (now == GameState::Fail && next == GameState::Success);
	if (next == now || wonAndLost) return;
	Flow().state = next;
	LogTrace("ChangeGameState:" + ToText(next));
	OnGameStateChange(next);
}

void GameManager::GamePause() {
	Flow().pauses++;
	if (Flow().paused) return;
	Flow().paused = true;
	TavroUtils::TimePause();
}
void GameManager::GameResume() {
	if (!Flow().paused) return;
	if (--Flow().pauses > 0) return;
	Flow().paused = false;
	Flow().pauses = 0;
	TavroUtils::ResetTimeScale();
}

// ---- Coins and stage

int GameManager::GetCurrentCoin() {
	if (currentCoin_ < 0) currentCoin_ = GamePlayerPrefs::GetInt("coin", 0);
	return currentCoin_;
}
std::string GameManager::GetShowCoin(int coin) const { return NumberText(coin, "N0"); }

void GameManager::AddCoin(int addCoin, bool isSmooth) {
	currentCoin_ = GetCurrentCoin() + addCoin;
	GamePlayerPrefs::SetInt("coin", currentCoin_, true);
	OnCoinChange(isSmooth);
}
bool GameManager::UseCoin(int useCoin) {
	if (GetCurrentCoin() < useCoin) return false;
	AddCoin(-useCoin, false);
	return true;
}
void GameManager::AddCoinDelaySmooth(int addCoin, float delayTime) {
	world->After(this, delayTime, [=, this] { AddCoin(addCoin, true); });
}

int GameManager::GetCurrentStageLevel() {
	if (currentStageLevel_ < 0) currentStageLevel_ = GamePlayerPrefs::GetInt("StageLevel", 1);
	return currentStageLevel_;
}
void GameManager::AddStageLevel() {
	currentStageLevel_ = GetCurrentStageLevel() + 1;
	GamePlayerPrefs::SetInt("StageLevel", currentStageLevel_, true);
}
std::string GameManager::GetCurrentLevelName() {
	int n = GetCurrentStageLevel() % MAX_LEVEL_NUMBER;
	return "GameScene" + std::to_string(n ? n : MAX_LEVEL_NUMBER);
}

// ---- Play time and days

static int64_t StoredLastPlayTime() { return std::atoll(GamePlayerPrefs::GetString("LAST_PLAY_TIME", "0").c_str()); }

void GameManager::InitPlayTime() {
	playTime_ = GamePlayerPrefs::GetInt("GamePlayTime", 0);
	today_ = DateUtils::GetDateToday();
	int starts = GamePlayerPrefs::GetInt(today_, 0), days = GamePlayerPrefs::GetInt("PLAY_DAY", 0);
	totalPlayCount_ = starts + 1;
	GamePlayerPrefs::SetInt(today_, totalPlayCount_, true);
	if (starts == 0) {
		if (days == 0) {
			GameData::EngineAnalyticsCustom("Install");
			for (auto& res : GameConfig::Instance()->DefaultResList)
				GameData::Instance()->AddResourceByType(res.resType, res.resCount);
		}
		playDay_ = ++days;
		GamePlayerPrefs::SetInt("PLAY_DAY", days, true);
		GameData::EngineAnalyticsCustom("Active");
	}
	GameData::EngineAnalyticsCustom("SessionStart");
	lastPlayTime_ = StoredLastPlayTime();
	playDay_ = days;
}

void GameManager::OnUpdate(float) {
	tempTime_ += world->time.realDelta;
	if (tempTime_ < 1) return;
	tempTime_ -= 1;
	playTime_++;
	thisSessionTime_++;
	GamePlayerPrefs::SetInt("GamePlayTime", playTime_, false);
	GamePlayerPrefs::SetString("LAST_PLAY_TIME", std::to_string(int64_t(DateUtils::GetDeviceNow().seconds * 1e7)), false);
}

void GameManager::OnFocus(bool focused) {
	std::string today = DateUtils::GetDateToday();
	if (!focused || today == today_) return;
	today_ = today;
	playTime_ = GamePlayerPrefs::GetInt("GamePlayTime", 0);
	totalPlayCount_ = GamePlayerPrefs::GetInt(today, 0);
	if (totalPlayCount_ != 0) return;
	totalPlayCount_ = 1;
	GamePlayerPrefs::SetInt(today, 1, true);
	playDay_ = GamePlayerPrefs::GetInt("PLAY_DAY", 0) + 1;
	GamePlayerPrefs::SetInt("PLAY_DAY", playDay_, true);
	lastPlayTime_ = StoredLastPlayTime();
}

// ---- Purchased packages

void GameManager::OnIapStatusChanged() {
	const IapManager& iap = *IapManager::Instance();
	for (VipType package : {VipType::rewards_master, VipType::rewards_auto, VipType::rewards_skin01, VipType::rewards_skin02,
	         VipType::rewards_wing01, VipType::rewards_wing02, VipType::rewards_wing03, VipType::rewards_vipToken}) {
		const std::string& name = ToText(package);
		if (!iap.IsUnlockVip(package) || GamePlayerPrefs::GetInt(name, 0) != 0) continue;
		AddResByIapRewards(name);
		GamePlayerPrefs::SetInt(name, 1, true); // only what was granted counts as granted
	}
}

void GameManager::AddResByIapRewards(const std::string& packageKey) {
	auto row = packageKey.empty() ? nullptr : IapTemplate::Tem(packageKey);
	if (!row) return;
	for (std::string_view piece : TableField::Cut(row->resInfo, ",")) {
		std::string part(piece);
		size_t colon = part.find(':');
		auto type = FromText<ResType>(part.substr(0, colon));
		int count = colon == part.npos ? 0 : std::atoi(part.c_str() + colon + 1);
		if (!type || count <= 0) {
			LogError("IapTemplate " + packageKey + ": '" + part + "' is no reward");
			continue;
		}
		GameData::Instance()->AddResourceByType(*type, count);
		ResFlyTipBig::AddResTip(*type, count);
	}
}
