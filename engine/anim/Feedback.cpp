#include "engine/anim/Feedback.h"

#include "engine/anim/FloatingText.h"
#include "engine/render/Camera.h"
#include "engine/render/Particles.h"
#include "engine/sound/Sound.h"

REGISTER_COMPONENT(Feedback)

void Feedback::Play(float strength) {
	for (auto& effect : particles)
		if (effect) effect->Play();
	if (!sounds.empty()) world->Get<Sound>().PlayAt(object->Position(), world->random.Pick(sounds).Path(), volume * strength);
	if (shake > 0) world->Get<Cameras>().Shake(shake * strength, shakeTime, object->Position());
	if (!text.empty()) FloatingText::Show(textChannel, object->Position(), text);
}

void Feedback::PlayAt(Vec3 position, float strength) {
	object->SetPosition(position);
	Play(strength);
}
