/*
 * Keeps up to one current skill, one kept from an earlier body and one flood, and passes the
 * attack input to the current one. CreateReleaseSkill retires the old skill at once and asks for
 * the new template; Adopt installs it when it arrives, so in between there is no current skill.
 * Releasing skills report back here, which counts repeats for the damage reduction and fires the
 * kept skill or the flood. The request number ties each arriving template to the latest demand.
 */
#include "game/skills/release/ReleaseSkillControl.h"

#include "game/core/EventManager.h"
#include "game/core/ResMgr.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/input/JoystickControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/release/ReleaseSkillBase.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/ui/hud/ControlPanel.h"
#include "game/ui/hud/HudUI.h"

using namespace GameConstant;

REGISTER_DATA_ASSET(ReleaseDataControl)
REGISTER_COMPONENT(ReleaseSkillControl)

static constexpr int MostRepeatSteps = 3;

static bool IsSceneWithoutRelease() {
	const std::string& scene = World::Current()->ActiveScene();
	return scene == SCENE_MAINBASE || scene == SCENE_RACE;
}
// Takes the reference itself so that it is null afterwards; an empty one is fine.
static void DestroyRelease(Ref<ReleaseSkillBase>& skill) {
	if (skill) skill->DestroyReleaseAttack();
	skill = nullptr;
}

ReleaseDataControl* ReleaseDataControl::Instance() { return ResMgr::Load<ReleaseDataControl>("Config/ReleaseDataControl"); }
std::string ReleaseDataControl::GetRandomReleasePrefab() const {
	return ReleaseSkillControl::PathOf(TavroUtils::RandomList(randomReleaseRoleTypeList));
}

// ---- Which skill there is

std::string ReleaseSkillControl::PathOf(RoleType role, int skinNo) {
	return "Prefabs/Weapon/ReleaseSkill/Release_" + ToText(role) + "_" + std::to_string(skinNo);
}
ReleaseSkillBase* ReleaseSkillControl::Current() { return Instance() ? Instance()->releaseSkill_.Get() : nullptr; }

/// Each scene has a bus of its own.
void ReleaseSkillControl::ListenAnew() {
	// The old listener is dropped first, so calling this for each new skill in one scene does not
	// apply the ratio twice.
	EventManager::StopListening(EVENT_RELEASE_FAST_CHARGE, this);
	EventManager::StartListening(EVENT_RELEASE_FAST_CHARGE, this, [this](float ratio) {
		if (releaseSkill_) releaseSkill_->ReduceNextChargeTime(ratio);
	});
}

void ReleaseSkillControl::InitGush() {
	// Set when the load is asked for, not when it is done, so further bodies taken meanwhile do
	// not load a second flood.
	if (std::exchange(gushRequested_, true)) return;
	ResMgr::InstantiatePrefab("Prefabs/Weapon/ReleaseSkill/Release_Shit", object, [self = Ref(this)](SceneObject* made) {
		if (!self || !made) return;
		self->gushSkill_ = made->GetComponent<ReleaseSkillBase>();
		if (self->gushSkill_) self->gushSkill_->InitReleaseSkill(nullptr);
	});
}

void ReleaseSkillControl::CreateReleaseSkill(RoleType role, HudUI* hudUI) {
	ReleaseSkillControl* self = Instance();
	if (!self || IsSceneWithoutRelease() || !(self->isLent || GeneDataControl::HaveGene(GeneType::UnlockRelease))) return;
	self->ListenAnew();
	self->InitGush();
	self->RetireCurrent(role);
	self->currentRoleType_ = role;
	std::string path = PathOf(role, role == RoleType::Goobin ? GameData::Instance()->GetSlimeSkinNo() : 1);
	// Only the template is swapped: currentRoleType_ stays the body's own, and Adopt gives that
	// role to the skill.
	if (role != RoleType::Goobin && TheRun().HaveEffect(ItemEffectType::DarkTransformer))
		path = ReleaseDataControl::Instance()->GetRandomReleasePrefab();
	ResMgr::InstantiatePrefab(
	    path, self->object, [self = Ref(self), bar = Ref(hudUI), request = ++self->lastRequest_](SceneObject* made) {
		    if (!self) return;
		    // If the body changes twice quickly, requests 5 and 6 are both under way; number 5 no
		    // longer matches and its object is destroyed, whichever arrives first.
		    request == self->lastRequest_ ? self->Adopt(made, bar) : self->world->Destroy(made);
	    });
}

/// With the insurance a body's skill is kept, until the next body's takes its place or its own role comes again.
void ReleaseSkillControl::RetireCurrent(RoleType next) {
	bool insured = DifficultDataControl::HaveInsure(InsuranceType::DoubleChargeSkill);
	// Insured, going from role A to the slime and then to B: A's skill is kept at the first change
	// and survives the second, since the slime's is never kept. B then fires A's too.
	if (insured && releaseSkill_ && releaseSkill_->roleType != RoleType::Goobin) {
		DestroyRelease(lastReleaseSkill_);
		if (releaseSkill_->CanBeKept()) {
			// Must be done while it is still in charge: it resets the bar and the run's charge
			// states, which nobody would do for it later.
			releaseSkill_->EndCharge();
			releaseSkill_->IsCurrentSkill = false;
			lastReleaseSkill_ = std::exchange(releaseSkill_, nullptr);
		}
	}
	// Comes after the move above, so going from A to A again first keeps A's skill and then
	// destroys it here.
	if (lastReleaseSkill_ && (!insured || lastReleaseSkill_->roleType == next)) DestroyRelease(lastReleaseSkill_);
	// Finds null if the skill was moved to the kept place; otherwise the skill could not be kept
	// and goes.
	DestroyRelease(releaseSkill_);
}

void ReleaseSkillControl::Adopt(SceneObject* made, HudUI* hudUI) {
	releaseSkill_ = made ? made->GetComponent<ReleaseSkillBase>() : nullptr;
	if (auto* panel = ControlPanel::Instance()) releaseSkill_ ? panel->ShowCharge() : panel->HideCharge();
	if (!releaseSkill_) return world->Destroy(made);
	releaseSkill_->roleType = currentRoleType_;
	releaseSkill_->InitReleaseSkill(hudUI);
	// A press made while the template was loading found no current skill, so it is caught up on
	// here.
	if (auto* stick = JoystickControl::Instance(); stick && stick->IsAttackPress) Charge();
}

void ReleaseSkillControl::Reset() {
	ReleaseSkillControl* self = Instance();
	self->releasedName_.clear();
	self->sameCount_ = 0;
	// Makes skill templates still on the way stale, so that they are destroyed on arrival.
	self->lastRequest_++;
	DestroyRelease(self->lastReleaseSkill_);
	DestroyRelease(self->releaseSkill_);
	DestroyRelease(self->gushSkill_);
	self->gushRequested_ = false;
}

// ---- The attack input

void ReleaseSkillControl::Charge() {
	// The scene is tested here too, because a skill can outlive the scene in which it was made.
	if (Current() && !IsSceneWithoutRelease()) Current()->Charge();
}
void ReleaseSkillControl::StopCharge() {
	if (Current()) Current()->StopCharge();
}
void ReleaseSkillControl::EndCharge() {
	if (Current()) Current()->EndCharge();
}

// ---- Releases

bool ReleaseSkillControl::CheckAutoRelease() const {
	if (currentRoleType_ == RoleType::Goobin && DifficultDataControl::HaveInsure(InsuranceType::NoPossessBonus)) return true;
	return TheRun().HaveEffect(ItemEffectType::EffectAutoCharge) || TheRun().HaveConsumeEffect(ItemEffectType::EffectAutoCharge);
}

// Tells skills apart by the name of their object. The first release gives 0, the second in a row
// 1, and another name starts over.
void ReleaseSkillControl::RecordSkillRelease(const ReleaseSkillBase& skill) {
	sameCount_ = skill.object->Name() == releasedName_ ? sameCount_ + 1 : 0;
	releasedName_ = skill.object->Name();
}

float ReleaseSkillControl::CalculateReleaseDamageReduce() {
	const ReleaseSkillControl* self = Instance();
	if (self->currentRoleType_ == RoleType::Goobin) return 0;
	// The first two releases in a row cost nothing. With a step of 0.1 the third loses 0.1, the
	// fourth 0.2, and from the fifth on it stays at 0.3.
	int steps = std::clamp(self->sameCount_ - 1, 0, MostRepeatSteps);
	return DifficultDataControl::GetDifficultValue(DifficultType::ChargeSkillReduce) * float(steps) +
	    (self->lastReleaseSkill_ ? DifficultDataControl::GetInsureValue(InsuranceType::DoubleChargeSkill) : 0);
}

void ReleaseSkillControl::ReleaseLastSkill() {
	// As the slime the kept skill stays silent, but is not lost: it can fire again with the next
	// body.
	if (currentRoleType_ != RoleType::Goobin && lastReleaseSkill_) lastReleaseSkill_->ReleaseAttack();
}
void ReleaseSkillControl::ReleaseGush() {
	if (gushSkill_) gushSkill_->ReleaseAttack();
}
