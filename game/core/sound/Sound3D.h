#pragma once
#include <string>

#include "engine/core/Math.h"

/// Sound effects that come from a place: full up to 5 m away, silent from 30 m on.
class Sound3D {
public:
	static int PlayEffect(
	    Vec3 pos, const std::string& clipResName, float minDistance = 5, bool isLoop = false, float delay = 0, float volume = 1);
	static bool IsEffectPlaying(int id);
	static float GetEffectTime(int id); // s
	static void StopEffect(int id);
	static void StopAllEffect();
};
