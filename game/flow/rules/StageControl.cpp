/*
 * Checks the main mode's stage assets when they load, and deals out the rooms of the stage that is
 * being played. LoadConfig copies a stage's rooms into LevelParts, and TakeNextRoom takes them
 * from the front, so the number of the current room follows from how many are left. This state
 * lies in the one shared StageControl, so LoadConfig has to come before TakeNextRoom and
 * TemplatesAhead.
 */
#include "game/flow/rules/StageControl.h"

#include "engine/core/Spelling.h"
#include "engine/core/World.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/tables/StringTemplate.h"

REGISTER_DATA_ASSET(StageConfig)
REGISTER_DATA_ASSET(StageControl)

float StageConfig::LevelPartDifficulty::GetBonusValue(int wave) const {
	// With bonus values 5 and 0.5, room 10 has the divisor 10 and adds 1 to the base. For positive
	// values the addition nears 1 / bonusValue2 (here 2) but doesn't reach it. Both at zero mean
	// no growth, and the test below keeps that from dividing by zero.
	float divisor = bonusValue1 + bonusValue2 * float(wave);
	return divisor == 0 ? baseValue : baseValue + float(wave) / divisor;
}

void StageConfig::OnLoad() {
	auto expect = [&](bool right, const char* what) {
		if (!right) Fault(what);
	};
	expect(MainEnemy.size() == 3, "the stage's card shows three enemies");
	expect(mainHostageSlimeLevel.size() == 3, "the stage's card shows three slimes");
	expect(LevelPartRewards.size() == 3, "a stage has three chests");
	expect(AdEnemy.size() > 2, "an advert offers three bodies or more");
	expect(RebornEnemy.size() > 3, "a revive offers four bodies or more");
	expect(!Parts.empty(), "a stage needs rooms");
	const std::vector<std::string> templates = CurrentAssets().List(StagePath + "/");
	// An empty folder is reported once, not again for each template that is named in it.
	if (templates.empty()) return Fault("StagePath: there is nothing in '" + StagePath + "'");
	for (size_t i = 0; i < Parts.size(); i++) {
		std::string room = "room " + std::to_string(i + 1);
		expect(!Parts[i].levelPartNames.empty(), (room + " has no template").c_str());
		for (auto& name : Parts[i].levelPartNames)
			if (std::string path = StagePath + "/" + name; !CurrentAssets().Exists(path))
				Fault(room + ": there is no template '" + path + "'" + MeantInstead(path, templates));
	}
}

std::string StageConfig::GetPartLevelPrefabPath(const LevelPart& levelPart) const {
	if (levelPart.levelPartNames.empty()) return {};
	return StagePath + "/" + World::Current()->random.Pick(levelPart.levelPartNames);
}
std::vector<StageConfig::ResReward> StageConfig::RewardsFor(int finished) const {
	std::vector<ResReward> rewards = SuccessRewards;
	int rooms = std::max(1, GetPartCount());
	// Rounds up: a reward of 10 in a stage of 4 rooms pays (10 * 1 + 3) / 4 = 3 for one room,
	// nothing for none and the full 10 for all four.
	for (ResReward& reward : rewards) reward.resValue = (reward.resValue * finished + rooms - 1) / rooms;
	return rewards;
}
std::string StageConfig::GetStageName() const { return StringTemplate::TextOf(stageName); }
std::string StageConfig::GetStageDesc() const {
	auto row = StringTemplate::Tem("stageDesc:" + stageName);
	return row ? row->text : stageDesc;
}
std::string StageConfig::GetStageIconPath() const { return "Entities/Textures/MapImage/" + stageName; }
std::vector<std::string> StageConfig::GetMainEnemyPath() const {
	std::vector<std::string> paths;
	for (auto role : MainEnemy) paths.push_back(RoleTypeSO::CardIconPath(role));
	return paths;
}

StageControl* StageControl::Instance() { return &OneAsset<StageControl>("Config/Stage/StageControl"); }

LevelPart* StageControl::CurrentLevelPart() { return Instance()->currentLevelPart_; }
void StageControl::SetCurrentLevelPart(Ref<::LevelPart> room) { Instance()->currentLevelPart_ = room; }

const StageConfig* StageControl::GetStageConfigByStageNo(int stage, bool isHard) const {
	return CurrentAssets().Load<StageConfig>("Config/Stage/Stage" + std::to_string(stage) + (isHard ? "_Hard" : ""));
}
void StageControl::LoadConfig(int stage, bool isHard) {
	CurrentStageConfig = GetStageConfigByStageNo(stage, isHard);
	// A copy, since TakeNextRoom uses the list up while the asset must keep its rooms for the next
	// attempt. A stage that isn't found leaves the list empty, and TakeNextRoom then returns
	// before it touches the null config.
	LevelParts = CurrentStageConfig ? CurrentStageConfig->Parts : std::vector<StageConfig::LevelPart>();
	CurrentLevelTotalPartCount = int(LevelParts.size());
}
std::string StageControl::TakeNextRoom() {
	if (LevelParts.empty()) return {};
	// Copied before the erase, which destroys the front element. From then on this room counts as
	// begun: of 10 rooms 9 are left, and CurrentPartNo gives 1.
	CurrentLevelPartConfig = LevelParts.front();
	LevelParts.erase(LevelParts.begin());
	return CurrentStageConfig->GetPartLevelPrefabPath(CurrentLevelPartConfig);
}
std::vector<std::string> StageControl::TemplatesAhead() const {
	std::vector<std::string> paths;
	for (auto& part : LevelParts)
		for (auto& name : part.levelPartNames) paths.push_back(CurrentStageConfig->StagePath + "/" + name);
	return paths;
}
int StageControl::GetMaxUnlockStageLevel() {
	// Held between 1 and MaxStageCount: with 7 stages a stored 9 gives 7, and a stored 0 gives 1.
	return std::max(1, std::min(GamePlayerPrefs::GetInt(LEVEL_STR, 1), Instance()->MaxStageCount));
}
int StageControl::CurrentRoomGold() { return Instance()->GetGoldByPartNo(CurrentPartNo()); }
