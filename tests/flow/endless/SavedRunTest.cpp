/*
 * Checks that a run survives a save and a restart in the scenes of ModesThatSave. FillRun gives
 * the run's state unusual values and DescribeRun turns that state into text, so one string
 * comparison covers it. A restart destroys the Started object and builds another on the same
 * TempFolder, which therefore has to outlive both. The second test rewrites a fresh record into
 * its older form, with a tenth of the health, and expects loading to correct it once.
 */
#include <bit>
#include <cstring>
#include <numeric>
#include <sstream>

#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/flow/endless/EndlessProgressData.h"
#include "game/flow/stage/MainStageData.h"
#include "game/modes/waves/PotatoProgressData.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/SideCatalogues.h"
#include "tests/Started.h"

using namespace GameConstant;

namespace {
/// All of them, also those that will be added.
using Counters = std::array<int, sizeof(RunCounters) / sizeof(int)>;

/// Leaves nothing of the run as a new one has it.
void FillRun() {
	PlayerGameState& run = TheRun();
	PlayerContainer& party = *PlayerContainer::Instance();
	Counters counters;
	std::iota(counters.begin(), counters.end(), 101);
	// Consecutive numbers from 101 make a lost counter or two swapped ones visible. The cast
	// compiles only while RunCounters is trivially copyable and as large as the array.
	static_cast<RunCounters&>(run) = std::bit_cast<RunCounters>(counters);
	run.itemShopData.shopOpenCount = 3;
	run.itemShopData.effectCardChance = 1.5f;

	// The loop's bound is read again after each copy: at 0 copies it is 1, the first copy raises
	// it to 2, and a second follows. So an item is added twice, and the limit of 12 is reached
	// after six items.
	size_t copies = 0;
	for (const ItemDataSO* item : run.itemShopData.Catalogue().itemDataList)
		if (item->conditions.empty() &&
		    std::ranges::all_of(item->effects, [](auto& e) { return e.effectType < ItemEffectType::EffectAddHpByRatio; }))
			for (size_t i = 0; i < 1 + copies % 2 && copies < 12; i++, copies++) run.AddItem(item);
	for (auto* card : run.GetConsumeItemList()) run.AddConsumeItem(card);
	// The amounts 4 and 2 stay below the caps of 9 and 5.
	run.TriggerEffect({.effectType = ItemEffectType::StatDodge, .effectValue = 0.01f, .haveMaxStack = true, .maxStack = 9}, 4);
	run.TriggerEffect({.effectType = ItemEffectType::Gush, .effectValue = 1, .IsConsume = true, .consumeMaxStack = 5}, 2);
	run.OnLoadPartner(2, &WeaponDataControl::Instance()->weaponDataList[0], 3);
	party.AddSavedHostageSlime(4); // sent ahead
	GameData::Instance()->AddTempRes(ResType::Gold, 777);
	GameData::Instance()->AddTempRes(ResType::Hammer, 5);
}

std::string DescribeRun() {
	PlayerGameState& run = TheRun();
	PlayerContainer& party = *PlayerContainer::Instance();
	std::ostringstream text;
	text << "counters";
	for (int counter : std::bit_cast<Counters>(static_cast<RunCounters&>(run))) text << " " << counter;
	text << "\nshop " << run.itemShopData.shopOpenCount << " " << run.itemShopData.effectCardChance;
	// Effects go by the order of the enum, but the lists below are printed as they stand, so a
	// restored run must keep their order too.
	for (auto type : AllOf<ItemEffectType>())
		if (run.HaveEffect(type) || run.HaveConsumeEffect(type))
			text << "\n"
			     << ToText(type) << " " << run.GetEffectValue(type) << " x" << run.GetEffectCount(type) << " "
			     << run.GetConsumeEffectValue(type);
	for (auto& fired : run.GetTriggeredEffects()) text << "\nfired " << ToText(fired.entry.effectType) << " x" << fired.count;
	for (auto& held : run.ItemDicts) text << "\n" << held.item->key() << " x" << held.count;
	for (auto* card : run.ConsumeItemList) text << "\n" << card->key;
	for (auto& partner : run.SlimeWeaponDataList)
		text << "\npartner " << partner.slimeLevel << " " << ToText(partner.weapon->weaponType) << " " << partner.weaponLevel;
	text << "\ngoing home";
	for (int level : party.m_savedHostageSlime) text << " " << level;
	for (auto type : AllOf<ResType>())
		if (int amount = GameData::Instance()->GetTempResByType(type)) text << "\n" << ToText(type) << " " << amount;
	text << "\nhealth " << party.MasterPlayer->CurrentHp << " of " << party.MasterPlayer->MaxHp;
	return text.str();
}

struct ModeThatSaves {
	const char *scene, *key;
	void (*save)();
};
const ModeThatSaves ModesThatSave[] = {{SCENE_ENDLESS, "EndlessProgressData", &EndlessProgressData::SaveDatas},
    {SCENE_POTATO, PotatoProgressData::POTATO_PROGRESS_DATA_KEY, &PotatoProgressData::SaveDatas},
    {SCENE_MAINSTAGE_NEWSCENE, MainStageProgressDataKey, [] { MainStageProgressData::LoadData().SaveProgressData(); }}};

/// Writes it as the game did while a new slime had 100 hit points.
void SaveWithATenthOfTheHealth(const char* key) {
	std::string record = GamePlayerPrefs::GetString(key);
	// Both texts must match exactly, comma included, so the health has to be 400 when the record
	// is saved.
	for (auto [now, then] : {std::pair{R"("isTenfoldHp":true,)", ""}, {R"("currentHp":400,)", R"("currentHp":40,)"}}) {
		size_t at = record.find(now);
		ASSERT_NE(at, record.npos) << now << " in " << record;
		record.replace(at, std::strlen(now), then);
	}
	GamePlayerPrefs::SetString(key, record);
	GamePlayerPrefs::SaveImmediate();
}
} // namespace

TEST(SavedRun, ComesBackWholeInEachMode) {
	for (auto [scene, key, save] : ModesThatSave) {
		SCOPED_TRACE(scene);
		TempFolder saves;
		std::optional<Started> game(std::in_place, saves, scene);
		game->Play(4);
		FillRun();
		game->Play(0.1f);
		PlayerContainer::Instance()->MasterPlayer->CurrentHp = 40;
		std::string before = DescribeRun();
		// The second round saves a run that was itself loaded, and still compares it with the
		// first description. Something that is doubled or dropped on loading can't hide there.
		for (int start = 0; start < 2; start++) {
			save();
			game.reset();
			game.emplace(saves, scene);
			game->Play(4);
			EXPECT_EQ(DescribeRun(), before);
			EXPECT_EQ(game->world.errors, std::vector<std::string>());
		}
	}
}

TEST(SavedRun, AnOldOneGetsItsTenfoldHealthOnce) {
	for (auto [scene, key, save] : ModesThatSave) {
		SCOPED_TRACE(scene);
		TempFolder saves;
		std::optional<Started> game(std::in_place, saves, scene);
		game->Play(4);
		PlayerContainer::Instance()->MasterPlayer->CurrentHp = 400;
		save();
		SaveWithATenthOfTheHealth(key);
		// The record's 40 becomes 400 at the first start. Multiplying again would give 4000,
		// whether the next start reads what is stored by then or, after the save in the second
		// round, a new record.
		for (const char* when : {"from the old save", "and again", "from the one that it has written since"}) {
			game.reset();
			game.emplace(saves, scene);
			game->Play(4);
			EXPECT_EQ(PlayerContainer::Instance()->MasterPlayer->CurrentHp, 400) << when;
			if (when == std::string("and again")) save();
		}
	}
}
