#pragma once
#include "engine/core/Event.h"
#include "engine/core/Random.h"
#include "engine/render/Mesh.h"
#include "engine/render/Visual.h"

/// What a particle looks like; drawn without textures. The last five let what is behind them shine through.
ENUM(Speck, Ball, Puff, Glow, Ring, Star, Chip, Drop, Heart, Flame, Mist, Glint, Bolt, Bubble)
ENUM(SpeckSource, Point, Cone, Sphere, Box, Disc, Edge)
ENUM(AfterStop, Stay, SwitchOff, Destroy)

/// Throws many small things: smoke, sparks, coins, confetti. What lies below it in the scene and throws too
/// plays, stops and counts along.
class ParticleEffect : public Visual {
	COMPONENT(ParticleEffect, Visual)

public:
	struct Burst {
		float at = 0; // s
		int count = 10;
		FIELDS(at, count)
	};
	struct Particle {
		Vec3 place{0, 0, 0}, speed{0, 0, 0};
		float age = 0, life = 1; // s
		float size = 1, turn = 0, spin = 0; // m, degrees, degrees/s
		Color color;
	};

	static constexpr float NoFloor = -1000; // m

	// When
	bool playOnEnable = true;
	bool loop = false;
	float duration = 1; // s that it throws
	float delay = 0; // s
	float rate = 0; // a second
	std::vector<Burst> bursts;
	int most = 200; // alive at a time
	bool real = false; // runs on in a pause
	// From where and whither
	SpeckSource source = SpeckSource::Cone;
	Vec3 extent{0.2f, 0.2f, 0.2f}; // m: radius of cone, sphere and disc in x; half the box
	float angle = 25; // degrees between a cone's middle and its side
	bool ahead = false; // its up is the object's forward
	Vec2 speed{2, 4}; // m/s, between the two
	float reach = 1; // times the speed
	bool local = false; // they move with the object
	// Each one
	Vec2 life{0.5f, 1}; // s, between the two
	Vec2 size{0.1f, 0.2f}; // m
	float sizeFactor = 1; // times the size
	Vec2 spin{0, 0}; // degrees/s
	float gravity = 0; // times 9.81 m/s^2; below 0 they rise
	float drag = 0; // speed lost a second, 0 to 1 and beyond
	float floor = NoFloor; // m above the object where they bounce
	float stretch = 0; // longer by speed times this
	Curve sizeOverLife; // factor over 0 to 1
	Gradient colorOverLife;
	std::vector<Color> colors; // each takes one of these
	Speck speck = Speck::Ball;
	Asset<Model> model; // solid pieces in place of flat ones
	// What follows
	LayerSet hits; // layers whose colliders it reports when particles are inside
	AfterStop afterStop = AfterStop::Stay;
	BoundEvent<> onStopped;
	Calls onHit; // gets the object that was hit

	Event<> Stopped; // it and all below it threw the last one, and that is gone
	Event<SceneObject*> Hit; // every 0.1 s, for each object that particles are in

	void Play();
	/// Throws no more; what is in the air lives on.
	void Stop();
	/// Stops and removes all at once.
	void Clear();
	/// It, or one below it, throws or has some in the air.
	bool IsPlaying() const;
	/// Throws some at once.
	void Emit(int count);
	void SetSizeFactor(float factor) { sizeFactor = factor; }
	/// Two effects with one seed look the same.
	void SetSeed(unsigned seed);
	std::vector<Particle>& Particles() { return particles_; }
	/// As they are drawn at their age.
	float SizeOf(const Particle& p) const;
	Color ColorOf(const Particle& p) const;

private:
	friend class ParticleSystems;
	friend struct RenderPasses;
	void OnEnable() override;
	void OnDisable() override;
	FIELDS(playOnEnable, loop, duration, delay, rate, bursts, most, real, source, extent, angle, ahead, speed, local, life, size,
	    sizeFactor, spin, gravity, drag, floor, stretch, sizeOverLife, colorOverLife, colors, speck, model, hits, afterStop,
	    onStopped, onHit)
	OPERATIONS(Play, Stop, Clear, Emit, SetSizeFactor)

	void Begin();
	/// From now on its particles are moved and drawn.
	void Enlist();
	void Step(float dt);
	void Throw(float dt);
	/// Ages and moves all that are in the air, and drops the old ones.
	void Move(float dt);
	void TellStopped();
	void FindHits(float dt);
	bool IsAlive() const { return throwing_ || !particles_.empty(); }
	/// This effect and all below it.
	std::vector<ParticleEffect*> Family() const;

	std::vector<Particle> particles_;
	Random random_;
	bool throwing_ = false, seeded_ = false, listed_ = false, untold_ = false; // untold: its end is still to be reported
	float time_ = 0, owed_ = 0, sinceHit_ = 0;
};

/// Moves all particles, once a frame.
class ParticleSystems : public WorldPart {
public:
	const char* Work() const override { return "particles"; }
	void Animate(float scaledDt, float realDt) override;

private:
	friend class ParticleEffect;
	friend struct RenderPasses;
	WalkList<ParticleEffect*> playing_;
	unsigned seed_ = 0; // its own chance: pictures don't change the game's
};
