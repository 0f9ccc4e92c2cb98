/*
 * Keeps the party together: it tracks which body the player steers, leads the followers along its
 * trail, carries rescued slimes between scenes, and works out the player's damage. Each physics
 * step that moves the leader puts a point at the front of `followPos_`, and followers walk to
 * points further back or take a place in the `FollowGroup`. Rescued levels go from
 * `m_savedHostageSlime` into a saved text, from there to followers in the home base, and at last
 * into the farm's list. `creditedLevels_` links the last two steps, so that a slime already handed
 * over as a saved level isn't counted again when its model leaves.
 */
#include "game/actors/PlayerContainer.h"

#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/render/Camera.h"
#include "engine/sound/Sound.h"
#include "game/actors/PropHolder.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/actors/companions/PlayerFollowGroup.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/SceneInstance.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/PatrolPath.h"
#include "game/farm/rules/MergeGameData.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/WingControl.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/ui/hud/ResFlyTipTime.h"
#include "game/ui/widgets/ResFlyTip.h"

using namespace GameConstant;

REGISTER_COMPONENT(PlayerContainer)

namespace {
constexpr const char* KEY_HOSTAGE_INFO = "HOSTAGE_LEVEL_INFO";
constexpr float FarDistance = 20, NearDistance = 5; // m from and up to which the distance bonuses are full
} // namespace

/// Of the slimes that were rescued and are not on the farm yet.
static std::vector<int> SavedLevels() {
	// The text holds levels with a comma after each, as "3,5,". A last level without a comma is
	// read too, since the end of the text stands in for it, and pieces that don't give a number
	// above 0 are dropped.
	std::vector<int> levels;
	std::string text = GamePlayerPrefs::GetString(KEY_HOSTAGE_INFO, "");
	for (size_t at = 0; at < text.size();) {
		size_t comma = std::min(text.find(',', at), text.size());
		if (int level = std::atoi(text.substr(at, comma - at).c_str()); level > 0) levels.push_back(level);
		at = comma + 1;
	}
	return levels;
}

PlayerContainer* PlayerContainer::Instance() { return SceneInstance<PlayerContainer>(); }

void PlayerContainer::OnCreate() {
	IsPlayerDebug = IsAttackDisable = false;
	audioListener_ = world->Create("AudioListener", object);
	audioListener_->AddComponent<AudioListener>();
	// With the defaults this makes 10 * 30 + 1 = 301 points. The trail must not be empty, because
	// `GetSkillFollowPos` takes the size less one.
	followPos_.assign(size_t(separeteTime * maxFollowerCount + 1), Vec3(0));
	TheRun().ClearItem();
	TheRun().OnPossessionTime.Add(this, [this](float seconds) {
		if (!SlavePlayer) return;
		SlavePlayer->AddAttachDuration(std::ceil(seconds));
		ResFlyTipTime::Show(int(seconds));
	});
	TheRun().OnExtraCoin.Add(this, [](int gold) { ResFlyTip::AddResTip(GameConstant::ResType::Gold, gold); });
	// The flag is only ever raised here: `|=` keeps a recalculation that something else has asked
	// for, even when no condition depends on coins.
	EventManager::StartListening(
	    EVENT_TEMP_RESOURCE_UPDATE, this, [] { TheRun().IsStatDirty |= TheRun().HaveCondition(ConditionType::CalcCoinChange); });
	TheRun().OnLoadPartner.Add(this, &PlayerContainer::LoadPartner);
	FollowGroup = world->Find<PlayerFollowGroup>(true);
}

void PlayerContainer::OnStart() {
	if (world->ActiveScene() == SCENE_MAINBASE) ReleaseSkillControl::Reset();
	// Until here the trail lies at the world's origin; it is moved to the slime before any
	// follower is loaded.
	if (MasterPlayer) ResetFollowerPos(MasterPlayer->object->Position());
	LoadFollower(SavedLevels());
	WingControl::LoadWing();
}

void PlayerContainer::SetControlledPlayerTrans(SceneObject* body) {
	controlledPlayerTrans_ = body;
	if (virtualCamera) virtualCamera->Follow(body);
}

// Waits until the take-over under way is complete. The enemy may be gone by then, hence the `Ref`
// and the second look at it. `TakeBody` then chooses anew between jump and swallow, as
// `SlavePlayer` may have changed meanwhile.
Task PlayerContainer::TakeNext(Ref<EnemyBase> enemy) {
	co_await Until([this] { return ControlledPlayerBase->IsControl; });
	if (enemy) TakeBody(*enemy);
}
void PlayerContainer::TakeBody(EnemyBase& enemy) {
	if (!ControlledPlayerBase->IsControl) { // he is still on his way into another
		Run(TakeNext(&enemy));
		return;
	}
	if (SlavePlayer) return SlavePlayer->ChangeControlSlave(&enemy);
	// `Swallow` has no parameter, so its target must be set first.
	MasterPlayer->mCurrentSwallowTarget = &enemy;
	MasterPlayer->Swallow();
}

void PlayerContainer::OnUpdate(float) {
	if (GameManager::IsGamePause()) return;
	// The two conditions are opposites and are set together, so that exactly one of them holds
	// after each unpaused frame.
	TheRun().SetWhenConditionState(ConditionType::WhenPossess, IsControlled());
	TheRun().SetWhenConditionState(ConditionType::WhenNoPossess, !IsControlled());
}

// ---- The trail

void PlayerContainer::OnPhysicsStep(float) {
	PlayerBase* leader = SlavePlayer ? SlavePlayer.Get() : MasterPlayer.Get();
	if (GameManager::IsGamePause() || !leader) return;
	Vec3 p = leader->object->Position();
	audioListener_->SetPosition(p);
	// Steps under 0.00001 m (the limit is squared) leave no point. While the leader stands still
	// the trail therefore stays as it is, and the followers keep their spacing instead of closing
	// up on him.
	if (SqrDistance(Flat(p), prevPos_) >= 1e-10f) {
		followPos_.insert(followPos_.begin(), Flat(p));
		// At most one point goes for each that comes, so the trail never shrinks. With 2 followers
		// the limit is 30, and the 301 points of the start stay 301; with 30 followers it is 310,
		// and the trail grows to 311 points and stays there.
		if (int(followPos_.size()) - 1 > std::max(5, separeteTime * (GetFollowerNumber() + 1))) followPos_.pop_back();
		prevPos_ = Flat(p);
	}
	if (FollowGroup && controlledPlayerTrans_ && !GameManager::IsOver()) FollowGroup->SetPos(controlledPlayerTrans_->Position());
	for (size_t i = 0; i < m_followItems.size(); i++) {
		// Point 0 is the leader's own place. With the default spacing the first follower heads for
		// point 10 and the second for point 20; once one lies beyond the trail, so do all after
		// it.
		size_t point = (i + 1) * size_t(separeteTime);
		if (point >= followPos_.size()) break;
		HostageSlime* follower = m_followItems[i];
		// A follower that is gone keeps its slot here, so those behind it don't move up.
		if (!follower) continue;
		if (follower->NormalFollow)
			follower->MoveTo(followPos_[point]);
		else if (FollowGroup)
			follower->SetTargetPos(FollowGroup->GetPos(int(i)));
	}
}

// An index beyond the trail gets its oldest point.
Vec3 PlayerContainer::GetSkillFollowPos(int index) const {
	return followPos_[std::min(size_t(separeteTime * (index + 1)), followPos_.size() - 1)];
}

void PlayerContainer::ResetFollowerPos(Vec3 pos) {
	// The group has to move first, since the places read from it below depend on where it is.
	if (FollowGroup) FollowGroup->SetPos(pos);
	std::fill(followPos_.begin(), followPos_.end(), pos);
	for (size_t i = 0; i < m_followItems.size(); i++) {
		HostageSlime* follower = m_followItems[i];
		if (!follower) continue;
		if (follower->NormalFollow)
			follower->PlaceTo(pos);
		else if (FollowGroup)
			follower->PlacePos(FollowGroup->GetPos(int(i)));
	}
}

// ---- Followers

void PlayerContainer::AddFollower(HostageSlime* follower) {
	// Adding a follower twice would give it two places on the trail.
	if (std::find(m_followItems.begin(), m_followItems.end(), follower) != m_followItems.end()) return;
	follower->object->SetParent(object);
	m_followItems.push_back(follower);
}
// Takes it off the list only; its object lives on, as the walk to the farm needs.
void PlayerContainer::RemoveFollower(HostageSlime* follower) {
	std::erase_if(m_followItems, [&](auto& f) { return f.Get() == follower; });
}
void PlayerContainer::RemoveFollowerByChange(int index) {
	if (index < 0 || index >= GetFollowerNumber()) return;
	// This copy keeps hold of the follower after its slot is erased. If the follower is already
	// gone, losing the slot is all that happens.
	Ref<HostageSlime> follower = m_followItems[size_t(index)];
	m_followItems.erase(m_followItems.begin() + index);
	if (!follower) return;
	TheRun().RemoveHostageSlime(follower);
	world->Destroy(follower->object);
}
bool PlayerContainer::PartnerShield() {
	// Slots of followers that are gone are cleared first, so that `front` is a living one and an
	// empty list really means that nobody can help.
	std::erase_if(m_followItems, [](auto& f) { return !f; });
	if (m_followItems.empty()) return false;
	HostageSlime* first = m_followItems.front();
	m_followItems.erase(m_followItems.begin());
	first->PartnerShield();
	return true;
}

void PlayerContainer::ScaleHideFollower() {
	for (auto& f : m_followItems)
		if (f) {
			f->ScaleTo(0);
			f->SetNavmeshEnable(false);
		}
}
void PlayerContainer::ScaleShowFollower() {
	// They are gathered at the steered body while still hidden, before they grow and return to the
	// navmesh.
	if (controlledPlayerTrans_) ResetFollowerPos(controlledPlayerTrans_->Position());
	for (auto& f : m_followItems)
		if (f) {
			f->ScaleTo(f->OwnScale());
			f->SetNavmeshEnable(true);
		}
}

// ---- What is kept of them between scenes

void PlayerContainer::SaveFollower() {
	std::string text = GamePlayerPrefs::GetString(KEY_HOSTAGE_INFO, "");
	// Emptying the pocket while reading it keeps a second call from storing the same slimes again.
	// Their levels are appended to what is saved: "3," and a pocket of 5 and 2 give "3,5,2,".
	std::vector<int> rescued = std::exchange(m_savedHostageSlime, {});
	for (int level : rescued) text += std::to_string(level) + ",";
	GamePlayerPrefs::SetString(KEY_HOSTAGE_INFO, text, true);
	// Passes just the new ones, because `OnStart` has loaded those that were saved before.
	LoadFollower(rescued); // a stage may be given up there
}
void PlayerContainer::ClearFollower() { GamePlayerPrefs::SetString(KEY_HOSTAGE_INFO, "", true); }

void PlayerContainer::LoadFollower(const std::vector<int>& levels) {
	if (world->ActiveScene() != SCENE_MAINBASE || !MasterPlayer) return;
	for (int level : levels)
		HostageBase::LoadFollowHostage(HostageBase::HostageType::normal, MasterPlayer->object->Position(), level);
}

// `weapon` must not be null, though its type may be `None`: such a partner joins the run's list
// but takes up nothing. Its level goes into the pocket as well, so `SaveFollower` sends it home
// like a rescued slime.
void PlayerContainer::LoadPartner(int slimeLevel, const WeaponDataSO* weapon, int weaponLevel) {
	Vec3 here = controlledPlayerTrans_ ? controlledPlayerTrans_->Position() : object->Position();
	auto* slime =
	    SceneObject::As<HostageSlime>(HostageBase::LoadFollowHostage(HostageBase::HostageType::normal, here, slimeLevel));
	if (!slime) return;
	TheRun().AddWeapon(slime, weapon, weaponLevel, slimeLevel);
	AddSavedHostageSlime(slimeLevel);
	if (weapon->weaponType != LootObject::None) slime->TakeUpWeapon(weapon->weaponType, weaponLevel);
}

/// Credits the farm with every saved follower, whether or not its model has come yet.
void PlayerContainer::MoveSavedToFarm() {
	MergeGameData& pocket = GameData::Instance()->GetMergeInPocketData();
	for (int level : SavedLevels()) {
		pocket.slimeLevelList.push_back(level);
		// Noted for `DismissFarmSlimes`, which would otherwise add the same slime once more when
		// its model walks off.
		creditedLevels_.push_back(level);
	}
	pocket.SaveData();
	ClearFollower();
}

/// Those without a weapon follow no longer. The farm gets each that it was not credited with already.
std::vector<HostageSlime*> PlayerContainer::DismissFarmSlimes() {
	// Gathered in a list of their own first, since `RemoveFollower` changes `m_followItems` and
	// would upset a loop over it.
	std::vector<HostageSlime*> leaving;
	for (auto& f : m_followItems)
		if (f && f->hostageType == HostageBase::HostageType::normal) leaving.push_back(f);
	MergeGameData& pocket = GameData::Instance()->GetMergeInPocketData();
	for (HostageSlime* f : leaving) {
		RemoveFollower(f);
		// One credit covers one slime. With a single credit for level 3 and two leaving slimes of
		// that level, the first uses it up and the second is added to the farm's list.
		if (auto credit = std::ranges::find(creditedLevels_, f->SlimeLevel); credit != creditedLevels_.end())
			creditedLevels_.erase(credit);
		else
			pocket.slimeLevelList.push_back(f->SlimeLevel);
	}
	if (!leaving.empty()) pocket.SaveData();
	return leaving;
}

void PlayerContainer::SendFollowerToMerge(PatrolPath* path) {
	if (!SavedLevels().empty()) MoveSavedToFarm();
	for (HostageSlime* f : DismissFarmSlimes()) f->MoveWithPatrol(path, 0);
}

// Runs on the world, so the task can outlast the party; that is why it takes a `Ref` to it and its
// own copy of the paths.
void PlayerContainer::SendFollowerToMerge(std::vector<Ref<PatrolPath>> paths) {
	world->Run(SendAlongPaths(this, std::move(paths)));
}

Task PlayerContainer::SendAlongPaths(Ref<PlayerContainer> self, std::vector<Ref<PatrolPath>> paths) {
	// The farm is credited before the wait, so leaving the scene in that half second costs no
	// saved slime. Models that arrive during the wait still set out with the others.
	self->MoveSavedToFarm();
	co_await Seconds(0.5);
	// Without paths there is nothing to pick from, and the slimes go on following.
	if (!self || paths.empty()) co_return;
	for (HostageSlime* f : self->DismissFarmSlimes()) {
		f->MoveWithPatrol(self->world->random.Pick(paths), 1 + 2 * self->world->random.Value());
		if (f->animator) f->animator->SetTrigger("AutoMove");
	}
}

// ---- Damage

float PlayerContainer::CalculateDistanceDmg(const SceneObject* target) {
	// The item effects are looked up once a frame, however many hits ask for them. An effect
	// gained after the first question counts from the next frame.
	if (calculationFrame_ != world->time.frame) {
		calculationFrame_ = world->time.frame;
		haveNear_ = TheRun().HaveEffect(ItemEffectType::EffectNear);
		haveFar_ = TheRun().HaveEffect(ItemEffectType::EffectFar);
	}
	if ((!haveNear_ && !haveFar_) || !controlledPlayerTrans_) return 0;
	float d = Distance(controlledPlayerTrans_->Position(), target->Position()), bonus = 0;
	// Near gives 0.3 up to 5 m and falls by 0.02 a metre, to 0.2 at 10 m and 0 at 20 m. Far gives
	// 0.2 from 20 m on and is down to 0 at 10 m.
	if (haveNear_) bonus += 0.3f - 0.02f * std::max(0.0f, d - NearDistance);
	if (haveFar_) bonus += 0.2f - 0.02f * std::max(0.0f, FarDistance - d);
	// The sum is kept from going below 0, not each part. With both effects a negative part
	// therefore lowers the other: at 5 m it is 0.3 - 0.1 = 0.2, and it stays 0.2 up to 20 m.
	return std::max(0.0f, bonus);
}

float PlayerContainer::PossessBonus(bool bySlime) const {
	if (!bySlime) return defaultPossessBonusDamage + TheRun().GetEffectValue(ItemEffectType::EffectPossessDamageBonus);
	return DifficultDataControl::HaveInsure(InsuranceType::NoPossessBonus)
	    ? DifficultDataControl::GetInsureValue(InsuranceType::NoPossessBonus)
	    : 0;
}

int PlayerContainer::MasterDamage(float baseDamage, float ratio, bool bySlime, float extraBonus) const {
	double bonus = MasterPlayer ? MasterPlayer->DamageBonus : 0;
	// Item bonuses and `extraBonus` add up with each other; the other groups multiply. A base of
	// 100 with a `DamageBonus` of 0.2, ratio 1, items at 0.1 and a body's 0.15 gives 120 * 1.1 *
	// 1.15 = 151.8 before rounding, if no gene helps.
	return CeilMul((bonus * baseDamage + baseDamage) * ratio * (1 + TheRun().GetPropBonus(PropType::AttackDamage) + extraBonus),
	    (1.0 + PossessBonus(bySlime)) * (1.0 + GeneDataControl::GetGeneValue(GeneType::DamageBonus)));
}

double PlayerContainer::ImpactDamage(int baseDamage) const {
	// Leaves out `defaultPossessBonusDamage` and the insurance, but counts the possession effect
	// of items in or out of a body. The product is returned unrounded, for the caller to round.
	double bought = (1.0 + TheRun().GetPropBonus(PropType::AttackDamage)) *
	    (1.0 + TheRun().GetEffectValue(ItemEffectType::EffectPossessDamageBonus)) *
	    (1.0 + GeneDataControl::GetGeneValue(GeneType::DamageBonus));
	return bought * CeilMul(1 + (MasterPlayer ? MasterPlayer->DamageBonus : 0), baseDamage);
}

int PlayerContainer::CalculateMasterDmg(float damageRatio, float extraBonus) {
	if (!MasterPlayer) return 0;
	// The attack value is the slime's even while a body fights; the body matters only for
	// `PossessBonus`. With no steered body at all, the hit counts as a body's.
	int attack = MasterPlayer->propHolder->GetPropValueInt(PropType::AttackDamage, 1, 1);
	return MasterDamage(float(attack), damageRatio, ControlledPlayerBase && ControlledPlayerBase->IsMaster(), extraBonus);
}
