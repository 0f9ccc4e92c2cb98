// The city that the crazy stage defends, and the day's windows in which it is attacked.
#include <algorithm>

#include "game/core/EventManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/CityRecord.h"
#include "game/data/GameConfig.h"
#include "game/data/GameData.h"

// ---- The city

int GameData::GetCityHp() const { return std::clamp(GamePlayerPrefs::GetInt("CITY_HP_KEY", WholeCity), 0, WholeCity); }
void GameData::SetCityHp(int hp) { GamePlayerPrefs::SetInt("CITY_HP_KEY", std::clamp(hp, 0, WholeCity)); }
// One point a call. A city at 0 or marked broken gets nothing this way, and passing true keeps
// this check from repairing it. At full health the clamp in SetCityHp swallows the point.
void GameData::CheckRestoreCityHp() {
	if (GetCityHp() > 0 && !CheckCityBroken(true)) SetCityHp(GetCityHp() + 1);
}

// With checkOnly this just reads the mark. Without it, the call itself repairs a city whose time
// is up, so health may change and the event may fire before false is returned. After exactly
// buildRepairTime seconds the city still counts as broken.
bool GameData::CheckCityBroken(bool checkOnly) {
	bool broken = GamePlayerPrefs::GetInt("CITY_BROKEN_STATUS") == 1;
	if (!broken || checkOnly) return broken;
	double seconds = DateUtils::GetDateTimeNowCheckCheat() - DateUtils::GetTimeByKey("CITY_BROKEN_TIME");
	if (seconds <= GameConfig::Instance()->buildRepairTime) return true;
	CityFix();
	return false;
}
void GameData::CityBroken() {
	GamePlayerPrefs::SetInt("CITY_BROKEN_STATUS", 1);
	// Saved before the event: a listener that calls CheckCityBroken(false) would otherwise measure
	// from the previous break and could repair the city at once.
	DateUtils::SaveTimeNow("CITY_BROKEN_TIME");
	EventManager::TriggerEvent(GameConstant::EVENT_CITYSTATUS_CHANGE);
}
void GameData::CityFix() {
	GamePlayerPrefs::SetInt("CITY_BROKEN_STATUS", 0);
	SetCityHp(WholeCity);
	EventManager::TriggerEvent(GameConstant::EVENT_CITYSTATUS_CHANGE);
}

DateTime GameData::GetLastOutsideDefenseTime() const { return DateUtils::GetTimeByKey("LAST_OUTSIDE_DEFENSE_TIME"); }
void GameData::SetLastOutsideDefenseTime() { DateUtils::SaveTimeNow("LAST_OUTSIDE_DEFENSE_TIME"); }
void GameData::RefreshCrazyModeState() {
	// Writes the clamped reading back, so an entry out of range, or none at all, becomes a stored
	// number from 0 to WholeCity.
	SetCityHp(GetCityHp());
	DateUtils::SaveTimeNow("LAST_REFRESH_CITY_DEFENSE_TIME");
}

// ---- The day's windows

/// What belongs to one window of today.
static std::string WindowKey(int timeRangeNo, const char* what = "") {
	// The date is part of the key, so each day starts with fresh entries and nothing has to be
	// reset. Window 2 with "_SIM_" gives today's date followed by "_SIM_2".
	return DateUtils::GetDateToday() + what + std::to_string(timeRangeNo);
}

void GameData::FinishCurrentTimeRange(int timeRangeNo, bool isSuccess) {
	GamePlayerPrefs::SetInt(WindowKey(timeRangeNo), isSuccess ? 1 : -1);
}
int GameData::GetFinishTimeRangeState(int timeRangeNo) const { return GamePlayerPrefs::GetInt(WindowKey(timeRangeNo)); }
bool GameData::CheckShowOutsidePanel(int timeRangeNo) const {
	return GamePlayerPrefs::GetInt(WindowKey(timeRangeNo, "needShow"), 1) == 1;
}
void GameData::HideOutsidePanel(int timeRangeNo) { GamePlayerPrefs::SetInt(WindowKey(timeRangeNo, "needShow"), 0); }

/// The key under which the free battle of the current window is spent; empty outside of all windows.
static std::string FreeSimulateKey() {
	auto& windows = GameConfig::Instance()->timeRangeList;
	// Where windows overlap, the first in the list counts; its index is the number in the key.
	auto current = std::find_if(windows.begin(), windows.end(), [](auto& window) { return window.IsCurrentTimeInRange(); });
	return current == windows.end() ? "" : WindowKey(int(current - windows.begin()), "_SIM_");
}
bool GameData::CheckFreeSimulate() const {
	std::string key = FreeSimulateKey();
	return !key.empty() && GamePlayerPrefs::GetInt(key) == 0;
}
void GameData::SetNoFreeSimulate() {
	if (std::string key = FreeSimulateKey(); !key.empty()) GamePlayerPrefs::SetInt(key, 1);
}

std::function<void()> RememberCity() {
	std::vector<std::pair<std::string, int>> numbers{{"CITY_HP_KEY", GameData::Instance()->GetCityHp()},
	    {"CITY_BROKEN_STATUS", GamePlayerPrefs::GetInt("CITY_BROKEN_STATUS")}};
	// The keys are built here with today's date, so a restore after midnight still writes to the
	// day that was read.
	for (int no = 0; no < int(GameConfig::Instance()->timeRangeList.size()); no++)
		numbers.emplace_back(WindowKey(no), GamePlayerPrefs::GetInt(WindowKey(no)));
	std::vector<std::pair<std::string, std::string>> times;
	for (const char* key : {"CITY_BROKEN_TIME", "LAST_OUTSIDE_DEFENSE_TIME"})
		times.emplace_back(key, GamePlayerPrefs::GetString(key));
	return [numbers, times] {
		for (auto& [key, number] : numbers) GamePlayerPrefs::SetInt(key, number);
		for (auto& [key, time] : times) GamePlayerPrefs::SetString(key, time);
		EventManager::TriggerEvent(GameConstant::EVENT_CITYSTATUS_CHANGE);
	};
}

TimeRange GameData::GetCurrentTimeRange() const {
	for (auto& window : GameConfig::Instance()->timeRangeList)
		if (window.IsTimeInRange(DateUtils::GetDateTimeNowCheckCheat())) return window;
	return {};
}

int GameData::CountPassedTimeRanges(DateTime start, DateTime end) const {
	constexpr double Day = 24 * 3600;
	int count = 0;
	// Goes by calendar days from the midnight before start, and counts each window that touches
	// the span, ends included. From 10:00 to 10:00 on the next day, a window from 12:00 to 13:00
	// counts once: on the second day it begins after end.
	for (DateTime day = start + -start.TimeOfDay(); day <= end; day = day + Day)
		for (auto& window : GameConfig::Instance()->timeRangeList) {
			auto [from, to] = window.OnDayOf(day);
			count += from <= end && to >= start;
		}
	return count;
}
