/*
 * Answers questions about the shared tuning data: draws by weight, looks up chests and unlock
 * levels, works out combo scores and pay by time, and compares moments with windows of the day.
 * Times of day are checked once on loading, because the parser used afterwards takes any text
 * without complaint. The window tests turn the texts into seconds on each call, either within a
 * day or added to the midnight of a particular day.
 */
#include "game/data/GameConfig.h"

#include "engine/render/Texture.h"
#include "game/homebase/rules/GradesType.h"

REGISTER_DATA_ASSET(GameConfig)

void GameConfig::OnLoad() {
	for (const TimeRange& window : timeRangeList)
		for (const std::string& time : {window.startTime, window.endTime})
			if (!TimeRange::IsValidTimeFormat(time)) Fault("timeRangeList: '" + time + "' is no time of day");
}

// Returns a copy. With nothing to draw it is a default row, whose loot is None and whose weight is
// 0.
template <class Row>
static Row PickRow(const std::vector<Row>& rows) {
	auto row = World::Current()->random.PickByWeight(rows, [](const Row& r) { return r.weight; });
	return row == rows.end() ? Row() : *row;
}
GameConfig::ResDropWeight GameConfig::GetDropRes() const { return PickRow(resDropWeight); }
GameConfig::ItemDropWeight GameConfig::GetDropItem() const { return PickRow(itemDropWeight); }

// The pointer leads into rewardDrop and holds only while that list is unchanged. Of two chests
// with one name the first is found.
const GameConfig::RewardDropBase* GameConfig::FindRewardDrop(std::string_view chestName) const {
	for (const RewardDropBase& drop : rewardDrop)
		if (drop.chestName == chestName) return &drop;
	return nullptr;
}

int GameConfig::GetTowerUnlockLevel(GradesType grade) const {
	switch (grade) {
		case GradesType::Bullet: return i_TowerUnlockLevelBullet;
		case GradesType::TowerA: return i_TowerUnlockLevelA;
		case GradesType::TowerB: return i_TowerUnlockLevelB;
		case GradesType::TowerC: return i_TowerUnlockLevelC;
		case GradesType::TowerD: return i_TowerUnlockLevelD;
	}
	return 0;
}

float GameConfig::GetComboScoreRatio(int comboCount) const {
	// Whole steps only: with 5 kills to a step, 12 kills make 2 steps and a ratio of 1.2, so 12
	// points at 10 a kill. A step size of 0 would divide by zero and therefore counts as no step.
	return 1 + 0.1f * float(surviveMinComboCount ? comboCount / surviveMinComboCount : 0);
}
int GameConfig::GetComboScore(int comboCount) const { return int(GetComboScoreRatio(comboCount) * float(surviveKillScore)); }

GameConfig::CrazySimulateTimeReward GameConfig::GetRewardDataByTime(int seconds) const {
	CrazySimulateTimeReward reached;
	// There is no early exit, so the last step that fits wins; this relies on the ascending order
	// of the list.
	for (const CrazySimulateTimeReward& step : CrazySimulateTimeRewards)
		if (step.endTime <= seconds) reached = step;
	return reached;
}

// ---- Windows of the day

bool TimeRange::IsValidTimeFormat(const std::string& text) {
	int hours = 0, minutes = 0, length = 0;
	// sscanf alone would let signs and spaces through.
	if (text.find_first_not_of("0123456789:") != text.npos) return false;
	// The length read must be the whole text, and two digits must follow the colon: "8:05" passes,
	// "08:5" and "24:00" don't.
	return std::sscanf(text.c_str(), "%2d:%2d%n", &hours, &minutes, &length) == 2 && length == int(text.size()) &&
	    text.find(':') + 3 == text.size() && hours < 24 && minutes < 60;
}
int TimeRange::ParseTimeString(const std::string& text) {
	// atoi stops at the colon, so "08:30" gives 8 × 3600 + 30 × 60 = 30600. Without a colon the
	// number counts as hours.
	size_t colon = text.find(':');
	int minutes = colon == text.npos ? 0 : std::atoi(text.c_str() + colon + 1);
	return std::atoi(text.c_str()) * 3600 + minutes * 60;
}
int TimeRange::IsTimeInRange(double timeOfDay) const {
	int start = ParseTimeString(startTime), end = ParseTimeString(endTime);
	if (start > end) {
		LogError("时间区间配置错误start大于end");
		return 0;
	}
	return timeOfDay > end ? -1 : timeOfDay < start ? 1 : 0;
}

std::pair<DateTime, DateTime> TimeRange::OnDayOf(DateTime moment) const {
	// Taking the time of day off the moment leaves the midnight at which its day began.
	DateTime midnight = moment + -moment.TimeOfDay();
	return {midnight + ParseTimeString(startTime), midnight + ParseTimeString(endTime)};
}
bool TimeRange::IsTimeInRange(DateTime moment) const {
	auto [start, end] = OnDayOf(moment);
	return start <= moment && moment <= end;
}
int TimeRange::IsDateTimeInRange(DateTime moment) const {
	// The window is laid on the device's today, not on the moment's own day: any moment of
	// yesterday gives 1, any of tomorrow -1.
	auto [start, end] = OnDayOf(DateUtils::GetDeviceNow());
	return moment > std::max(start, end) ? -1 : moment < std::min(start, end) ? 1 : 0;
}
bool TimeRange::IsCurrentTimeInRange() const { return IsTimeInRange(DateUtils::GetDeviceNow().TimeOfDay()) == 0; }
