// Small components beside a ParticleEffect, for templates to use.
#include <cmath>

#include "engine/core/World.h"
#include "engine/render/Particles.h"

/// Gives an emitter as many particles as fit the disc that its scale makes of it.
class ParticleEmissionControl : public Component {
	COMPONENT(ParticleEmissionControl, Component)

	void OnStart() override {
		constexpr float Density = 33; // a square metre
		constexpr int Renewal = 10; // s in which all are thrown
		auto* effect = GetComponent<ParticleEffect>();
		if (!effect) return LogError(object->Path() + ": needs particles beside it");
		float radius = object->WorldScale().x / 2;
		effect->most = int(std::nearbyint(Pi * radius * radius * Density));
		effect->rate = float(effect->most / Renewal);
	}
};
REGISTER_COMPONENT(ParticleEmissionControl)

/// Gives all emitters of one effect the same chance, so that a glow can fly along with its spark.
class ParticleSystemRandomSeed : public Component {
	COMPONENT(ParticleSystemRandomSeed, Component)

	void OnCreate() override {
		auto seed = unsigned(world->random.Inclusive(1, 49999));
		for (ParticleEffect* effect : object->GetAllInChildren<ParticleEffect>()) {
			effect->Clear();
			effect->SetSeed(seed);
			effect->playOnEnable = true;
			effect->Play(); // for one that is switched on already
		}
	}
};
REGISTER_COMPONENT(ParticleSystemRandomSeed)

/// Pulls particles towards a target, the harder the older they are.
class ParticleSystemTarget : public Component {
	COMPONENT(ParticleSystemTarget, Component)

	float Speed = 1; // with 1 they arrive when they are a second old
	float SpeedSmoothness = 1; // the power of their age: more starts slower
	Ref<SceneObject> Target;
	FIELDS(Speed, SpeedSmoothness, Target)

	void OnUpdate(float dt) override {
		constexpr float PullRate = 60; // times a second
		auto* effect = Target ? GetComponent<ParticleEffect>() : nullptr;
		if (!effect) return;
		Vec3 goal = effect->local ? object->ToLocal(Target->Position()) : Target->Position();
		for (ParticleEffect::Particle& p : effect->Particles()) {
			float pull = Clamp01(std::pow(p.age, SpeedSmoothness) * Speed);
			p.place = Lerp(goal, p.place, std::pow(1 - pull, dt * PullRate));
		}
	}
};
REGISTER_COMPONENT(ParticleSystemTarget)
