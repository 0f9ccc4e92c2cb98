#pragma once
#include <string>

/// Sound effects that come from everywhere alike, and the music. Every effect has a number.
class Sound2D {
public:
	/// The player's switches; kept from start to start.
	static bool IsSoundEffectMute();
	static void SetSoundEffectMute(bool mute);
	static bool IsBackgroundMute();
	static void SetBackgroundMute(bool mute);

	static int PlayEffect(const std::string& clipResName, float delay = 0) { return PlayEffect(clipResName, false, delay, 1); }
	static int PlayEffect(const std::string& clipResName, bool isLoop, float delay, float volume);
	static bool IsEffectPlaying(int id);
	static float GetEffectTime(int id); // s
	static void StopEffect(int id);
	/// Those that were started here; positional ones and the music go on.
	static void StopAllEffect();

	/// Fades looping music in; the piece that plays already goes on.
	static void PlayBackground(const std::string& clipResName, float volume, float fadeInDuration);
	/// The path of the music that plays; empty when none does.
	static const std::string& GetBackground();
	static void StopBackground();
};
