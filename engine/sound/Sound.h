#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/World.h"

/// A sound file: .ogg, or .wav with 16 bits, of one or two channels. It is unpacked when it is first heard; one of
/// 5 s or more leaves the memory once nobody plays it.
class SoundClip : public AssetBase {
public:
	static std::unique_ptr<SoundClip> LoadFile(AssetFile& file);
	float Length() const { return length_; } // s
	int Channels() const { return channels_; }
	int Rate() const { return rate_; } // samples a second
	/// All samples, those of two channels in turns. Empty when the file is broken.
	std::vector<int16_t> Unpack() const;

private:
	std::string file_;
	int channels_ = 0, rate_ = 0;
	float length_ = 0;
};

/// How a sound is played.
struct SoundSettings {
	float volume = 1;
	bool loop = false;
	float delay = 0; // s of real time; a sound that waits counts as playing
	bool mute = false; // it goes on, unheard
	float pitch = 1; // speed and height
	float spread = 0; // by up to this share the pitch differs from time to time
	/// Where it is in the world; without a place it is heard everywhere alike. Full up to `minDistance`, then
	/// fading in a straight line to nothing at `maxDistance`.
	std::optional<Vec3> position = std::nullopt;
	float minDistance = 5, maxDistance = 30; // m
};

/// A sound that is no longer heard, for those who measure.
struct HeardSound {
	const SoundClip& clip;
	double start, stop; // real time; it fades after the latter
	float volume; // where the player stands, when it fell silent
	float end; // s from the clip's beginning
	bool isCut; // before its own end
};

/// Plays sounds, with or without a sound card. Every sound has a number; numbers of sounds that are over do
/// no harm. Time is real time: sounds play on in a pause.
class Sound : public WorldPart {
public:
	explicit Sound(World& world);
	~Sound() override;

	/// Plays a clip by its path. A missing one gives one message, and a number that is not playing.
	int Play(std::string_view path, const SoundSettings& settings = {});
	int Play(std::string_view path, float volume) { return Play(path, SoundSettings{volume}); }
	int PlayAt(Vec3 position, std::string_view path, float volume = 1);
	int Play(SoundClip* clip, const SoundSettings& settings);
	/// Unpacks a short clip now, and not in the frame that first plays it. Long ones are unpacked beside the game.
	void Prepare(const SoundClip& clip);

	bool IsPlaying(int sound) const;
	/// How far it is, in seconds; 0 when it isn't playing.
	float Time(int sound) const;
	/// It is over at once for the game; for the ear it fades, for a sound that is cut off clicks.
	void Stop(int sound);
	void StopAll(); // but for the music
	void SetVolume(int sound, float volume);
	void SetMute(int sound, bool mute);
	void SetPitch(int sound, float pitch);
	void Move(int sound, Vec3 position);
	int Count() const; // of those that are playing

	/// Loops from silence to `volume` within `fade` seconds; the piece before it fades out. The same piece
	/// goes on undisturbed.
	void PlayMusic(std::string_view path, float volume = 1, float fade = 1);
	void StopMusic(float fade = 0.5f);
	const std::string& Music() const { return music_; }

	/// The player's settings. Effects are everything but the music.
	void MuteEffects(bool mute);
	void MuteMusic(bool mute);
	void SetMasterVolume(float volume);
	bool EffectsMuted() const { return effectsMuted_; }
	bool MusicMuted() const { return musicMuted_; }
	float MasterVolume() const { return master_; }

	Event<const HeardSound&> onSilence;

	/// For tests: computes instead of playing. Returns the next seconds as they would be heard, left and right
	/// in turns, at 44100 a second.
	std::vector<float> Render(float seconds);

	void EndFrame() override;
	/// Without the focus all sounds halt, as time does.
	void OnFocus(bool focused) override;

private:
	friend class AudioListener;
	struct Device;
	struct Voice {
		int id = 0;
		SoundClip* clip = nullptr;
		SoundSettings settings;
		double start = 0; // real time at which it is at its beginning
		double fadeStart = 0; // real time
		float fadeFrom = 1, fadeTo = 1, fadeTime = 0; // factors, s
		unsigned source = 0; // of the device; 0 while it isn't heard
		bool music = false, begun = false;
		bool stopped = false, ended = false; // for the game; for the ear
	};

	Voice* Find(int id);
	const Voice* Find(int id) const;
	int Start(SoundClip* clip, const SoundSettings& settings, bool music);
	bool IsOver(const Voice& v) const;
	void Silence(Voice& v, float seconds);
	void End(Voice& v);
	void Report(const Voice& v) const;
	template <class Change>
	void With(int sound, Change change);

	void OpenDevice(bool computing);
	void FollowOutput();
	void Listen();
	void Refresh(Voice& v);
	bool Begin(Voice& v);
	bool JoinsTwin(const Voice& v);
	void Place(const Voice& v) const;
	bool TakeSource(Voice& v);
	float Fade(const Voice& v) const;
	float Gain(const Voice& v) const;
	float Nearness(const Voice& v) const;
	float Loudness(const Voice& v) const;

	World& world_;
	std::unique_ptr<Device> device_; // null: nothing is heard, all the rest works
	bool isMissed_ = false; // its output, and it has been said
	float missedFor_ = 0; // s since that went away, or was last looked for
	std::vector<Voice> voices_; // by number, rising
	int lastId_ = 0, musicId_ = 0;
	std::string music_;
	bool effectsMuted_ = false, musicMuted_ = false;
	float master_ = 1;
	Pose ears_;
	std::vector<Ref<class AudioListener>> listeners_;
};

/// Plays one clip from its object: an engine, a fire, an alarm. A loop is silent while game time stands still, and ends with its
/// object; any other clip rings out.
class AudioSource : public Component {
	COMPONENT(AudioSource, Component)

public:
	Asset<SoundClip> clip;
	float volume = 1, pitch = 1;
	bool loop = false, mute = false;
	bool playOnAwake = true; // as soon as it is switched on
	bool spatial = true; // heard from its place
	float minDistance = 5, maxDistance = 30; // m
	FIELDS(clip, volume, pitch, loop, mute, playOnAwake, spatial, minDistance, maxDistance)

	void Play();
	void PlayDelayed(float seconds);
	void Stop();
	bool IsPlaying() const;
	float Time() const;
	std::string Flaw() const override { return clip.Named() ? "" : "it has no clip"; }
	void SetVolume(float v);
	void SetMute(bool m);
	OPERATIONS(Play, PlayDelayed, Stop, SetVolume, SetMute)

private:
	void OnEnable() override;
	void OnDisable() override;
	void OnLateUpdate(float dt) override;
	int sound_ = 0;
	unsigned place_ = 0;
	bool halted_ = false;
};

/// The ears of the player: the one that was switched on last counts.
class AudioListener : public Component {
	COMPONENT(AudioListener, Component)

	void OnEnable() override;
	void OnDisable() override;
};
