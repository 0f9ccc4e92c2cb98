#pragma once
#include "game/core/GameConstant.h"
#include "game/core/save/GameDataBase.h"

/// The login bonus: a card for each date on which the player comes. Days count claims, so a missed date loses nothing.
struct DailyBonusData : GameDataBase<DailyBonusData> {
	static constexpr const char* Key = "DailyBonusData";
	static constexpr int DaysInWeek = 7;

	/// One card of the week.
	struct DayBonusData {
		GameConstant::ResType lootItem = GameConstant::ResType::Coin;
		int count = 0; // on a skin's card: of `replaceItem`
		std::string resIcon; // empty: the resource's own
		std::string itemKey; // the skin's number
		GameConstant::ResType replaceItem = GameConstant::ResType::Coin; // comes with the skin for owners of the master package
	};

	std::string LastGetDate; // "2024-03-07"
	int lastGetDay = 0;
	int day = 0; // from 1, over all weeks
	int week = 0, dayInWeek = 0; // from 1
	std::string LastRefreshDate;
	FIELDS(LastGetDate, lastGetDay, day, week, dayInWeek, LastRefreshDate)

	/// The saved record, brought up to today.
	static DailyBonusData Today();
	/// Moves on to the next day once the last claim lies on an earlier date; only a claim saves that.
	void Init();
	/// Also on a date before the last claim: without a network, a start takes its date from a clock that can be set back.
	bool IsGetDailyBonus() const;
	void GotTodayBonus();
	/// The same seven each week, with larger amounts and the next skin.
	std::vector<DayBonusData> GetWeekDailyBonus() const;
};
