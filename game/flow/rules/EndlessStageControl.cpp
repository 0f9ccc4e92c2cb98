/*
 * Keeps the place of an endless run in its tower and draws the doors that lead on. LoadConfig
 * starts it, CalculatePart counts each room that is entered, and AddZone moves on to the next
 * zone. The door weights come from these counters, from the list of rooms so far and from what the
 * player owns. Rewards grow with the same counters.
 */
#include "game/flow/rules/EndlessStageControl.h"

#include <algorithm>

#include "engine/core/World.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/run/rules/ModeReach.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/SkillControl.h"

REGISTER_DATA_ASSET(EndlessStageControl)

EndlessStageControl* EndlessStageControl::Instance() {
	return &OneAsset<EndlessStageControl>("Config/EndlessStage/EndlessStageControl");
}

void EndlessStageControl::Reset() {
	// Zone 0 means that no room has been entered yet; CalculatePart tells the first room by it.
	CurrentZone = TotalShowPartCount = TotalShowPartCountNoSpecial = TheZoneNormalPartNo = TheZonePartNo = 0;
	chooseLevelPartData.clear();
}
void EndlessStageControl::LoadConfig(int stage) {
	Reset();
	CurrentStageNo = stage;
	CurrentStageConfig = GetStageConfigByStageNo(stage);
}
const EndlessStageConfig* EndlessStageControl::GetStageConfigByStageNo(int towerNo) const {
	return CurrentAssets().Load<EndlessStageConfig>("Config/EndlessStage/EndlessStage" + std::to_string(towerNo));
}

void EndlessStageControl::CalculatePart(EndlessPartType partType) {
	// The first room is normal room 1 of zone 1, whatever type is passed.
	if (!CurrentZone) {
		CurrentZone = TotalShowPartCount = TotalShowPartCountNoSpecial = TheZoneNormalPartNo = TheZonePartNo = 1;
		return;
	}
	TotalShowPartCount++;
	TheZonePartNo++;
	// Special rooms use up no normal number. After a normal room, an elite and another normal
	// room, the total is 3 and the normal count 2, so no numbered template is skipped.
	if (IsSpecialPart(partType)) return;
	TotalShowPartCountNoSpecial++;
	TheZoneNormalPartNo++;
}
void EndlessStageControl::AddZone() {
	CurrentZone++;
	// Back to 0 and not 1, because the next CalculatePart counts the new zone's first room. The
	// totals of the run go on.
	TheZoneNormalPartNo = TheZonePartNo = 0;
}
std::string EndlessStageControl::GetPartLevelPrefabPath(EndlessPartType partType) const {
	if (!CurrentStageConfig) return {};
	// Asks for the room to come, so it has to be called before CalculatePart counts that room.
	// Before the first one the zone is still 0 and is taken as 1.
	int zone = std::max(1, CurrentZone);
	return IsSpecialPart(partType) ? CurrentStageConfig->GetSpecialLevelPartPath(zone, partType)
	                               : CurrentStageConfig->GetNormalLevelPartPath(zone, TheZoneNormalPartNo + 1);
}

EndlessPartType EndlessStageControl::GetCurrentPartType() const {
	return chooseLevelPartData.empty() ? EndlessPartType::Empty : chooseLevelPartData.back().currentPartType;
}
void EndlessStageControl::FinishCurrentLevelPart() {
	if (!chooseLevelPartData.empty()) chooseLevelPartData.back().isFinish = true;
}
bool EndlessStageControl::IsCurrentLevelPartFinish() const {
	return !chooseLevelPartData.empty() && chooseLevelPartData.back().isFinish;
}
bool EndlessStageControl::IsZoneWon() const { // between two zones the last room is still that of the zone before
	// The zone is compared because AddZone raises CurrentZone while the beaten boss's room is
	// still the last in the list.
	return IsCurrentLevelPartFinish() && GetCurrentPartType() == EndlessPartType::Boss &&
	    chooseLevelPartData.back().zone == CurrentZone;
}
int EndlessStageControl::GetGoldByPartNo() const {
	// Both additions start with the second: room 6 in zone 2 gives BaseGold + 5 * PartGoldAdd +
	// ZoneGoldAdd.
	return BaseGold + PartGoldAdd * (TotalShowPartCount - 1) + ZoneGoldAdd * (CurrentZone - 1);
}

std::pair<GameConstant::ResType, int> EndlessStageControl::CalculateRes(EndlessPartType partType) const {
	using GameConstant::ResType;
	// Apart from these two, a room finds its resource by having the same name in both enums, so
	// renaming one of them breaks the link.
	auto type = partType == EndlessPartType::GoldPig ? ResType::Gold
	    : partType == EndlessPartType::Boss          ? ResType::Card
	                                                 : FromText<ResType>(ToText(partType));
	assert(type && "only resource rooms and bosses have a reward");
	auto row = std::ranges::find(ResConfigs, *type, &ResConfig::resType);
	// A resource without a row is paid with the default values of ResConfig.
	ResConfig config = row == ResConfigs.end() ? ResConfig() : *row;
	bool isRun = GameData::CurrentGameType() == GameConstant::GameType::EndlessStage; // else there is neither zone nor difficulty
	return {*type,
	    RewardInZone(isRun ? CurrentZone : 1, config.baseValue, config.addValue, isRun ? DifficultDataControl::CalResAdd() : 0)};
}

// ---- Doors

static bool IsResourceRoom(EndlessPartType type) { return type >= EndlessPartType::Diamond && type <= EndlessPartType::Key; }
static bool HasScrewRooms() { return BuilderDataControl::IsUnlock(BuilderItemType::BuildingCrazyStage); }

float EndlessStageControl::GetPartTypeRatio(EndlessPartType type, float health) const {
	// The result is a weight for the draw and can fall below 0 or exceed 1. A type without a rule
	// gets 0 and can come up only through the fallback in GetRandomType.
	auto rule = std::ranges::find(partTypeConditions, type, &EndlessPartTypeCondition::endlessPartType);
	if (rule == partTypeConditions.end()) return 0;
	// 0 stands for "not yet", so the minimum distances also hold from the start of the run. Later
	// rooms overwrite earlier ones, which leaves the latest.
	int shownIn = 0, chosenIn = 0, inZone = 0, lastInZone = 0;
	for (const LevelPartData& room : chooseLevelPartData) {
		if (std::ranges::count(room.showDoorType, type)) shownIn = room.totalPartNo;
		if (room.currentPartType != type) continue;
		chosenIn = room.totalPartNo;
		if (room.zone == CurrentZone) inZone++, lastInZone = room.zonePartNo;
	}
	int sinceChosen = TotalShowPartCount - chosenIn;
	// With minChoosePart 4, a type chosen in room 3 is possible again from room 7 on.
	if (TotalShowPartCount - shownIn < rule->minShowPart || sinceChosen < rule->minChoosePart) return 0;
	auto surplus = [&](GameConstant::ResType res) {
		// How far the player is above the condition, as a share of it: 150 gold at a condition of
		// 100 gives 0.5, 80 gold gives -0.2.
		return float(GameData::Instance()->GetTempResByType(res) - rule->condition) / float(rule->condition);
	};
	using enum EndlessPartType;
	switch (type) {
		case ItemShop: {
			float weight = rule->rate * surplus(GameConstant::ResType::Gold);
			auto relics = std::ranges::find(partTypeConditions, RelicShop, &EndlessPartTypeCondition::endlessPartType);
			bool isFree = TheRun().HaveEffect(ItemEffectType::EffectZeroDollar); // gold says nothing then
			return isFree && relics != partTypeConditions.end() ? std::max(weight, relics->rate) : weight;
		}
		case Smithy: return ModeReach::SmithyHasWork() ? rule->rate * surplus(GameConstant::ResType::Hammer) : 0;
		case RescueSlime: {
			int slots = SkillControl::GetMaxHostageSlimeSlotNumber();
			// Falls as slots fill up: with condition 1 and 2 of 3 slots taken, the rate is
			// multiplied by (1 + 3 - 2) / 3, about 0.67.
			return rule->rate * float(rule->condition + slots - TheRun().GetHostageSlimeCount()) / float(slots);
		}
		case Fortune:
		case RelicShop: return rule->rate;
		case GoldPig: return ModeReach::GoldHasUse() ? rule->rate : 0;
		// With condition 3 and no elite in this zone yet, the weight is 0 at normal room 3 and
		// twice the rate at room 5.
		case Elite: return rule->rate * float(TheZoneNormalPartNo - rule->condition - lastInZone);
		case Rest: {
			float need = health >= 0.8f ? 0 : health >= 0.5f ? 0.1f : health >= 0.3f ? 0.25f : 0.35f;
			// Grows with the wait: with minChoosePart 5, ten rooms after the last rest and health
			// at 0.4, it is 5 / 5 * 0.25 = 0.25. Right at the minimum distance it is still 0.
			return float(sinceChosen - rule->minChoosePart) / float(rule->minChoosePart) * need;
		}
		default:
			if (!IsResourceRoom(type) || !rule->condition || (type == Screw && !HasScrewRooms())) return 0;
			// Integer division: with condition 60 it is 60 / 60 = 1 before the first room of this
			// type in the zone and 40 / 60 = 0 after it.
			int share = (rule->condition - 20 * inZone) / rule->condition; // whole or nothing
			return rule->rate * float(share);
	}
}

bool EndlessStageControl::CanFollow(EndlessPartType type) const {
	// Before the last zone everything can still come, as later zones bring new doors.
	if (!CurrentStageConfig || chooseLevelPartData.empty() || CurrentZone < std::ssize(ZoneList)) return true;
	auto& doors = chooseLevelPartData.back().showDoorType;
	int left = CurrentStageConfig->GetZonePartCount(CurrentZone) - TheZoneNormalPartNo; // the last has only the boss's door
	// With one normal room left, a normal door leads to the boss's door and ends the choice. A
	// special door takes no number, so another set of doors follows it and any type may still show
	// up.
	return std::ranges::count(doors, type) || left > 1 || (left == 1 && std::ranges::any_of(doors, IsSpecialPart));
}

std::vector<EndlessPartType> EndlessStageControl::GetRandomType(int doorCount, float health) const {
	using enum EndlessPartType;
	Random& random = World::Current()->random;
	// After the last normal room these two stand as they are, whatever doorCount says.
	std::vector<EndlessPartType> chosen{Boss, Lock};
	if (TheZoneNormalPartNo < CurrentStageConfig->GetZonePartCount(CurrentZone)) {
		chosen.clear();
		auto isChosen = [&](EndlessPartType type) { return std::ranges::count(chosen, type) > 0; };
		auto draw = [&] {
			bool hasResource = std::ranges::any_of(chosen, IsResourceRoom);
			// Types are tried in the order of the enum and the first hit wins, so earlier ones
			// have the better chance. Once a resource room is among the doors, this loop offers no
			// second one.
			for (auto type : AllOf<EndlessPartType>())
				if (!isChosen(type) && !(hasResource && IsResourceRoom(type)) && random.Chance(GetPartTypeRatio(type, health)))
					return type;
			// Reached when no type hit. It may add a second resource room of another type, and
			// these four have to match the range in IsResourceRoom. With none left it is an item
			// shop, even if there is one already.
			std::vector resources{Diamond, Screw, Sugar, Key};
			std::erase_if(resources, [&](auto type) { return isChosen(type) || (type == Screw && !HasScrewRooms()); });
			return resources.empty() ? ItemShop : random.Pick(resources);
		};
		for (int door = 0; door < doorCount; door++) chosen.push_back(draw());
		// A lone door is never locked, so the player can always go on.
		if (DifficultDataControl::HaveDifficult(DifficultType::RoomReduce) && doorCount > 1) random.Pick(chosen) = Lock;
	}
	// Without this the order of the doors would give away how they were drawn, and the boss's door
	// would always come first.
	random.Shuffle(chosen);
	return chosen;
}

// ---- Records

static std::string TowerRecordKey(int towerNo) { return "ENDLESS_RECORD_KEY" + std::to_string(towerNo); }

int EndlessStageControl::GetEndlessRecord(int towerNo) { return GamePlayerPrefs::GetInt(TowerRecordKey(towerNo), 0); }

void EndlessStageControl::SaveEndlessRecord(int towerNo, int partNo) {
	if (partNo > GetEndlessRecord(towerNo)) GamePlayerPrefs::SetInt(TowerRecordKey(towerNo), partNo, true);
}
