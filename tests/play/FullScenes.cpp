/*
 * Writes saves and preferences first and loads the scene afterwards, so that farm and front come
 * up full without anybody having played that far. Both functions build the engine's parts before
 * that, since saves and singletons are used right away. After loading, ten frames of a sixtieth of
 * a second pass before objects of the scene are looked up and changed.
 */
#include "tests/play/FullScenes.h"

#include "engine/app/App.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/farm/AutoWorking.h"
#include "game/farm/MergeControl.h"
#include "game/homebase/defence/DefenceRules.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/store/rules/IapManager.h"

MergeControl& OpenFullFarm(World& w) {
	MakeEngineParts(w);
	GamePlayerPrefs::SetInt("MergeTopLevel", 20);
	GamePlayerPrefs::SetInt("MergeBuildingLevel", 5);
	for (const char* lesson :
	    {GameConstant::Process_FinishLearnMerge, GameConstant::Process_FinishGetEgg, GameConstant::Process_FinishCollectEgg})
		GameData::Instance()->FinishGameProcess(lesson);
	using enum BuilderItemType;
	BuilderGameData::Instance().unlockedList = {MergeAutoSweep, MergeAutoMerge, MergeNest1, MergeNest2, MergeNest3, MergeWing};
	auto record = MergeGameData::LoadData(MergeControl::MergeGameDataKey);
	// The 40 slimes run through levels 1 to 20 twice: i = 0 and i = 20 both give level 1, i = 19
	// and i = 39 both give 20. So each of them has exactly one twin.
	for (size_t i = 0; i < FarmCrowd; i++) record.slimeLevelList.push_back(int(i % 20) + 1);
	record.shitLevelList.assign(32, 7);
	for (int nest = 1; nest <= 4; nest++) record.AddNestData({nest, 15, DateUtils::GetDateTimeNowCheckCheat() + 36000});
	w.LoadScene(GameConstant::SCENE_MERGESCENE);
	for (int i = 0; i < 10; i++) w.Frame(1 / 60.0f);
	// The devices are looked up in the loaded scene, so this can't move up to the saves.
	for (AutoWorking* device : w.FindAll<AutoWorking>()) {
		device->IsVip = true;
		device->StartWorking();
	}
	return *w.Find<MergeControl>();
}
void OpenFront(World& world, int batch, int level) {
	MakeEngineParts(world);
	GamePlayerPrefs::SetInt(Defence::BatchKey, batch);
	GamePlayerPrefs::SetInt("AutoWorking_autoreload", 1);
	IapManager::Instance()->IsEnableIap = false;
	BuilderGameData::Instance().Unlock(BuilderItemType::CrazyStageAutoReloadUp3);
	for (GradesType grade : AllOf<GradesType>()) {
		// Each grade needs both keys before the scene loads: that it is unlocked, and its level.
		GamePlayerPrefs::SetInt(Defence::UnlockKey(grade), 1);
		GamePlayerPrefs::SetInt(Defence::LevelKey(grade), level);
	}
	world.LoadScene("Mainbase");
	for (int i = 0; i < 10; i++) world.Frame(1 / 60.0f);
	PlayerContainer::Steered()->SetPosition({0.75f, 0, 15.3f});
}
