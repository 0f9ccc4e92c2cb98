/*
 * Fires one event's effects together; sound, shake and text take the object's position, so PlayAt
 * moves the object first and leaves it there.
 */
#include "engine/anim/Feedback.h"

#include "engine/anim/FloatingText.h"
#include "engine/render/Camera.h"
#include "engine/render/Particles.h"
#include "engine/sound/Sound.h"

REGISTER_COMPONENT(Feedback)

static constexpr float PitchSpread = 0.08f; // some are heard five times a second

void Feedback::Play(float strength) {
	for (auto& effect : particles)
		if (effect) effect->Play();
	if (!sounds.empty())
		world->Get<Sound>().Play(world->random.Pick(sounds).Get(),
		    {.volume = volume * strength, .spread = PitchSpread, .position = object->Position()});
	if (shake > 0) world->Get<Cameras>().Shake(shake * strength, shakeTime, object->Position());
	// No owner is passed, so equal texts never merge into a count, and strength doesn't alter
	// them.
	if (!text.empty()) FloatingText::Show(textChannel, object->Position(), text);
}

void Feedback::PlayAt(Vec3 position, float strength) {
	object->SetPosition(position);
	Play(strength);
}
