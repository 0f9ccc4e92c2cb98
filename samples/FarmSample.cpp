/*
 * Shows the saved counts, then carries its own object into the farm scene, where its buttons act
 * on the farm found there. The farm is looked up anew in each update, and the component destroys
 * itself once a farm it had found is gone.
 */
#include "engine/ui/Graphic.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/farm/MergeControl.h"
#include "game/farm/MergeGuide.h"
#include "game/farm/SlimeEgg.h"

namespace {
constexpr int SampleTwins = 8;

/// The scene "samples/farm": the farm, and buttons for what it can do but offers no player.
class FarmSample : public Component {
	COMPONENT(FarmSample, Component)

public:
	void LayEgg() {
		if (farm_) farm_->DebugAddEgg();
	}
	void TeachHurrying() {
		for (SlimeEgg* egg : world->FindAll<SlimeEgg>())
			if (egg->CurrentState() == SlimeEgg::State::Hatching) farm_->Guide().StartFastHatchEgg(*egg);
	}
	void OfferNest() {
		// Nests count from 1. The loop ends at the first locked nest, or without a pop-up when a
		// number has no nest.
		for (int number = 1; SlimeNest* nest = farm_ ? farm_->Nest(number) : nullptr; number++)
			if (!nest->IsUnlock()) return nest->ShowBuyPop();
	}
	void AddTwins() {
		for (int i = 0; farm_ && i < SampleTwins; i++) farm_->AddNewSlime(1);
	}
	void PairTwins() {
		if (farm_) farm_->AutoMergeSlimes();
	}

private:
	void OnStart() override {
		const MergeGameData& saved = MergeResManage::Instance()->Record();
		status->SetText(
		    FillText("Saved: {0} slimes, {1} eggs", {int(saved.slimeLevelList.size()), int(saved.hatchingEggDatas.size())}));
		// Must come before the load, or this object would go with the old scene.
		world->KeepAcrossScenes(object);
		world->LoadScene(GameConstant::SCENE_MERGESCENE);
	}
	void OnUpdate(float) override {
		// An id without an object means a farm was found earlier and has gone. Before the first
		// find there is no id, so waiting for the scene doesn't end it.
		if (farm_.Id() && !farm_) return world->Destroy(object); // the player went home
		farm_ = world->Find<MergeControl>();
		for (SlimeEgg* egg : world->FindAll<SlimeEgg>()) egg->offersOtherSpeedUps = true;
	}

	Needed<Text> status;
	FIELDS(status)
	OPERATIONS(LayEgg, TeachHurrying, OfferNest, AddTwins, PairTwins)

	Ref<MergeControl> farm_;
};
} // namespace
REGISTER_COMPONENT(FarmSample)
