/*
 * Works out which login card is due and what a week's cards hold. Today loads the record and lets
 * Init derive day, week and dayInWeek; GotTodayBonus stores the claim, and Init on a later date
 * moves on by one day. Dates are compared as text, which follows time because the year comes
 * first.
 */
#include "game/missions/rules/DailyBonusData.h"

#include "game/core/util/DateUtils.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameConfig.h"

DailyBonusData DailyBonusData::Today() {
	DailyBonusData record = LoadData(Key);
	// Left ahead of today, the date would block the bonus until it came.
	if (std::string today = DateUtils::GetDateToday(); record.LastGetDate > today) { // claimed while the clock was wrong
		record.LastGetDate = today;
		record.SaveData();
	}
	record.Init();
	return record;
}

void DailyBonusData::Init() {
	day = std::max(day, 1);
	// Day 7 claimed gives 8 on a later date; lastGetDay is still 7, so calling again adds nothing.
	if (!IsGetDailyBonus() && lastGetDay == day) day = SaturatedSum(day, 1);
	// Day 8 is week 2, dayInWeek 1.
	week = (day - 1) / DaysInWeek + 1;
	dayInWeek = (day - 1) % DaysInWeek + 1;
}

bool DailyBonusData::IsGetDailyBonus() const { return LastGetDate >= DateUtils::GetDateToday(); }
void DailyBonusData::GotTodayBonus() {
	LastGetDate = DateUtils::GetDateToday();
	lastGetDay = day;
	SaveData();
}

std::vector<DailyBonusData::DayBonusData> DailyBonusData::GetWeekDailyBonus() const {
	static constexpr float LargestBonus = 1e9f; // can still be doubled
	const GameConfig& config = *GameConfig::Instance();
	auto grown = [factor = config.weeklyBonus * float(week - 1) + 1](int count) {
		return int(std::nearbyint(std::min(factor * float(count), LargestBonus))); // a half goes to the even neighbour
	};
	std::vector<DayBonusData> cards;
	for (const GameConfig::DailyRewardConfig& row : config.DailyRewardConfigs) {
		if (cards.size() == DaysInWeek) break;
		if (!row.IsSkin())
			cards.push_back({row.rewardItem, grown(row.count), row.resIcon.Path(), ""});
		else if (week <= int(row.itemKeyList.size()))
			cards.push_back({row.rewardItem, grown(row.replaceCount), "", row.itemKeyList[size_t(week - 1)], row.replaceItem});
		else
			cards.push_back({row.replaceItem, grown(row.replaceCount), row.replaceResIcon.Path(), ""});
	}
	return cards;
}
