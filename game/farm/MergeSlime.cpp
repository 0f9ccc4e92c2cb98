/*
 * Drives one slime of the farm: it strolls, leaves droppings, seeks its twin and can be carried by
 * the player. OnUpdate picks one behaviour per frame, and canMerge_ gates it: while that is false,
 * as on the way in, when vanishing or during the recycling question, the slime neither acts nor
 * can be picked up. Two slimes in an automatic merge point at each other through partner_, and one
 * of them is the chaser. Letting go of a carried slime ends in a merge, the recycling question or
 * a new stroll, and GotoNextPlace restores the normal walking state.
 */
#include "game/farm/MergeSlime.h"

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "engine/physics/Collider.h"
#include "engine/render/MeshShape.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/enemies/PatrolPath.h"
#include "game/farm/MergeControl.h"
#include "game/farm/MergeGuide.h"
#include "game/farm/SlimeShit.h"
#include "game/farm/panels/FarmPanels.h"
#include "game/farm/rules/MergeResCreateSO.h"

using namespace GameConstant;

REGISTER_COMPONENT(MergeSlime)

static constexpr float SlimeScale = 0.7f, EagerScale = 0.9f; // of its model
static constexpr float SlimeLift = 3, SlimeLiftTime = 0.1f; // in its model's measure; s
static constexpr float EntryHaste = 4; // times its speed
static constexpr float StrollPatience = 3; // s; an egg may lie where it wants to go
static constexpr float ChaseSpeed = 5, ChaseReach = 1.1f; // m/s, m
static constexpr int ChasePriority = 1, StrollPriority = 50;
static constexpr float ShoveRadius = 2.5f, ShoveTime = 0.3f; // times the usual one; s
static constexpr float PutDownReach = 30; // m
static constexpr float LabelFade = 0.5f, EmojiTime = 3, VanishTime = 0.12f; // s
static constexpr float SwingPerSpeed = 4, MaxSwing = 30, SwingEase = 14; // degrees for each m/s; degrees; 1/s
static constexpr float TurnToPlayer = 900; // degrees/s

// Level 3 as a gift gives "Prefabs/AllItem/MergeGame/MergeSlime3_gift", so a new level needs a
// prefab named this way.
std::string MergeSlime::PathOf(int level, bool gift) {
	return "Prefabs/AllItem/MergeGame/MergeSlime" + std::to_string(level) + (gift ? "_gift" : "");
}

void MergeSlime::OnCreate() {
	FarmPiece::OnCreate();
	// Without a farm the slime is only on show: canMerge_ stays false and OnUpdate does nothing.
	if (!farm_) return StandOnly();
	levelTmp->SetText(std::to_string(mergeLevel));
	// A random part of the usual wait, so slimes that arrive together don't all drop at the same
	// moment.
	nextWaitTime_ = world->random.Range(0, MergeResCreateSO::Instance()->GetNextWaitTime());
}
void MergeSlime::StandOnly() {
	canMerge_ = false;
	ShowFace(bigFace);
}

// The partner that is being chased gets no new goal; it finishes its last stroll and then waits
// for the chaser.
void MergeSlime::OnUpdate(float dt) {
	if (!canMerge_) return;
	CheckCreateShit(dt);
	if (IsHeld())
		Carry(dt);
	else if (partner_ && isChaser_)
		Chase();
	else if (!partner_ && (FlatDistance(object->Position(), nextTarget_) <= PathReachingRadius || (strollLeft_ -= dt) <= 0))
		GotoNextPlace();
}

void MergeSlime::CheckCreateShit(float dt) {
	if ((tempTime_ += dt) < 1) return;
	// Subtracting keeps the fraction of a second that is left over, so the count of seconds
	// doesn't drift with the frame rate.
	tempTime_ -= 1;
	if (--nextWaitTime_ > 0) return;
	const MergeResCreateSO& tuning = *MergeResCreateSO::Instance();
	if (tuning.CheckRandomCreate(mergeLevel) && farm_->HasRoomForShit())
		farm_->CreateShit(mergeLevel, farm_->OnFloor(object->Position(), PutDownReach), false);
	// The wait begins again even if the chance failed or the farm was full.
	nextWaitTime_ = tuning.GetNextWaitTime();
}

// ---- Walking

void MergeSlime::GotoNextPlace() {
	ShowFace(smallFace);
	animator->SetBool("Moving", true);
	navMeshAgent->SetEnabled(true);
	navMeshAgent->speed = moveSpeed;
	navMeshAgent->avoidancePriority = StrollPriority;
	navMeshAgent->avoidsOthers = true;
	nextTarget_ = farm_->GetRandomPoint();
	// The time the straight way takes plus the patience: 6 m at 2 m/s allows 3 + 3 = 6 s, after
	// which OnUpdate chooses another goal.
	strollLeft_ = FlatDistance(object->Position(), nextTarget_) / moveSpeed + StrollPatience;
	navMeshAgent->SetDestination(nextTarget_);
}

void MergeSlime::GotoMergePlace(const PatrolPath& path) {
	// Keeps OnUpdate from sending it on a stroll while the tween moves it; the tween's completion
	// gives it back.
	canMerge_ = false;
	navMeshObstacle->SetActive(true);
	animator->SetBool("Moving", true);
	// The way to the first node counts too, so the pace is even: 24 m at a speed of 2 m/s, hurried
	// four times, take 3 s.
	float length = path.GetDistanceToNode(object->Position(), 0) + path.GetTotalDistance();
	entry_ = world->tweens.Path(object, path.GetPathList(), length / (moveSpeed * EntryHaste))
	             .OnUpdate([this, before = object->Position()]() mutable {
		             Vec3 step = Flat(object->Position() - std::exchange(before, object->Position()));
		             // A step of almost no length has no direction to look in.
		             if (glm::length(step) > 1e-3f) object->SetRotation(LookRotation(step));
	             })
	             .OnComplete([this] {
		             canMerge_ = true;
		             navMeshObstacle->SetActive(false);
		             GotoNextPlace();
	             });
}

void MergeSlime::Born() { Appear(SlimeScale, 0.3f, world->random.Range(0.5f, 2)); }
void MergeSlime::BigScale() {
	// Pushes the neighbours aside for a moment. Multiplying and later dividing lets overlapping
	// calls cancel out, where restoring a saved radius could keep a widened one.
	navMeshAgent->radius *= ShoveRadius;
	world->After(this, ShoveTime, [this] { navMeshAgent->radius /= ShoveRadius; });
	animator->Play("Pop");
}

// ---- Merging by itself

bool MergeSlime::CanAutoMerge() const {
	return canMerge_ && !IsHeld() && !partner_ && mergeLevel < MergeResCreateSO::Instance()->MaxSlimeLevel;
}
// This slime becomes the chaser. The link must be set on both sides, since Unpair reaches the
// other through it; callers check CanAutoMerge beforehand, as nothing here does.
void MergeSlime::AutoMerge(MergeSlime& toSlime) {
	for (auto [slime, other] : {std::pair(this, &toSlime), {&toSlime, this}}) {
		slime->partner_ = other;
		slime->isChaser_ = slime == this;
		slime->navMeshAgent->avoidancePriority = ChasePriority;
		slime->ShowFace(slime->charmFace);
	}
	navMeshAgent->speed = ChaseSpeed;
	navMeshAgent->avoidsOthers = false; // it runs right into the other's arms
}
void MergeSlime::Chase() {
	Vec3 goal = partner_->object->Position();
	if (Distance(object->Position(), goal) <= ChaseReach)
		farm_->Merge(*this, *partner_.Get());
	else
		navMeshAgent->SetDestination(goal);
}
// Frees both but sends only the other strolling; the callers here stop this one's agent
// themselves. isChaser_ may keep its old value, as it is read only together with partner_.
void MergeSlime::Unpair() {
	MergeSlime* other = std::exchange(partner_, nullptr);
	if (!other) return;
	other->partner_ = nullptr;
	other->GotoNextPlace();
}

void MergeSlime::VanishInto(Vec3 point) {
	Unpair();
	canMerge_ = false;
	// From here the tween alone moves it; the object is destroyed just as the tweens end.
	navMeshAgent->SetEnabled(false);
	mergeTipGo->SetActive(false);
	ShowOnly();
	world->tweens.Move(object, point, VanishTime);
	world->tweens.Scale(object, 0.2f, VanishTime).Ease(Ease::InQuad);
	world->Destroy(object, VanishTime);
}

// ---- In the player's hand

bool MergeSlime::OnPress() {
	entry_.Kill(true); // who is taken on his way in has arrived
	// Has to follow the kill above, whose completion sets canMerge_ for a slime that was still
	// walking in.
	if (!canMerge_) return false;
	Unpair();
	navMeshAgent->SetEnabled(false);
	ShowFace(bigFace);
	animator->SetBool("Held", true);
	Lift(SlimeLift, SlimeLiftTime);
	farm_->Guide().GuideDrag(*this);
	farm_->Touched(this);
	ShowSigns(false);
	Sound2D::PlayEffect("Audio/slime/merge_tap");
	return true;
}

void MergeSlime::OnCarry(Vec3 moved, float dt) {
	// The swing below divides by dt.
	if (dt <= 0) return;
	// Movement becomes a tilt about the axis across it: 0.1 m in 0.02 s is 5 m/s and gives 20
	// degrees, and from 7.5 m/s on it stays at 30.
	Vec3 trail = glm::clamp(Vec3(moved.z, 0, -moved.x) * (SwingPerSpeed / dt), -MaxSwing, MaxSwing);
	// The clamp keeps a frame longer than 1/14 s from swinging past the goal.
	swing_ = Lerp(swing_, trail, Clamp01(SwingEase * dt));
	object->SetRotation(RotateTowards(object->Rotation(), LookRotation(-Forward), TurnToPlayer * dt));
	// The swing is applied on top of the body's rotation, so it follows the world's axes while the
	// slime is still turning.
	modelTrans->SetRotation(Euler(swing_) * object->Rotation());
	Aim(TwinBelow());
}

// A twin below goes before the dustbin, and it is passed first, so the new slime appears where it
// stands. A slime of the player's top level is never offered for recycling, just put down.
void MergeSlime::OnRelease() {
	Aim(nullptr);
	farm_->Released();
	if (MergeSlime* twin = TwinBelow())
		farm_->Merge(*twin, *this);
	else if (mergeLevel != GameData::Instance()->GetMergeTopLevel() && IsOverDustbin())
		OfferRecycling();
	else
		FinishDragSlime();
}

MergeSlime* MergeSlime::TwinBelow() const {
	if (mergeLevel >= MergeResCreateSO::Instance()->MaxSlimeLevel) return nullptr;
	for (Collider* collider : Below(LayerMask_Player)) {
		auto* slime = collider->GetComponent<MergeSlime>();
		// The check for being held also rules out this slime itself, whose own collider may be
		// among those found.
		if (slime && slime->mergeLevel == mergeLevel && slime->canMerge_ && !slime->IsHeld()) return slime;
	}
	return nullptr;
}
bool MergeSlime::IsOverDustbin() const {
	auto below = Below(LayerMask_Enemy);
	// The bin is known by its object's name, so renaming that in the scene would end recycling.
	return !below.empty() && below[0]->object->Name() == "dustbinTrigger";
}

void MergeSlime::Aim(MergeSlime* twin) {
	// Called on every carried frame, so sound and highlight react only to a change of twin.
	if (twin == hitMergeSlime_.Get()) return;
	if (hitMergeSlime_) hitMergeSlime_->QuickTip(false);
	hitMergeSlime_ = twin;
	QuickTip(twin);
	if (!twin) return;
	twin->QuickTip(true);
	Sound2D::PlayEffect("Audio/UI/hover");
}
void MergeSlime::QuickTip(bool on) {
	Highlight(on, on ? EagerScale : SlimeScale);
	// The lit twin stands still, so it doesn't walk out from under the one that is carried.
	navMeshAgent->SetStopped(on);
	ShowSigns(!on && !IsHeld() && canMerge_);
	if (on && !IsHeld()) world->tweens.Rotate(object, LookRotation(-Forward), 0.15f);
	ShowFace(on || partner_ ? charmFace : IsHeld() ? bigFace : smallFace);
}

void MergeSlime::OfferRecycling() {
	// While the question is open it can't be picked up, merged or sent strolling. A yes leaves it
	// so; a no puts it down as usual.
	canMerge_ = false;
	farm_->RecyclePanel().ShowRecyclePanel(*this, [self = Ref<MergeSlime>(this)](bool yes) {
		// The slime may be gone by the time the answer comes.
		if (!self) return;
		if (yes) return self->farm_->Recycle(*self.Get());
		self->canMerge_ = true;
		self->FinishDragSlime();
	});
}

void MergeSlime::FinishDragSlime() {
	for (Collider* covered : Below(LayerMask_Collect)) // it stood before what the player meant
		if (auto* dropping = covered->GetComponent<SlimeShit>()) dropping->Collect();
	// Comes after the droppings are collected, which are looked for below the place of release,
	// and before GotoNextPlace switches the agent on.
	object->SetPosition(farm_->OnFloor(Flat(object->Position()), PutDownReach));
	swing_ = Vec3(0);
	modelTrans->SetLocalRotation(NoRotation);
	Lift(0, SlimeLiftTime);
	animator->SetBool("Held", false);
	ShowSigns(true);
	Sound2D::PlayEffect("Audio/slime/hop");
	GotoNextPlace();
	farm_->Guide().GuideTouch();
}

// ---- What it shows

void MergeSlime::ShowFace(const SceneObject* face) {
	for (SceneObject* one : {bigFace.Get(), smallFace.Get(), charmFace.Get()}) one->SetActive(one == face);
}

void MergeSlime::ShowSigns(bool shown) {
	// The emoji is put away at once, so it doesn't reappear by itself when the signs return.
	if (!shown) OnEmojiHidden();
	canvasGo->SetActive(shown);
}

void MergeSlime::ShowLevel(bool shown) {
	if (std::exchange(isLevelShow_, shown) == shown) return;
	Group* label = levelRootCanvasGroup;
	// An earlier fade-out would otherwise still switch the label off at its end, after it was
	// asked to show again.
	world->tweens.Kill(label);
	label->object->SetActive(true);
	label->FadeTo(shown, LabelFade).OnComplete([label, shown] { label->object->SetActive(shown); });
}

void MergeSlime::ShowEmoji(bool shown) {
	// The running timer is the record of whether emojis are on, so repeated calls change nothing.
	if (emojiTurns_.IsRunning() == shown) return;
	emojiTurns_.Kill();
	if (!shown) return emojiAnimator->SetTrigger("Hide");
	emojiAnimator->object->SetActive(true);
	NextEmoji();
	emojiTurns_ = world->tweens.Every(this, EmojiTime, [this] { NextEmoji(); });
}
void MergeSlime::NextEmoji() {
	TavroUtils::DisableAllChildren(*happyEmojiRootGo);
	TavroUtils::SetActive(TavroUtils::RandomList(happyEmojiRootGo->Children()), true);
	emojiAnimator->Play("Show");
}
void MergeSlime::OnEmojiHidden() { emojiAnimator->object->SetActive(false); }

void MergeSlime::ShowMergeTip(bool shown) {
	mergeTipGo->SetActive(shown);
	animator->SetBool("Eager", shown);
}
