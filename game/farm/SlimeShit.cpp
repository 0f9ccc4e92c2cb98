/*
 * Droppings turn into loot when a pointer enters them or other code calls Collect. Create makes
 * the object and ties it to the farm above its parent; Collect throws the loot, has the farm drop
 * its record and destroys the object. `farm_` doubles as the sign that it has not paid yet.
 */
#include "game/farm/SlimeShit.h"

#include "engine/sound/Sound.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/TavroUtils.h"
#include "game/effects/PlaceEffect.h"
#include "game/farm/MergeControl.h"
#include "game/farm/MergeGuide.h"
#include "game/farm/rules/MergeResCreateSO.h"
#include "game/flow/loot/LootControl.h"

using namespace GameConstant;

REGISTER_COMPONENT(SlimeShit)

static LootObject LootOfDropping(ResType resType) {
	switch (resType) {
		case ResType::Coin: return LootObject::Coin;
		case ResType::Diamond: return LootObject::Diamond;
		case ResType::Card: return LootObject::Card;
		case ResType::Sugar: return LootObject::Sugar;
		case ResType::Key: return LootObject::Key;
		default: return LootObject::None;
	}
}

SlimeShit* SlimeShit::Create(SceneObject& parent, int level, Vec3 position, bool isLoad) {
	Pose pose{Flat(position), Euler({0, parent.world->random.Int(0, 360), 0})};
	SceneObject* made = parent.world->Instantiate("Prefabs/AllItem/MergeGame/SlimeShit" + std::to_string(level), {&parent, pose});
	auto* shit = made ? made->GetComponent<SlimeShit>() : nullptr;
	if (!shit) return nullptr;
	shit->farm_ = parent.GetInParents<MergeControl>();
	shit->level_ = level;
	if (auto* sound = made->GetComponent<AudioSource>(); sound && !isLoad) sound->Play();
	return shit;
}

void SlimeShit::OnPointerEnter(const PointerEvent&) { Run(CollectWhenAllowed()); }
// Waits frame by frame while a lesson forbids collecting. The pointer's leaving stops the task; a
// collection from elsewhere empties `farm_` and so ends the loop.
Task SlimeShit::CollectWhenAllowed() {
	while (farm_ && !farm_->Guide().AllowsCollecting()) co_await NextFrame();
	Collect();
}

void SlimeShit::Collect() {
	if (!farm_ || !farm_->Guide().AllowsCollecting()) return;
	MergeControl& farm = *std::exchange(farm_, nullptr).Get(); // it pays once, however many reach it in this frame
	const auto& yield = MergeResCreateSO::Instance()->GetResData(level_);
	// A resource without a loot object throws nothing, but the dropping still goes.
	if (LootObject loot = LootOfDropping(yield.resType); loot != LootObject::None)
		LootControl::ThrowResMerge(loot, object->Position(), yield.baseCount, true);
	farm.Guide().EndGuideCollect();
	// The farm is handed the dropping itself, so this precedes Destroy.
	farm.RemoveShitData(*this);
	PlaceEffect("Effect/Prefabs/SlimeShitBoom", object->Position());
	// Sweeping over many at once plays one sound per 0.1 s.
	if (TavroUtils::CanClick("getmoneySound", 0.1f)) Sound2D::PlayEffect("Audio/getmoney");
	world->Destroy(object);
}
