#pragma once
#include <map>

#include "game/core/Singleton.h"
#include "game/core/save/GameDataBase.h"
#include "game/data/tables/TalentType.h"

/// The talent levels that the player bought, by member name.
struct TalentData : GameDataBase<TalentData> {
	static constexpr const char* Key = "TalentData";

	std::map<std::string, int> talentDict;
	int talentCount = 0; // purchases ever
	FIELDS(talentDict, talentCount)
};

/// Lasting random upgrades: the player pays, chance chooses the talent.
class TalentManager : public Singleton<TalentManager> {
	COMPONENT(TalentManager, Singleton<TalentManager>)

public:
	static constexpr int MaxLevel = 10; // of each talent

	/// What a talent gives now; 0 when it was never learned.
	static float GetValue(TalentType type);
	/// 0 to 10.
	static int GetLevel(TalentType type);
	/// As many as were bought: old saves may hold more than 10.
	static int GetTalentLevel(TalentType type);
	/// A roll against a value in percent. Even an unlearned talent succeeds once in a hundred times.
	static bool CompareProbability(TalentType type);

	/// All levels together; it sets the next price.
	int GetTalentCount() const { return talentCount_; }
	int GetMaxTalentCount() const { return maxCount_; }
	/// Cards for the level that follows `count` others.
	static int GetPrice(int count);
	/// Which talent gets the next level.
	TalentType GetTalentLevelAdd() const;
	void AddTalentLevel(TalentType type);
	/// Reads the levels anew.
	void RefreshTalentData();

private:
	void OnCreate() override;
	void RefundLevelsAboveMax(int excess) const;

	struct Learned {
		int level = 0;
		float value = 0;
	};
	static Learned Get(TalentType type);
	PerMember<TalentType, Learned> learned_;
	int talentCount_ = 0, maxCount_ = 0;
};
