/*
 * Turns the static calls of both sound classes into calls to the one Sound of the current world,
 * which also hands out the numbers of the effects. The world holds two more things for this: the
 * mute switches, read from the preferences, and a list of started effects for each class. Starting
 * a sound fetches the switches first, so the player knows them before anything is heard.
 */
#include "game/core/sound/Sound2D.h"

#include "engine/core/Preferences.h"
#include "engine/sound/Sound.h"
#include "game/core/sound/Sound3D.h"

static Sound& Player() { return World::Current()->Get<Sound>(); }

namespace {
/// The switches as they were left, told to the player at the first question.
struct MuteSwitches {
	bool effects = Preferences::GetInt("IsSoundEffectMute", 0) == 1, background = Preferences::GetInt("IsBackgroundMute", 0) == 1;
	MuteSwitches() {
		Player().MuteEffects(effects);
		Player().MuteMusic(background);
	}
};
MuteSwitches& Switches() { return World::Current()->Get<MuteSwitches>(); }

/// The effects that one of the two players has started.
template <class Whose>
class Effects {
public:
	// Each Whose makes a type of its own and with it a list of its own, so StopAll reaches only
	// what the same class started.
	static Effects& Get() { return World::Current()->Get<Effects>(); }

	int Play(const std::string& clip, const SoundSettings& settings) {
		Switches(); // they count from the first sound on
		// Ended effects are forgotten only when the list would have to grow. With room for 4 and
		// one of the 4 still playing, three go and the new number fits in.
		if (started_.size() == started_.capacity()) std::erase_if(started_, [](int id) { return !Player().IsPlaying(id); });
		return started_.emplace_back(Player().Play(clip, settings));
	}
	void StopAll() {
		for (int id : started_) Player().Stop(id);
		started_.clear();
	}

private:
	std::vector<int> started_;
};
} // namespace

bool Sound2D::IsSoundEffectMute() { return Switches().effects; }
bool Sound2D::IsBackgroundMute() { return Switches().background; }
void Sound2D::SetSoundEffectMute(bool mute) {
	// This may be the call that creates the switches, which tells the player the stored value; the
	// new one has to follow it.
	Switches().effects = mute;
	Preferences::SetInt("IsSoundEffectMute", mute);
	Player().MuteEffects(mute);
}
void Sound2D::SetBackgroundMute(bool mute) {
	Switches().background = mute;
	Preferences::SetInt("IsBackgroundMute", mute);
	Player().MuteMusic(mute);
}

int Sound2D::PlayEffect(const std::string& clip, bool isLoop, float delay, float volume) {
	return Effects<Sound2D>::Get().Play(clip, {.volume = volume, .loop = isLoop, .delay = delay});
}
bool Sound2D::IsEffectPlaying(int id) { return Player().IsPlaying(id); }
float Sound2D::GetEffectTime(int id) { return Player().Time(id); }
void Sound2D::StopEffect(int id) { Player().Stop(id); }
void Sound2D::StopAllEffect() { Effects<Sound2D>::Get().StopAll(); }
void Sound2D::PlayBackground(const std::string& clip, float volume, float fadeIn) {
	Switches();
	Player().PlayMusic(clip, volume, fadeIn);
}
const std::string& Sound2D::GetBackground() { return Player().Music(); }
void Sound2D::StopBackground() { Player().StopMusic(); }

int Sound3D::PlayEffect(Vec3 pos, const std::string& clip, float minDistance, bool isLoop, float delay, float volume) {
	return Effects<Sound3D>::Get().Play(
	    clip, {.volume = volume, .loop = isLoop, .delay = delay, .position = pos, .minDistance = minDistance});
}
bool Sound3D::IsEffectPlaying(int id) { return Player().IsPlaying(id); }
float Sound3D::GetEffectTime(int id) { return Player().Time(id); }
void Sound3D::StopEffect(int id) { Player().Stop(id); }
void Sound3D::StopAllEffect() { Effects<Sound3D>::Get().StopAll(); }
