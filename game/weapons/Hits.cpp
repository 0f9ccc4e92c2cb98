#include "game/weapons/Hits.h"

#include <algorithm>
#include <limits>
#include <unordered_map>

#include "engine/anim/Feedback.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/Particles.h"
#include "game/actors/ActorBase.h"
#include "game/core/PoolManager.h"
#include "game/core/sound/Sound3D.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/effects/Building.h"

using namespace GameConstant;

namespace {
constexpr float BlastSoundGap = 0.01f, BlastShakeGap = 0.2f; // s
constexpr float BlastShake = 0.4f; // m
} // namespace

bool IsActorLayer(int layer) {
	return layer == LayerMask_Player || layer == LayerMask_Enemy || layer == LayerMask_HypnotizedEnemy;
}
ActorBase* FindVictim(const Collider& collider) {
	return IsActorLayer(collider.object->Layer()) ? FindReceiver(collider) : nullptr;
}

static Building* WholeBuildingOf(const Collider& collider) {
	return collider.object->Layer() == LayerMask_Breakable ? collider.object->GetInParents<Building>() : nullptr;
}
void BreakScenery(const Collider& collider, Vec3 origin, float radius, Vec3 direction, float reach) {
	if (Building* building = WholeBuildingOf(collider))
		building->ChangeToPartBuildingWithRayCast(origin, radius, Normalized(direction), reach);
	else if (auto* piece = collider.GetComponent<ShatterPart>())
		piece->HitByRaycast(origin, Normalized(direction));
}
void SwingAtScenery(const Collider& struck, Vec3 from) {
	constexpr float Width = 2; // m to each side
	BreakScenery(struck, from, Width, struck.object->Position() - from);
}
void HideBreakable(const Collider& collider) {
	if (Building* building = WholeBuildingOf(collider); building && building->EasyBreak) building->ChangeToPartBuilding();
}

// ---- Effects

/// On an effect that is shown very often and throws all it has at once, such as the sparks of a hit: one object serves
/// the whole scene, going from place to place. Its particles must be neither `local` nor bound to a `floor`.
class SharedBurst : public Component {
	COMPONENT(SharedBurst, Component)

public:
	struct ByPath : std::unordered_map<std::string, Ref<SharedBurst>> {};

	void ThrowAt(const Pose& pose) {
		object->SetPose(pose);
		for (auto& effect : effects_)
			for (const ParticleEffect::Burst& burst : effect->bursts) effect->Emit(burst.count);
	}

private:
	void OnCreate() override {
		for (ParticleEffect* effect : object->GetAllInChildren<ParticleEffect>()) {
			effect->playOnEnable = false;
			effect->most *= overlapping;
			effects_.push_back(effect);
		}
	}

	int overlapping = 50; // showings for which it has room, each with the effect's `most`
	FIELDS(overlapping)
	std::vector<Ref<ParticleEffect>> effects_;
};
REGISTER_COMPONENT(SharedBurst)

SceneObject* ShowEffect(const std::string& path, const Pose& pose, SceneObject* parent) {
	if (path.empty()) return nullptr;
	Ref<SharedBurst>& shared = World::Current()->Get<SharedBurst::ByPath>()[path];
	SceneObject* effect = shared ? nullptr : PoolManager::CreatePool(path, parent);
	if (effect && (shared = effect->GetComponent<SharedBurst>())) effect->SetParent(nullptr);
	if (shared) shared->ThrowAt(pose);
	if (shared || !effect) return nullptr;
	effect->SetPose(pose);
	effect->SetLocalScale(Vec3(1)); // it may have hung on somebody who was squashed just then
	if (auto* feedback = effect->GetComponent<Feedback>()) feedback->Play();
	return effect;
}

// ---- Not the same one again

bool HitGate::Pass(const ActorBase& target, double now, float interval) {
	auto known = std::ranges::find(struck_, target.Id(), &Struck::target);
	double at = now;
	if (known != struck_.end()) {
		if (now - known->at <= interval) return false;
		// Whoever stays is struck as often as the interval says, though frames seldom fall on its end. Who comes back later
		// owes nothing for the time between.
		constexpr float LongestLook = 0.15f; // s from one look at who is there to the next
		if (double due = known->at + double(interval); interval > 0 && now - due < LongestLook) at = due;
		struck_.erase(known);
	}
	struck_.push_back({target.Id(), at});
	return true;
}
bool HitGate::PassOnce(const ActorBase& target) { return Pass(target, 0, std::numeric_limits<float>::infinity()); }
bool HitGate::Knows(const ActorBase& target) const {
	return std::ranges::find(struck_, target.Id(), &Struck::target) != struck_.end();
}
bool HitGate::IsLast(const ActorBase& target) const { return !struck_.empty() && struck_.back().target == target.Id(); }

// ---- Volleys

Quat Spread::Turn(int index, Random& random) const {
	auto within = [&](float most) { return most == 0 ? 0 : random.Range(-most, most); };
	Vec3 angles{0, 0, 0};
	if (!even)
		angles = {within(cone.y), within(cone.x), 0};
	else if (count > 1 && cone.x == 360)
		angles.y = 360 / float(count) * float(index - 1);
	else if (count > 1)
		angles.y = cone.x / float(count - 1) * float(index) - cone.x / 2;
	return Euler(angles) * Euler({0, within(error), 0});
}

// ---- Blasts

void ShakeCamera() {
	if (GameData::CurrentGameType() != GameType::Potato && TavroUtils::CanClick("impulse", BlastShakeGap))
		World::Current()->Get<Cameras>().Push(-Up * BlastShake);
}

static void ShowBlast(const Explosion& blast) {
	if (SceneObject* shown = ShowEffect(blast.effect, {Flat(blast.center), NoRotation}))
		shown->SetLocalScale(Vec3(blast.effectScale));
	if (!blast.sound.empty() && TavroUtils::CanClick(blast.sound + "explosion", BlastSoundGap))
		Sound3D::PlayEffect(blast.center, blast.sound);
	if (blast.shakes && !blast.hit.isSmallWeapon) ShakeCamera();
}

void Explosion::GoOff() const {
	World& world = *World::Current();
	ShowBlast(*this);
	HitGate struck;
	for (Collider* collider : world.Get<Physics>().OverlapSphere(center, radius, layers)) {
		if (!collider->IsActive()) continue; // an earlier blow took it away
		ActorBase* actor = FindVictim(*collider);
		if (!actor) {
			BreakScenery(*collider, center, radius, (collider->object->Position() - center) * (scattersRubble ? 1.0f : -1.0f));
			continue;
		}
		if ((spares && spares(*actor)) || !struck.PassOnce(*actor)) continue;
		DamageInfo d = hit;
		if (shareOfMaxHp > 0) d.dmg = int(float(actor->MaxHp) * shareOfMaxHp);
		d.hitPoint = center;
		d.damageType = DamageType::Explosion;
		d.direction = Normalized(collider->object->Position() - center) * (pushesInwards ? -1.0f : 1.0f);
		actor->TakeDamage(std::move(d));
	}
}
