/*
 * Answers questions about prices, strength and rewards from the upgrade table, the configuration,
 * the save and a few formulas. Nothing is kept between calls, so a level that was just bought
 * counts at the next call. Columns are picked by grade through member pointers, so that one
 * function serves the ammunition and the towers alike.
 */
#include "game/homebase/defence/DefenceRules.h"

#include <climits>

#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/save/SavedCount.h"
#include "game/core/util/Bonus.h"
#include "game/data/CanPay.h"
#include "game/data/GameConfig.h"
#include "game/data/tables/StageTables.h"
#include "game/skills/rules/TalentManager.h"

namespace Defence {
namespace {
using Levels = MainEnemyUpgradeTemplate;
constexpr int TopRank = 8;

struct Columns {
	int Levels::* price;
	GameConstant::ResType Levels::* type;
	int Levels::* capacity;
};
// The rows have to follow the order of GradesType, since a grade picks its row.
constexpr PerMember<GradesType, Columns> ColumnsByGrade({{&Levels::Bullet, &Levels::BulletResType, &Levels::BulletMax},
    {&Levels::TowerA, &Levels::TowerAResType, &Levels::TowerAMax}, {&Levels::TowerB, &Levels::TowerBResType, &Levels::TowerBMax},
    {&Levels::TowerC, &Levels::TowerCResType, &Levels::TowerCMax},
    {&Levels::TowerD, &Levels::TowerDResType, &Levels::TowerDMax}});

/// A level beyond the table is as good as its last one.
const Levels& NearestRow(int level) { return *Levels::Tem(std::clamp(level, 1, int(Levels::Dic().size()))); }
int LevelsInRank() { return GameConfig::Instance()->i_TowerUpgradeStar + 1; }
} // namespace

bool IsDone(const std::string& guide) { return GamePlayerPrefs::GetInt(guide) == 1; }
void SetDone(const std::string& guide) {
	if (!IsDone(guide)) GamePlayerPrefs::SetInt(guide, 1);
}

bool Price::CanPay() const { return ::CanPay(type, amount); }

int Level(GradesType grade) { return SavedLevel(LevelKey(grade)); }

bool IsUnlocked(GradesType grade) {
	return grade == GradesType::Bullet || grade == GradesType::TowerB || GamePlayerPrefs::GetInt(UnlockKey(grade)) == 1;
}

std::optional<Price> GetPrice(GradesType grade, int level) {
	const Columns& columns = ColumnsByGrade[grade];
	auto row = Levels::Tem(level);
	// A negative price in the table means that there is no step to buy; 0 is still a price.
	if (!row || (*row).*columns.price < 0) return {};
	return Price{(*row).*columns.price, (*row).*columns.type};
}

// With five stars a rank has six levels: level 6 is rank 0 with five stars lit, level 7 is rank 1
// with none.
int Rank(int level) { return std::min((level - 1) / LevelsInRank(), TopRank); }
int Stars(int level) { return (level - 1) % LevelsInRank(); }

int Capacity(GradesType grade, int level) {
	// The player's load stands in the table as boxes, so 3 boxes of 10 make 30 units; a tower's
	// column is in units already.
	return NearestRow(level).*ColumnsByGrade[grade].capacity * (grade == GradesType::Bullet ? BoxSize(level) : 1);
}
int BoxSize(int bulletLevel) { return NearestRow(bulletLevel).BulletUnload; }

int Damage(GradesType grade, int level) {
	double l = level;
	switch (grade) {
		case GradesType::TowerA: return int(0.25f * float(l - 3) * float(l - 1) + float(2 * l) + 20);
		// The cast drops the fraction: level 1 comes to 21.5 and deals 21.
		case GradesType::TowerB: return int(1.5 * l + double(0.45f * float(l - 3) * float(l - 1)) + 20);
		case GradesType::TowerC: return int(0.3 * (l - 4) * (l - 2) + 5 * l + 20);
		case GradesType::TowerD: return int(0.35 * (l - 1) * (l - 1) + 3 * l + 20);
		case GradesType::Bullet: break;
	}
	return 0;
}

int AttackerHp(int batch) {
	// Health stops growing at batch 99: batch 0 gives 7, batch 99 and later ones 20500.
	int d = std::min(batch, 99) + 1;
	return 2 * (d + 2) * d + d;
}

int BossHp(int batch) {
	double d = batch + 1.0;
	// Capped while still a double, because a high batch would not fit an int; batch 1 gives 200.
	return int(std::min(((d + 2) * d * 3.5 + d - 20) * 20, double(INT_MAX)));
}

float DiamondsPerKill(int batch) { return (float(batch) * 0.05f + 1) * 0.7f + 2; }
int ChestSugar(int batch) {
	int possible = std::clamp(batch, 1, 9999); // whatever a save says
	return WithBonus(possible + 5, TalentManager::GetValue(TalentType::OutsideRewardUp) / 100);
}

} // namespace Defence
