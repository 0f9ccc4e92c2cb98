/*
 * Keeps the player's talents, chooses which one grows next and answers what each is worth.
 * TalentData saves the levels by name; RefreshTalentData turns them into capped levels, values and
 * totals, from which the getters read. A purchase asks GetTalentLevelAdd for a talent and hands it
 * to AddTalentLevel, which saves and refreshes. Any other change to talentDict needs a refresh
 * too, or values and prices stay behind.
 */
#include "game/skills/rules/TalentManager.h"

#include <algorithm>

#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/data/tables/EconomyTables.h"

REGISTER_COMPONENT(TalentManager)

constexpr int MostLevelsAboveMax = 100; // of one talent; no save has earned more

static bool IsTalent(TalentType type) { return type >= TalentType::AttackSpeed && type < TalentType::Quantity; }

void TalentManager::OnCreate() { RefreshTalentData(); }

TalentManager::Learned TalentManager::Get(TalentType type) {
	TalentManager* talents = Instance(); // null as the program ends
	return talents && IsTalent(type) ? talents->learned_[type] : Learned{};
}
float TalentManager::GetValue(TalentType type) { return Get(type).value; }
int TalentManager::GetLevel(TalentType type) { return Get(type).level; }
int TalentManager::GetTalentLevel(TalentType type) {
	auto& bought = TalentData::Instance().talentDict;
	auto entry = bought.find(ToText(type));
	return entry == bought.end() ? 0 : std::clamp(entry->second, 0, MaxLevel + MostLevelsAboveMax);
}
bool TalentManager::CompareProbability(TalentType type) {
	// The roll is 0 to 99 and a tie wins, so a value of 5 succeeds on six rolls in a hundred, and
	// 99 or more on all.
	return GetValue(type) >= float(World::Current()->random.Inclusive(0, 99));
}

int TalentManager::GetPrice(int count) {
	const GameConfig& config = *GameConfig::Instance();
	return int(config.TalentBasisExpend + config.TalentBasisCoefficient * float(count));
}

static float ValueAt(TalentType type, int level) {
	auto row = TalentTemplate::Tem(level);
	if (row) return row->ValueOf(type);
	LogError("GetTalentValue Error" + ToText(type));
	return 0;
}

// Effects come from the save, but totals come from the unlock table, so a saved name that the
// table lacks adds nothing to the price.
void TalentManager::RefreshTalentData() {
	learned_ = {};
	for (auto& [name, bought] : TalentData::Instance().talentDict) {
		auto type = FromText<TalentType>(name);
		// Names that are no longer a talent are passed over, not deleted.
		if (!type || !IsTalent(*type) || bought < 1) continue;
		int level = std::min(bought, MaxLevel);
		learned_[*type] = {level, ValueAt(*type, level)};
	}
	talentCount_ = maxCount_ = 0;
	int excess = 0;
	for (auto& row : TalentUnlockTemplate::Dic()) {
		int level = GetTalentLevel(row->en_TalentType);
		// A saved level of 13 counts as 10 here and leaves 3 to pay back.
		talentCount_ += std::min(level, MaxLevel);
		excess += std::max(level - MaxLevel, 0);
		maxCount_ += MaxLevel;
	}
	// Must follow the loop, as the refund is priced from the finished talentCount_.
	RefundLevelsAboveMax(excess);
}

/// Old saves hold levels from before there was a highest one. They are paid back once.
void TalentManager::RefundLevelsAboveMax(int excess) const {
	constexpr const char* refunded = "TalentManager_Refund_Add";
	// The saved levels aren't cut down, so each refresh finds the same excess again; this flag
	// alone keeps it from being paid twice. It is set even when there was nothing to refund.
	if (GamePlayerPrefs::GetInt(refunded)) return;
	int cards = 0;
	// Priced as if bought on top of the counted levels: with 40 counted and 3 in excess, the
	// prices for 41, 42 and 43.
	for (int i = 1; i <= excess; i++) cards += GetPrice(talentCount_ + i);
	GameData::Instance()->AddResourceByType(GameConstant::ResType::Card, cards);
	GamePlayerPrefs::SetInt(refunded, 1);
}

TalentType TalentManager::GetTalentLevelAdd() const {
	std::vector<TalentUnlockTemplate::Row> favoured, open, all;
	for (auto& row : TalentUnlockTemplate::Dic()) {
		all.push_back(row);
		if (!IsTalent(row->en_TalentType) || GetLevel(row->en_TalentType) >= MaxLevel) continue;
		open.push_back(row);
		auto& times = row->UnlockTime;
		// A talent is favoured when the coming purchase, by its running number, is in its
		// UnlockTime. Favoured talents then shut out the others.
		if (std::find(times.begin(), times.end(), talentCount_ + 1) != times.end()) favoured.push_back(row);
	}
	if (all.empty()) return TalentType::None;
	Random& random = world->random;
	if (open.empty()) return random.Pick(all)->en_TalentType;
	auto& candidates = favoured.empty() ? open : favoured;
	int total = 0;
	for (auto& row : candidates) total += row->Probability;
	// Weighted draw: each row takes its share off until one covers the rest. With weights 10, 30
	// and 60, a draw of 35 leaves 25 after the first row, and the second covers it.
	int draw = random.Int(0, total);
	for (auto& row : candidates) {
		if (row->Probability >= draw) return row->en_TalentType;
		draw -= row->Probability;
	}
	return candidates.back()->en_TalentType;
}

void TalentManager::AddTalentLevel(TalentType type) {
	TalentData& data = TalentData::Instance();
	data.talentDict[ToText(type)] = GetTalentLevel(type) + 1;
	data.talentCount = SaturatedSum(data.talentCount, 1);
	data.SaveData();
	// Must come before the report below, which sends the refreshed total.
	RefreshTalentData();
	GameData::EngineAnalyticsCustom("talent", {{"count", std::to_string(talentCount_)}});
}
