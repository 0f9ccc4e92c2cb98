#pragma once
#include "game/core/GameConstant.h"
#include "game/core/util/ShowFormat.h"
#include "game/data/tables/SkillType.h"
#include "game/data/tables/StringTemplate.h"
#include "game/data/tables/TalentType.h"
#include "game/data/tables/TaskNames.h"

// Store, growth, missions and sounds. Columns stand in the order of the table's text.

/// The products of the store, by the identifier that the store knows.
struct ShopTemplate : TextTable<ShopTemplate> {
	std::string id; // short name for `connect` lists
	std::string connectKey; // the package that it unlocks
	float price = 0, discountPrice = 0; // the second is what it costs
	int adPrice = 0; // in watched ads, where nothing can be bought; not read, for something always can
	std::string connect; // ids of products that exclude this one, separated by commas
	TABLE(ShopTemplate, id, connectKey, price, discountPrice, adPrice, connect)
};

/// What the packages hold: perks by their name, "rewards_<package>" for what comes with one, "cashpackage..." for
/// bundles of resources.
struct IapTemplate : TextTable<IapTemplate> {
	TextList descList;
	StringTemplate::Row desc;
	std::string iapkey; // the packages that bring it
	std::string resInfo; // "Diamond:100,Card:5"; for a bundle its coins, diamonds, cards and screws
	TABLE(IapTemplate, descList, iapkey, resInfo)
	void OnRead() { desc = FirstOf(descList); }
};

/// The resource offers of the store, by name.
struct IapResTemplate : TextTable<IapResTemplate> {
	std::string buyType; // "iap", "ad" or "exchange"
	std::string buyIapKey; // the product, for "iap"
	int buyNumber = 0; // cards, for "exchange"
	std::string resType; // "card", "diamond", "coin" or "screw"
	int resNumber = 0;
	TABLE(IapResTemplate, buyType, buyIapKey, buyNumber, resType, resNumber)
};

/// The slime's levels, by the level that is reached. After the last row there is no further one.
struct PlayerLevelUpTemplate : TextTable<PlayerLevelUpTemplate> {
	int price = 0; // coins
	bool evolve = false; // an evolution, paid with sugar
	int sugar = 0;
	TABLE(PlayerLevelUpTemplate, price, evolve, sugar)
};

/// The attributes that the player can raise: `Tem(PropType::Hp, 3)`.
struct PlayerPropTemplate : TextTable<PlayerPropTemplate> {
	float value = 0;
	int price = 0; // coins to reach this level
	TABLE(PlayerPropTemplate, value, price)
};

/// The slimes of the farm, by merge level.
struct SlimeLevelTemplate : TextTable<SlimeLevelTemplate> {
	TextList slimeNameList;
	StringTemplate::Row slimeName;
	std::vector<SkillType> skill; // each gains a level when this merge level is reached
	TABLE(SlimeLevelTemplate, slimeNameList, skill)
	void OnRead() { slimeName = FirstOf(slimeNameList); }
};

/// What each talent is worth at a level, "1" to "10".
struct TalentTemplate : TextTable<TalentTemplate> {
	float CritRate = 0, CritDmg = 0, Defense = 0, AttackSpeed = 0, ReloadRobotTime = 0, TwoEggs = 0, HatchTimeReduce = 0,
	      AutoFarmTime = 0, OutsideRewardUp = 0, Lucky = 0, PartnerDmg = 0, Dodge = 0;
	float Possession = 0, Curer = 0, WeaponPower = 0; // not read
	TABLE(TalentTemplate, CritRate, CritDmg, Defense, AttackSpeed, ReloadRobotTime, TwoEggs, HatchTimeReduce, AutoFarmTime,
	    OutsideRewardUp, Possession, Curer, WeaponPower, Lucky, PartnerDmg, Dodge)

	/// The column with the talent's name; 0 when there is none.
	float ValueOf(TalentType talent) const {
		const FieldInfo* column = FindField(FieldsOf<TalentTemplate>(), ToText(talent));
		return column ? *static_cast<const float*>(column->In(this)) : 0;
	}
};

/// The talents that can be learned, in the order in which they are shown.
struct TalentUnlockTemplate : TextTable<TalentUnlockTemplate> {
	TalentType en_TalentType = TalentType::None;
	std::vector<int> UnlockTime; // it is drawn first as the first, fifth... talent
	bool HighGrade = false;
	StringTemplate::Row Name, Tips; // "{0}" in the tip is the value
	int Probability = 0; // weight in the draw
	ShowFormat Unit = ShowFormat::f_percent; // how the value is written
	TABLE(TalentUnlockTemplate, en_TalentType, UnlockTime, HighGrade, Name, Tips, Probability, Unit)
};

/// The achievements, by number.
struct TaskTemplate : TextTable<TaskTemplate> {
	TaskName taskName{};
	int taskNumber = 0; // the count to reach
	std::string ACH_ID; // the platform's name for it
	TABLE(TaskTemplate, taskName, taskNumber, ACH_ID)
};

/// The daily missions, by number.
struct DailyTaskTemplate : TextTable<DailyTaskTemplate> {
	DailyTaskName taskName{};
	int taskNumber = 0;
	TextList descList;
	StringTemplate::Row desc; // "{0}" is the number
	GameConstant::GameType UnlockGameType = GameConstant::GameType::None; // offered once this mode is unlocked
	TABLE(DailyTaskTemplate, taskName, taskNumber, descList, UnlockGameType)
	void OnRead() { desc = FirstOf(descList); }
};

/// Sounds that the game asks for by a key.
struct SoundTemplate : TextTable<SoundTemplate> {
	std::string ClipPath;
	float Delay = 0; // s
	float volume = 1;
	bool IsLoop = false;
	TABLE(SoundTemplate, ClipPath, Delay, volume, IsLoop)
};
