/*
 * Runs particle effects on the CPU. An effect enters the list of playing ones through Enlist, and
 * Animate then steps it each frame: throw new particles, move them, look for hits. Play, Stop and
 * Clear reach the effects in the children too, while Begin, Throw and Emit concern one effect. An
 * effect leaves the list when it is disabled, or once nothing is alive and its end has been told.
 */
#include "engine/render/Particles.h"

#include <algorithm>
#include <cmath>

#include "engine/physics/Physics.h"

REGISTER_COMPONENT(ParticleEffect)

void ParticleSystems::Animate(float scaledDt, float realDt) {
	playing_.EachFetching(
	    [](ParticleEffect& e) { return e.particles_.data(); }, [&](ParticleEffect* e) { e->Step(e->real ? realDt : scaledDt); });
}

// ---- Play and stop

std::vector<ParticleEffect*> ParticleEffect::Family() const { return object->GetAllInChildren<ParticleEffect>(); }

void ParticleEffect::OnEnable() {
	if (playOnEnable) Begin();
}
void ParticleEffect::OnDisable() {
	// Clearing untold_ too means that switching off is not reported as having stopped.
	throwing_ = untold_ = false;
	particles_.clear();
	if (listed_) world->Get<ParticleSystems>().playing_.Remove(this);
	listed_ = false;
}

void ParticleEffect::Begin() {
	if (!IsActive()) return;
	throwing_ = untold_ = true;
	// Time starts below zero, and Throw emits nothing until it gets there.
	time_ = -delay;
	owed_ = 0;
	Enlist();
}
void ParticleEffect::Enlist() {
	auto& all = world->Get<ParticleSystems>();
	// Without a seed of its own an effect takes the next number each time, so two effects started
	// together differ.
	if (!seeded_) random_.Seed(++all.seed_);
	if (!std::exchange(listed_, true)) all.playing_.Add(this);
}
void ParticleEffect::Play() {
	for (ParticleEffect* e : Family()) e->Begin();
}
void ParticleEffect::Stop() {
	for (ParticleEffect* e : Family()) e->throwing_ = false;
}
void ParticleEffect::Clear() {
	for (ParticleEffect* e : Family()) {
		e->throwing_ = false;
		e->particles_.clear();
	}
}
bool ParticleEffect::IsPlaying() const {
	auto anyAlive = [](auto& self, const SceneObject& top) -> bool {
		if (!top.IsActive()) return false;
		for (Component* c : top.Components())
			if (auto* effect = SceneObject::As<ParticleEffect>(c); effect && effect->IsAlive()) return true;
		return std::any_of(top.Children().begin(), top.Children().end(), [&](SceneObject* child) { return self(self, *child); });
	};
	return anyAlive(anyAlive, *object);
}

// Waits for the active effects below as well. Stopped and the onStopped handlers may destroy this
// effect, so self is checked before members are touched again.
void ParticleEffect::TellStopped() {
	if (!untold_ || IsPlaying()) return;
	untold_ = false;
	Ref<ParticleEffect> self = this;
	Stopped();
	if (self) onStopped.Raise();
	if (!self) return;
	if (afterStop == AfterStop::SwitchOff) object->SetActive(false);
	if (afterStop == AfterStop::Destroy) world->Destroy(object);
}

// ---- Each frame

void ParticleEffect::Step(float dt) {
	if (dt > 0) {
		if (throwing_) Throw(dt);
		Move(dt);
		if (hits) FindHits(dt);
	}
	if (IsAlive()) return;
	// It stays listed here, so the question is asked again next frame while a child still plays.
	if (untold_) return TellStopped();
	if (listed_) world->Get<ParticleSystems>().playing_.Remove(this);
	listed_ = false;
}

void ParticleEffect::Throw(float dt) {
	float from = time_;
	time_ += dt;
	if (time_ < 0) return;
	// The span includes its start but not its end, so a burst on the border of two steps goes off
	// once.
	for (const Burst& b : bursts)
		if (b.at >= from && b.at < time_) Emit(b.count);
	// Fractions carry over: at a rate of 50 and steps of 0.016 s, 0.8 is owed and none comes, then
	// 1.6 is owed and one comes, leaving 0.6. Time within the delay doesn't count.
	owed_ += rate * (time_ - std::max(from, 0.0f));
	int due = int(owed_);
	owed_ -= float(due);
	Emit(due);
	if (time_ < duration) return;
	if (loop)
		time_ = 0;
	else
		throwing_ = false;
}

void ParticleEffect::Emit(int count) {
	if (count <= 0 || !IsActive()) return;
	if (!listed_) Enlist();
	auto between = [this](Vec2 v) { return random_.Range(v.x, v.y); };
	glm::mat3 turn(1);
	if (!local) // from the matrix, which is needed anyway
		for (int axis = 0; axis < 3; axis++) turn[axis] = Normalized(object->Matrix()[axis]);
	// What exceeds the limit is dropped, not made up for later.
	for (int i = 0; i < count && int(particles_.size()) < most; i++) {
		Particle p;
		Vec3 way = Up;
		switch (source) {
			case SpeckSource::Point: way = random_.OnSphere(); break;
			case SpeckSource::Sphere:
				way = random_.OnSphere();
				// The cube root fills the ball evenly: 0.125 gives half the radius, and that inner
				// ball holds an eighth of the volume.
				p.place = way * extent.x * std::cbrt(random_.Value());
				break;
			case SpeckSource::Box:
				p.place = extent * Vec3(random_.Range(-1, 1), random_.Range(-1, 1), random_.Range(-1, 1));
				break;
			case SpeckSource::Disc: {
				Vec2 at = random_.InDisc() * extent.x;
				p.place = {at.x, 0, at.y};
				break;
			}
			case SpeckSource::Edge: { // around, outwards
				float a = random_.Range(0, 2 * Pi);
				way = {std::sin(a), 0, std::cos(a)};
				p.place = way * extent.x;
				break;
			}
			case SpeckSource::Cone: {
				Vec2 at = random_.InDisc();
				// The lean grows from the middle to the rim: with an angle of 30, a speck halfway
				// out leans 15 degrees.
				float out = glm::length(at), lean = out * angle * DegToRad;
				Vec2 aside = out > 0 ? at * (std::sin(lean) / out) : at;
				way = {aside.x, std::cos(lean), aside.y};
				p.place = Vec3(at.x, 0, at.y) * extent.x;
				break;
			}
		}
		p.speed = way * between(speed) * reach;
		// A quarter turn about x, for place and speed alike: (0, 1, 0) becomes (0, 0, 1).
		if (ahead) {
			p.place = {p.place.x, -p.place.z, p.place.y};
			p.speed = {p.speed.x, -p.speed.z, p.speed.y};
		}
		// SizeOf and ColorOf divide by life, so it must not be zero.
		p.life = std::max(between(life), 0.01f);
		p.size = between(size);
		p.spin = between(spin);
		p.turn = spin == Vec2(0) ? 0 : random_.Range(0, 360);
		if (!colors.empty()) p.color = random_.Pick(colors);
		if (!local) {
			p.place = object->ToWorld(p.place);
			p.speed = turn * p.speed;
		}
		particles_.push_back(p);
	}
}

void ParticleEffect::Move(float dt) {
	constexpr float Gravity = 9.81f; // m/s^2
	// The exponential makes drag independent of the frame rate: two half steps keep as much speed
	// as one whole step.
	float fall = gravity * Gravity * dt, kept = drag > 0 ? std::exp(-drag * dt) : 1;
	float ground = floor + (local || floor == NoFloor ? 0 : object->Position().y);
	size_t alive = 0;
	for (Particle& p : particles_) {
		if ((p.age += dt) >= p.life) continue;
		p.speed.y -= fall;
		p.speed *= kept;
		p.place += p.speed * dt;
		p.turn += p.spin * dt;
		// Only falling particles bounce. One that lands at 2 m/s leaves at 0.9 and loses 40 % of
		// its sideways speed.
		if (p.place.y < ground && p.speed.y < 0) {
			p.place.y = ground;
			p.speed *= Vec3(0.6f, -0.45f, 0.6f);
			p.spin *= 0.5f;
		}
		// Closes the gaps left by the dead in one pass and keeps the order. The slot is never
		// ahead of the particle being read.
		if (Particle& slot = particles_[alive++]; &slot != &p) slot = p;
	}
	particles_.resize(alive);
}

void ParticleEffect::FindHits(float dt) {
	constexpr float Pause = 0.1f; // s
	sinceHit_ += dt;
	if (sinceHit_ < Pause) return;
	sinceHit_ = 0;
	if (particles_.empty()) return;
	std::vector<Vec3> places;
	Vec3 low(1e9f), high(-1e9f);
	for (const Particle& p : particles_) {
		Vec3 at = local ? object->ToWorld(p.place) : p.place;
		places.push_back(at);
		low = glm::min(low, at);
		high = glm::max(high, at);
	}
	std::vector<Collider*> found;
	// The box around all particles grows by the largest size, half of it on each side, which
	// matches the reach of the finer test below.
	world->Get<Physics>().OverlapBox((low + high) * 0.5f, high - low + size.y, NoRotation, hits, found);
	std::vector<Ref<SceneObject>> struck;
	for (Collider* c : found) {
		auto isIn = [&](Vec3 p) { return SqrDistance(c->ClosestPoint(p), p) <= size.y * size.y / 4; };
		if (std::any_of(places.begin(), places.end(), isIn)) struck.push_back(c->object);
	}
	// Handlers may destroy this effect or things still waiting in the list, hence the weak
	// references and the checks around each call.
	Ref<ParticleEffect> self = this;
	for (auto& o : struck) {
		if (!self) return;
		if (o) Hit(o);
		if (self && o) onHit.Invoke(Ref<SceneObject>(o));
	}
}

void ParticleEffect::SetSeed(unsigned seed) {
	random_.Seed(seed);
	// From now on Enlist leaves the generator alone, so a restart carries on the same sequence
	// unless the seed is set again.
	seeded_ = true;
}

float ParticleEffect::SizeOf(const Particle& p) const {
	return p.size * sizeFactor * (sizeOverLife.Empty() ? 1 : std::max(sizeOverLife.At(p.age / p.life), 0.0f));
}
Color ParticleEffect::ColorOf(const Particle& p) const {
	Color over = colorOverLife.At(p.age / p.life);
	return {p.color.r * over.r, p.color.g * over.g, p.color.b * over.b, p.color.a * over.a};
}
