/*
 * Eggs lie on the farm's ground until they are carried into a nest, where a moment on the clock
 * decides when they hatch; a press then turns a hatched egg into one or two slimes. A new egg
 * starts in CreateEggInGround, a recorded one in CreateEggInNest, and both ways into a nest meet
 * in EnterNest. From there `data_` holds the moment of hatching, and a step that changes it also
 * writes it to the farm's record. RefreshTime compares it with the clock about once a second and
 * calls Hatch. A nest refers to its egg and works out from purchases and buildings whether it is
 * open.
 */
#include "game/farm/SlimeEgg.h"

#include "engine/anim/Animator.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/render/MeshShape.h"
#include "engine/render/Particles.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UiSystem.h"
#include "game/core/EventManager.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/ClockText.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/CanPay.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/effects/PlaceEffect.h"
#include "game/enemies/PatrolPath.h"
#include "game/farm/MergeControl.h"
#include "game/farm/MergeGuide.h"
#include "game/farm/panels/FarmPanels.h"
#include "game/farm/rules/MergeResCreateSO.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/skills/rules/TalentManager.h"
#include "game/store/rules/AdManager.h"
#include "game/store/rules/IapManager.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/PriceTint.h"

using namespace GameConstant;

REGISTER_COMPONENT(SlimeEgg)
REGISTER_COMPONENT(SlimeNest)

static constexpr float EggSpread = 3, EggSpreadReach = 4, EggPutDownReach = 2; // m
static constexpr float EggLift = 2, EggOverNest = 1.1f; // in its model's measure
static constexpr float EggQuick = 0.1f, EggSlow = 0.2f, EggGrowTime = 0.5f, SecondSlimeDelay = 0.5f; // s
static constexpr int VipNests = 2;
static constexpr const char* VipSpeedUpKey = "VIP_FREE_SPEED_UP_KEY";

// Gives null if nothing was instantiated or the object has no SlimeEgg, so callers must check.
static SlimeEgg* MakeEgg(int level, const Placement& where) {
	SceneObject* made = World::Current()->Instantiate("Prefabs/AllItem/MergeGame/Egg/Egg" + std::to_string(level), where);
	return made ? made->GetComponent<SlimeEgg>() : nullptr;
}

SlimeEgg* SlimeEgg::CreateEggInGround(MergeControl& farm, int eggLevel) {
	SlimeEgg* egg = MakeEgg(eggLevel, {farm.EggRoot(), Pose{farm.AroundCentre(EggSpread, EggSpreadReach)}});
	if (!egg) return nullptr;
	egg->modelTrans->SetLocalRotation(Euler({0, farm.world->random.Int(0, 360), 0}));
	egg->Appear(1, EggGrowTime, EggGrowTime);
	return egg;
}
// Uses EnterNest rather than LayInto: the recorded moment of hatching must be kept, while LayInto
// would start a new wait and overwrite the record.
void SlimeEgg::CreateEggInNest(MergeControl& farm, const MergeGameData::HatchingEggData& data) {
	SlimeNest* nest = farm.Nest(data.nestNo);
	if (!nest || !nest->IsUnlock()) return; // its record waits for the nest
	if (SlimeEgg* egg = MakeEgg(data.eggLevel, {nest->HatchPlaceGo})) egg->EnterNest(*nest, data);
}

void SlimeEgg::OnCreate() {
	FarmPiece::OnCreate();
	levelTmp->SetText(std::to_string(eggLevel));
}

void SlimeEgg::OnUpdate(float dt) {
	Carry(dt);
	if (state_ != State::Hatching) return;
	if (speedUpPop->IsOpen() && IsPressedElsewhere()) speedUpPop->SetOpen(false);
	// The remainder is kept instead of starting from zero, so the ticks don't drift: 0.98 + 0.05
	// gives 1.03, one refresh, and 0.03 towards the next.
	if ((tempTime_ += dt) <= 1) return;
	tempTime_ -= 1;
	// While a speed-up counts down, its tween writes the same text, and its completion calls
	// RefreshTime itself.
	if (!countDown_.IsRunning()) RefreshTime();
}

// ---- In the player's hand

bool SlimeEgg::OnPress() {
	// Collect leaves the state at Hatched, so the checks below fall through to `return false`.
	// Just an egg on the ground goes on to be carried.
	if (state_ == State::Hatched) Collect();
	if (state_ == State::Hatching) ShowPopUp();
	if (state_ != State::Ground) return false;
	// An earlier slide has to end before the position is read and the obstacle switched off. Left
	// running, it would move the egg in the hand and switch the obstacle on again when it
	// completes.
	slide_.Kill(true);
	savePos_ = object->Position();
	Lift(EggLift, EggQuick);
	navMeshObstacle->SetActive(false);
	mergeTipGo->SetActive(true);
	farm_->ShowNestTip(true);
	Sound2D::PlayEffect("Audio/slime/merge_tap");
	return true;
}
void SlimeEgg::OnCarry(Vec3, float) { Aim(NestBelow(LayerMask_Collect)); }

void SlimeEgg::OnRelease() {
	Aim(nullptr);
	farm_->ShowNestTip(false);
	mergeTipGo->SetActive(false);
	Ref<SlimeNest> nest = NestBelow(LayerMask_Obstacle);
	if (!nest) return PutDown();
	if (nest->IsNestEmpty()) {
		GameData::EngineAnalyticsCustom("AddEgg", {{"eggLevel", std::to_string(eggLevel)}});
		return LayInto(*nest.Get());
	}
	// NestBelow gives unlocked nests only, so one that isn't empty here must hold an egg. Its
	// level is copied because that egg may be collected before the answer comes.
	int oldLevel = nest->hatchingEgg->eggLevel;
	// The answer may come many frames later, hence the references that are tested again. Until
	// then the egg is neither laid nor put down; a no sends it back to where it was picked up.
	farm_->ChangePanel().ShowChangePanel(oldLevel, eggLevel, [self = Ref<SlimeEgg>(this), nest, oldLevel](bool yes) {
		if (!self || !nest) return;
		if (!yes) return self->GoBack();
		GameData::EngineAnalyticsCustom(
		    "EggChange", {{"oldLevel", std::to_string(oldLevel)}, {"newLevel", std::to_string(self->eggLevel)}});
		self->LayInto(*nest.Get());
	});
}

// The collider may belong to a child of the nest, so its parents are searched. Locked nests are
// passed over, and the search goes on with the next collider.
SlimeNest* SlimeEgg::NestBelow(int layer) const {
	for (Collider* collider : Below(layer))
		if (auto* nest = collider->object->GetInParents<SlimeNest>(); nest && nest->IsUnlock()) return nest;
	return nullptr;
}
void SlimeEgg::Aim(SlimeNest* nest) {
	// Called throughout the carrying, so it acts on a change alone. The old nest loses its tint
	// before the new one gets it, which leaves at most one tinted.
	if (nest == hitSlimeNest_.Get()) return;
	if (hitSlimeNest_) hitSlimeNest_->QuickTip(false);
	hitSlimeNest_ = nest;
	if (nest) nest->QuickTip(true);
	Highlight(nest, nest ? EggOverNest : 1);
}

void SlimeEgg::PutDown() {
	Vec3 place = farm_->OnFloor(Flat(object->Position()), EggPutDownReach);
	// A zero vector counts as no floor within reach.
	if (place == Vec3(0)) return GoBack();
	SlideTo(place, EggQuick);
	Lift(0, EggQuick);
}
void SlimeEgg::GoBack() {
	SlideTo(savePos_, EggSlow);
	Lift(0, EggQuick, EggQuick);
}
void SlimeEgg::SlideTo(Vec3 place, float seconds) {
	// The obstacle returns when the egg has arrived, not on its way. OnPress needs `slide_` to cut
	// this short.
	slide_ = world->tweens.Move(object, place, seconds).OnComplete([this] { navMeshObstacle->SetActive(true); });
}

// ---- In a nest

void SlimeEgg::LayInto(SlimeNest& nest) {
	// Must come before EnterNest, which overwrites the nest's reference: the old egg's object
	// would otherwise stay in the nest with nobody to destroy it.
	nest.ClearNest();
	object->SetParent(nest.HatchPlaceGo);
	object->SetLocalPosition(Vec3(0));
	Lift(0, EggSlow);
	Sound2D::PlayEffect("Audio/equip");
	farm_->Guide().EndGuideEgg();
	EnterNest(nest, {nest.nestNo, eggLevel, MergeResCreateSO::Instance()->GetBornDateTime(eggLevel)});
	// Only after EnterNest, which fills `data_` and may correct it.
	farm_->Record().ReplaceNestData(data_);
}

// Shared by eggs just laid and those from the record. The last step is RefreshTime, so an egg
// whose moment passed while the game was closed hatches right here.
void SlimeEgg::EnterNest(SlimeNest& nest, const MergeGameData::HatchingEggData& data) {
	state_ = State::Hatching;
	data_ = data;
	nest_ = &nest;
	nest.hatchingEgg = this;
	navMeshObstacle->SetActive(false);
	tipRenderer->SetEnabled(false);
	hatchingTimeGo->SetActive(true);
	animator->SetBool("Hatching", true);
	hatchingSlow->Play();
	RefreshTime();
}

// In seconds, and negative once the egg is overdue.
double SlimeEgg::TimeLeft() const { return data_.bornDateTime - DateUtils::GetDateTimeNowCheckCheat(); }
void SlimeEgg::RefreshTime() {
	const MergeResCreateSO& tuning = *MergeResCreateSO::Instance();
	// No wait can be longer than the level's full time, give or take a second. With a bornTime of
	// 600, 601 s left are accepted, but 700 are not, and the wait starts anew.
	if (TimeLeft() > tuning.GetEggDataByLevel(eggLevel).bornTime + 1) { // it was laid while the clock was wrong
		data_.bornDateTime = tuning.GetBornDateTime(eggLevel);
		farm_->Record().ReplaceNestData(data_);
	}
	// Fractions are cut off, so 0.6 s left shows as zero and the egg hatches at a later refresh.
	if (double left = TimeLeft(); left > 0)
		ShowTime(int(left));
	else
		Hatch();
}
void SlimeEgg::ShowTime(int seconds) { hatchingTimeTmp->SetText(HoursText(seconds)); }

// The record stays until Collect. A hatched egg that nobody collected before the game closed is
// therefore laid again from it, and hatches at once.
void SlimeEgg::Hatch() {
	state_ = State::Hatched;
	hatchingTimeGo->SetActive(false);
	speedUpPop->SetOpen(false);
	hatchingSlow->Stop();
	hatched->Play();
	animator->SetBool("Hatching", false);
	animator->SetBool("Hatched", true);
	farm_->Guide().EndFastHatchEgg();
	farm_->Guide().StartGuideCollectEgg(*this);
}

void SlimeEgg::Collect() {
	PatrolPath& way = *nest_->OutPath.Get();
	// The talent's extra slime comes on top of the sure one and gets a delay, so that they don't
	// leave as a pair.
	if (TalentManager::CompareProbability(TalentType::TwoEggs)) farm_->AddHatchedSlime(eggLevel, way, SecondSlimeDelay);
	farm_->AddHatchedSlime(eggLevel, way);
	farm_->Record().RemoveNestData(data_.nestNo);
	Sound2D::PlayEffect("Audio/buy/buy_goobin");
	PlaceEffect("Effect/Farm/EggBurst", object->Position());
	GameData::EngineAnalyticsCustom("HatchedEgg", {{"eggLevel", std::to_string(eggLevel)}});
	farm_->Guide().EndGuideCollectEgg();
	// From here the nest counts as empty, and the next egg goes in without a question.
	nest_->hatchingEgg = nullptr;
	object->SetActive(false); // a second finger in this frame finds nothing
	world->Destroy(object);
}

// ---- Speeding up

void SlimeEgg::ShowPopUp() {
	if (countDown_.IsRunning() || speedUpPop->IsOpen()) return;
	const auto& tuning = MergeResCreateSO::Instance()->GetEggDataByLevel(eggLevel);
	speedUpTimeText->SetText(FillText(StringTemplate::TextOf("@egg:speedupTime"), {tuning.speedUpTime / 60}));
	Vec3 place = speedUpPop->object->LocalPosition();
	// Keeps the distance and picks the side: with an offset of 1.5, an egg at x = 3 gets -1.5, and
	// one at x = -3 or 0 gets 1.5.
	place.x = std::copysign(place.x, object->Position().x > 0 ? -1.0f : 1.0f);
	speedUpPop->object->SetLocalPosition(place);
	ShowSpeedUps();
	speedUpPop->SetOpen(true);
	// The press that opens the pop-up would otherwise count as one elsewhere and close it in the
	// same frame.
	showFrame_ = world->time.frame;
	Sound2D::PlayEffect("Audio/UI/open");
}
// SpeedUp calls this again, as a speed-up can use up the free offers.
void SlimeEgg::ShowSpeedUps() {
	ShowPrice(*cardPriceText, ResType::Diamond, MergeResCreateSO::Instance()->GetEggDataByLevel(eggLevel).speedUpCard);
	speedUpBtn->SetActive(offersOtherSpeedUps);
	freeSpeedUpBtn->SetActive(offersOtherSpeedUps && CanFreeSpeedUp());
	vipFreeSpeedUpBtn->SetActive(offersOtherSpeedUps && CanVipFreeSpeedUp());
}
// SpeedUp finishes the first of these processes whichever way it was paid for, so the free offer
// ends with the first speed-up of any kind.
bool SlimeEgg::CanFreeSpeedUp() const {
	const GameData& data = *GameData::Instance();
	return !data.IsGameProcessFinish(Process_FinishFastHatch) && !data.IsGameProcessFinish(Process_FinishCollectEgg);
}
bool SlimeEgg::CanVipFreeSpeedUp() const {
	// With the default of 600 s, a use at 1000 brings the offer back at 1600.
	return DateUtils::GetDateTimeNowCheckCheat() - DateUtils::GetTimeByKey(VipSpeedUpKey) >= vipFreeSpeedUpTime;
}
bool SlimeEgg::IsPressedElsewhere() const {
	if (world->time.frame == showFrame_) return false;
	for (const Pointer& pointer : world->Get<Input>().Pointers())
		if (pointer.pressed & 1u << int(MouseButton::Left) && !world->Get<UiSystem>().ObjectAt(pointer.position)) return true;
	return false;
}

void SlimeEgg::OnCardSpeedUpClick() {
	// An egg that is already due but not yet refreshed must not cost diamonds.
	if (state_ != State::Hatching || TimeLeft() <= 0) return;
	GameData& data = *GameData::Instance();
	int price = MergeResCreateSO::Instance()->GetEggDataByLevel(eggLevel).speedUpCard;
	if (!CanPay(ResType::Diamond, price)) return FlyTipPanel::ShowFlyTip(ShortageOf(ResType::Diamond, "Tip:diamonds"));
	data.UseResourceByType(ResType::Diamond, price);
	SpeedUp();
}
void SlimeEgg::OnSpeedUpClick() {
	if (!TavroUtils::CanClick("SpeedUpClick", 2)) return;
	// The egg may be gone when the advert ends, hence the reference. If it has hatched meanwhile,
	// SpeedUp returns without effect.
	AdManager::Instance()->ShowIncentivizedAd("EggSpeedUp", [self = Ref<SlimeEgg>(this)](bool) {
		if (self) self->SpeedUp();
	});
}
void SlimeEgg::OnFreeSpeedUpClick() {
	if (TavroUtils::CanClick("freespeedup", 1)) SpeedUp();
}
void SlimeEgg::OnVipFreeSpeedUpClick() {
	if (!TavroUtils::CanClick("freespeedup", 1)) return;
	// Saved first, because SpeedUp refreshes the buttons and this one must already be waiting
	// again.
	DateUtils::SaveTimeNow(VipSpeedUpKey);
	SpeedUp();
}

void SlimeEgg::SpeedUp() {
	// Comes before the check of the state, since the completion of a running count calls
	// RefreshTime, which may hatch the egg.
	countDown_.Kill(true);
	if (state_ != State::Hatching) return;
	// Takes off no more than is left. With a step of 1800 s, 5000 become 3200, while 1000 become
	// 0.
	double left = TimeLeft(), cut = std::min<double>(left, MergeResCreateSO::Instance()->GetEggDataByLevel(eggLevel).speedUpTime);
	data_.bornDateTime = data_.bornDateTime + -cut;
	farm_->Record().ReplaceNestData(data_);
	ShowHaste(true);
	// Only the shown number runs down; the record has the new time already.
	countDown_ = world->tweens.To(this, float(left), float(left - cut), EggSlow, [this](float now) { ShowTime(int(now)); })
	                 .OnComplete([this] {
		                 // Has to precede RefreshTime: it starts `hatchingSlow`, which Hatch then
		                 // stops.
		                 ShowHaste(false);
		                 RefreshTime();
	                 });
	if (int(left - cut) == 0) speedUpPop->SetOpen(false);
	Sound2D::PlayEffect("Audio/UI/powerup");
	GameData::Instance()->FinishGameProcess(Process_FinishFastHatch);
	farm_->Guide().EndFastHatchEgg();
	ShowSpeedUps();
	GameData::EngineAnalyticsCustom("EggSpeedUp", {{"eggLevel", std::to_string(eggLevel)}});
}
void SlimeEgg::ShowHaste(bool fast) {
	(fast ? hatchingSlow : hatchingFast)->Stop();
	(fast ? hatchingFast : hatchingSlow)->Play();
	animator->SetBool("FastHatching", fast);
}

// ---- SlimeNest

void SlimeNest::OnCreate() {
	EventManager::StartListening(EVENT_SLIME_NEST_UNLOCK, this, &SlimeNest::RefreshState);
	RefreshState();
}
void SlimeNest::RefreshState() {
	lockRootGo->SetActive(false);
	buyPop->SetOpen(false);
	// Hides a locked nest altogether, and so also undoes what ShowBuyPop has shown.
	object->SetActive(IsUnlock());
}
void SlimeNest::ShowBuyPop() {
	if (IsUnlock()) return;
	object->SetActive(true);
	lockRootGo->SetActive(true);
	ShowPrice(*priceText, ResType::Card, cardPrice);
	buyPop->SetOpen(true);
}

bool SlimeNest::IsUnlock() const {
	static constexpr BuilderItemType Built[] = {
	    BuilderItemType::MergeNest1, BuilderItemType::MergeNest2, BuilderItemType::MergeNest3};
	const IapManager& shop = *IapManager::Instance();
	int given = 1 + (shop.IsEnableIap && shop.IsUnlockVip(VipType::eggslot) ? VipNests : 0);
	if (nestNo <= given) return true;
	// Nests beyond the given ones map to the buildings in order. With one given, nests 2 to 4 need
	// MergeNest1 to MergeNest3; with three given, nests 4 to 6 do. Higher numbers stay locked.
	size_t item = size_t(nestNo - given - 1);
	return item < std::size(Built) && BuilderDataControl::IsUnlock(Built[item]);
}

void SlimeNest::ClearNest() {
	// Leaves the record alone; LayInto replaces it afterwards.
	if (SlimeEgg* lost = std::exchange(hatchingEgg, nullptr)) world->Destroy(lost->object);
}

void SlimeNest::ShowMergeTip(bool shown) {
	mergeTipGo->SetActive(shown && IsUnlock());
	QuickTip(false);
}
void SlimeNest::QuickTip(bool on) { tipRenderer->color = on ? mergeTipColor : normalTipColor; }

void SlimeNest::OnBuyClick() {
	if (!TavroUtils::CanClick("buy", 0.5f)) return;
	GameData& data = *GameData::Instance();
	if (!CanPay(ResType::Card, cardPrice)) {
		FlyTipPanel::ShowFlyTip(ShortageOf(ResType::Card, "Tip:crystals"));
		TavroUtils::FailTaptic();
		Sound2D::PlayEffect("Audio/warning");
		return;
	}
	data.UseResourceByType(ResType::Card, cardPrice);
	data.SetMergeNestCount(nestNo);
}
