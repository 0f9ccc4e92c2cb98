#pragma once
#include <string>
#include <vector>

#include "engine/core/World.h"

class ParticleEffect;
class SoundClip;

/// What one event feels like: particles, one of some sounds, a shake of the picture, a floating text.
class Feedback : public Component {
	COMPONENT(Feedback, Component)

public:
	/// `strength` scales the shake and the volume.
	void Play(float strength = 1);
	/// Goes there first.
	void PlayAt(Vec3 position, float strength = 1);

private:
	std::vector<Ref<ParticleEffect>> particles;
	std::vector<Asset<SoundClip>> sounds; // one of them is heard
	float volume = 1;
	float shake = 0, shakeTime = 0.2f; // m, s
	std::string text; // shown above it
	int textChannel = 0;
	bool playOnEnable = false;
	FIELDS(particles, sounds, volume, shake, shakeTime, text, textChannel, playOnEnable)
	void PlayNow() { Play(); }
	OPERATIONS(PlayNow)

	void OnEnable() override {
		if (playOnEnable) Play();
	}
};
