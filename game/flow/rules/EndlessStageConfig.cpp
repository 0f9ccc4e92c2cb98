/*
 * Finds the room templates of a tower and picks among them at random. OnLoad sorts the names of
 * each zone folder into normal, elite, rest and boss rooms; the path functions rely on those
 * lists. A request goes from the zone's place in the run through ZoneList to a part, then to a
 * fitting name, then to the full path. Where nothing fits, an empty string is passed all the way
 * up.
 */
#include "game/flow/rules/EndlessStageConfig.h"

#include <algorithm>
#include <charconv>

#include "engine/core/World.h"
#include "game/data/tables/StringTemplate.h"
#include "game/flow/rules/EndlessStageControl.h"

REGISTER_DATA_ASSET(EndlessStageConfig)

constexpr const char* MapPictures = "Entities/Textures/MapImage/";

float EndlessStageConfig::LevelPartDifficulty::GetBonusValue(int zone, int zonePart) const {
	bool isFixed = zone >= 1 && zone <= int(zoneValueFixList.size());
	// A zone beyond the list has no fixed value and adds 0. Zone and room are passed on counted
	// from 0, so the first room of the first zone passes 0 and 0.
	float fix = isFixed ? zoneValueFixList[size_t(zone - 1)] : 0;
	return After(zone - 1, zonePart - 1, fix);
}

// ---- Room templates

static std::string NumberInName(int number) { return "_P" + std::to_string(number) + "_"; }

int EndlessStageConfig::RoomNumber(const std::string& name) {
	// Goes on to the next "_P" when one is not a number: "Garden_Pond_P3" fails at "_Pond" and
	// finds 3 after it.
	for (size_t at = name.find("_P"); at != name.npos; at = name.find("_P", at + 2)) {
		int number = 0;
		std::from_chars(name.data() + at + 2, name.data() + name.size(), number);
		// The number has to be found again in the form that PickNameWith looks for. "_P03" reads
		// as 3 but does not contain "_P3_", so no run could ask for it and it does not count.
		if (number > 0 && (name + "_").find(NumberInName(number)) != name.npos) return number;
	}
	return 0;
}

bool EndlessStageConfig::IsRoomName(const std::string& name) {
	auto has = [&](const std::string& piece) { return name.find(piece) != name.npos; };
	// The same tests as in OnLoad; a new kind of room has to be added to both.
	return has("Boss") || has("Elite") || has("Rest") || RoomNumber(name) > 0;
}

void EndlessStageConfig::OnLoad() {
	for (LevelPart& part : Parts) {
		std::string folder = StagePath + "/" + part.partFolder + "/";
		int rooms = 0;
		for (const std::string& path : CurrentAssets().List(folder)) {
			std::string name = path.substr(folder.size());
			// The words are tested before the number, so "Boss_P3" is a boss room and does not
			// raise the room count. A name that fits no test is left out.
			if (name.find("Boss") != name.npos)
				part.bossLevelPartNames.push_back(name);
			else if (name.find("Elite") != name.npos)
				part.eliteLevelPartNames.push_back(name);
			else if (name.find("Rest") != name.npos)
				part.restLevelPartNames.push_back(name);
			else if (int number = RoomNumber(name))
				part.levelPartNames.push_back(name), rooms = std::max(rooms, number);
		}
		// The count is the highest number, not the number of templates: P1, P2 and P4 make 4
		// rooms, and room 3 then has no path.
		if (!part.maxPartCount) part.maxPartCount = rooms;
	}
}

static std::string PickNameWith(const std::vector<std::string>& names, const std::string& piece) {
	std::vector<std::string> fitting;
	// The added "_" lets "Garden_P3" match "_P3_" at its end, while "_P30_" still does not match.
	for (auto& name : names)
		if ((name + "_").find(piece) != name.npos) fitting.push_back(name);
	return fitting.empty() ? "" : World::Current()->random.Pick(fitting);
}
std::string EndlessStageConfig::LevelPart::GetNormalLevelPartPath(int partNo) const {
	return PickNameWith(levelPartNames, NumberInName(partNo));
}
std::string EndlessStageConfig::LevelPart::GetSpecialLevelPartPath(EndlessPartType partType) const {
	switch (partType) {
		case EndlessPartType::Elite: return PickNameWith(eliteLevelPartNames, "Elite");
		case EndlessPartType::Rest: return PickNameWith(restLevelPartNames, "Rest");
		case EndlessPartType::Boss: return PickNameWith(bossLevelPartNames, "Boss");
		default: assert(!"only elite, rest and boss rooms have templates of their own"); return {};
	}
}

const EndlessStageConfig::LevelPart* EndlessStageConfig::PartOfZone(int zone) const {
	auto& order = EndlessStageControl::Instance()->ZoneList;
	// Both lists are counted from 1. If ZoneList begins with 2, zone 1 uses Parts[1]; 0 marks a
	// zone that is not in the list.
	int number = zone >= 1 && zone <= int(order.size()) ? order[size_t(zone - 1)] : 0;
	if (number >= 1 && number <= int(Parts.size())) return &Parts[size_t(number - 1)];
	Fault("there is no folder for zone " + std::to_string(zone) + " (number " + std::to_string(number) + ")");
	return nullptr;
}
std::string EndlessStageConfig::PathOf(const LevelPart& part, const std::string& name) const {
	// An empty name must stay empty, or the caller would get the bare folder as if it were a
	// template.
	return name.empty() ? "" : StagePath + "/" + part.partFolder + "/" + name;
}
std::string EndlessStageConfig::GetNormalLevelPartPath(int zone, int partNo) const {
	const LevelPart* part = PartOfZone(zone);
	return part ? PathOf(*part, part->GetNormalLevelPartPath(partNo)) : "";
}
std::string EndlessStageConfig::GetSpecialLevelPartPath(int zone, EndlessPartType partType) const {
	const LevelPart* part = PartOfZone(zone);
	return part ? PathOf(*part, part->GetSpecialLevelPartPath(partType)) : "";
}
int EndlessStageConfig::GetZonePartCount(int zone) const {
	const LevelPart* part = PartOfZone(zone);
	return part ? part->maxPartCount : 0;
}
int EndlessStageConfig::GetTotalPartCount() const {
	int count = 0;
	// Numbers without a folder are passed over without the message that PartOfZone gives; a folder
	// that is listed twice counts twice.
	for (int number : EndlessStageControl::Instance()->ZoneList)
		if (number >= 1 && number <= int(Parts.size())) count += Parts[size_t(number - 1)].maxPartCount;
	return count;
}

std::string EndlessStageConfig::GetStageName() const { return StringTemplate::TextOf(stageName); }
std::string EndlessStageConfig::GetStageDesc() const {
	// The text table goes first; the asset's own field is used when the table has no row.
	auto row = StringTemplate::Tem("endlessStageDesc:" + stageName);
	return row ? row->text : stageDesc;
}
std::string EndlessStageConfig::GetLockDesc() const {
	auto row = StringTemplate::Tem("endlessLockDesc:" + stageName);
	return row ? row->text : lockDesc;
}
std::string EndlessStageConfig::GetStageIconPath() const { return MapPictures + stageName; }
std::string EndlessStageConfig::LevelPart::GetIconPath() const { return MapPictures + chapterNameKey; }
