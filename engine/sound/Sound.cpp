#include "engine/sound/Sound.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <SDL.h>
#include <stb_vorbis.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <future>

#include "engine/app/Check.h"
#include "engine/core/Faults.h"
#include "engine/core/Silence.h"
#include "engine/sound/PulseOutput.h"

static constexpr int RenderRate = 44100;
static constexpr int OutputBlock = 1024; // frames that are asked for at a time: 23 ms
static constexpr int MostHeard = 64; // at a time; further sounds take the place of quieter ones
static constexpr int SpareSources = 16; // for those that fade while others begin
static constexpr float StopTime = 0.03f; // s; a wave that is cut off at once clicks
static constexpr float LongPiece = 5; // s
static constexpr size_t PartSize = 1 << 16; // samples
static constexpr double GoldenRatio = 0.618034;
static constexpr double Moment = 0.03; // s
static constexpr float Lateness = 0.3f; // s that the device may be behind the game's clock
static constexpr float Settling = 0.1f; // s until it has surely heard of a change
static constexpr float SearchPause = 2; // s; until an output that is missing is looked for again

// ---- Files

namespace {
struct WavFormat {
	uint16_t kind, channels;
	uint32_t rate, bytesPerSecond;
	uint16_t block, bits;
};
} // namespace

/// The part of a .wav with that name, or nothing.
static std::string_view WavPart(std::string_view file, std::string_view name) {
	for (size_t at = 12; at + 8 <= file.size();) {
		uint32_t size;
		std::memcpy(&size, file.data() + at + 4, 4);
		if (file.substr(at, 4) == name) return file.substr(at + 8, size);
		at += 8 + size_t(size) + (size & 1);
	}
	return {};
}
static const unsigned char* Bytes(const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); }

std::unique_ptr<SoundClip> SoundClip::LoadFile(AssetFile& file) {
	auto clip = std::make_unique<SoundClip>();
	clip->file_ = file.Text();
	std::string_view format = WavPart(clip->file_, "fmt ");
	int error = 0;
	if (clip->file_.starts_with("RIFF") && format.size() >= sizeof(WavFormat)) {
		WavFormat f;
		std::memcpy(&f, format.data(), sizeof f);
		if (f.kind == 1 && f.bits == 16) clip->channels_ = f.channels, clip->rate_ = int(f.rate);
		clip->length_ = float(WavPart(clip->file_, "data").size()) / float(std::max(1u, f.bytesPerSecond));
	} else if (auto* ogg = stb_vorbis_open_memory(Bytes(clip->file_), int(clip->file_.size()), &error, nullptr)) {
		auto info = stb_vorbis_get_info(ogg);
		clip->channels_ = info.channels, clip->rate_ = int(info.sample_rate);
		clip->length_ = stb_vorbis_stream_length_in_seconds(ogg);
		stb_vorbis_close(ogg);
	}
	if (clip->channels_ >= 1 && clip->channels_ <= 2 && clip->rate_ > 0 && clip->length_ > 0) return clip;
	file.Fault("is no sound of one or two channels (.ogg, or .wav with 16 bits)");
	return nullptr;
}

std::vector<int16_t> SoundClip::Unpack() const {
	std::vector<int16_t> samples;
	if (file_.starts_with("RIFF")) {
		std::string_view data = WavPart(file_, "data");
		samples.resize(data.size() / 2);
		std::memcpy(samples.data(), data.data(), samples.size() * 2);
		return samples;
	}
	short* unpacked = nullptr;
	int channels, rate, count = stb_vorbis_decode_memory(Bytes(file_), int(file_.size()), &channels, &rate, &unpacked);
	if (count > 0) samples.assign(unpacked, unpacked + count * channels);
	std::free(unpacked);
	return samples;
}

static void CheckSound(World& world, const std::string& path) {
	auto* clip = world.assets.Load<SoundClip>(path);
	if (clip && clip->Unpack().empty()) LogFault({.file = path, .text = "the sound is broken"});
}
static const bool checksOgg = AddContentCheck(".ogg", CheckSound), checksWav = AddContentCheck(".wav", CheckSound);

// ---- The device

/// Else OpenAL itself asks the sound server for outputs, which we don't use, and waits for the answer.
static const bool staysAlone = setenv("ALSOFT_DRIVERS", "null", true) == 0;

/// Mixes all sounds with OpenAL. The sound server plays the mix, or SDL where there is none, for these follow the system's
/// default output; OpenAL's own backends stay with the device that they opened.
struct Sound::Device {
	const bool isComputing; // and nothing is heard
	ALCdevice* device = nullptr;
	ALCcontext* context = nullptr;
	LPALCRENDERSAMPLESSOFT render = nullptr;
	std::unique_ptr<PulseOutput> server; // of most desktops
	bool hadServer = false; // the card is its own, also while it starts again
	SDL_AudioDeviceID card = 0; // where there is none
	std::future<void> closing; // a lost card, which takes a moment
	std::vector<unsigned> idle; // sources
	using Parts = std::vector<unsigned>; // buffers, one after the other
	std::map<const SoundClip*, std::shared_future<Parts>> unpacked; // long pieces come from beside the game
	std::future<void> leaving; // those that went last; to free so much takes a moment, too

	explicit Device(bool computing) : isComputing(computing) {
		auto open = LPALCLOOPBACKOPENDEVICESOFT(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
		render = LPALCRENDERSAMPLESSOFT(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
		device = open ? open(nullptr) : nullptr;
		if (!device) return;
		const int format[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FREQUENCY,
		    RenderRate, ALC_HRTF_SOFT, ALC_FALSE, ALC_OUTPUT_LIMITER_SOFT, !computing, 0};
		context = alcCreateContext(device, format);
		if (!context || !alcMakeContextCurrent(context)) return;
		alDistanceModel(AL_LINEAR_DISTANCE_CLAMPED);
		idle.resize(MostHeard + SpareSources);
		alGenSources(int(idle.size()), idle.data());
		if (alGetError() != AL_NO_ERROR) idle.clear();
	}
	~Device() {
		unpacked.clear(); // who comes or leaves needs the context
		if (leaving.valid()) leaving.wait();
		server.reset();
		if (closing.valid()) closing.wait();
		if (SDL_GetCurrentAudioDriver()) SDL_AudioQuit();
		alcMakeContextCurrent(nullptr); // what it holds goes with it
		if (context) alcDestroyContext(context);
		if (device) alcCloseDevice(device);
	}
	bool Works() const { return !idle.empty(); }

	/// False as soon as somebody has unplugged the output, or the sound server has ended.
	bool IsHeard() const {
		return card ? SDL_GetAudioDeviceStatus(card) != SDL_AUDIO_STOPPED : server && server->Now() == PulseOutput::State::Open;
	}
	/// Asks for the server anew; FollowSearch learns the answer. The game doesn't wait for it: there may never be one.
	void SearchOutput() {
		if (IsHeard() || (server && server->Now() == PulseOutput::State::Asked)) return;
		if (card) closing = std::async(std::launch::async, SDL_CloseAudioDevice, std::exchange(card, 0u));
		if (SDL_GetHint(SDL_HINT_AUDIODRIVER)) return OpenCard();
		hadServer = hadServer || (server && server->Now() == PulseOutput::State::Lost);
		auto play = [this](float* place, int frames) { render(device, place, frames); };
		server = std::make_unique<PulseOutput>(World::Current()->options.program, RenderRate, OutputBlock, play);
	}
	void FollowSearch() {
		if (hadServer || !server || server->Now() != PulseOutput::State::NoServer) return;
		server.reset();
		OpenCard();
	}
	void OpenCard() {
		class Silence silence; // where there is none, the system's sound libraries complain of that with a screenful
		const char* wish = SDL_GetHint(SDL_HINT_AUDIODRIVER);
		if (!SDL_GetCurrentAudioDriver() && SDL_AudioInit(wish ? wish : "alsa") != 0) return; // it stays: to end it takes long
		SDL_AudioSpec wanted{};
		wanted.freq = RenderRate;
		wanted.format = AUDIO_F32SYS;
		wanted.channels = 2;
		wanted.samples = OutputBlock;
		wanted.userdata = this;
		wanted.callback = [](void* self, Uint8* samples, int bytes) {
			auto& from = *static_cast<Device*>(self);
			from.render(from.device, samples, bytes / int(2 * sizeof(float)));
		};
		card = SDL_OpenAudioDevice(nullptr, false, &wanted, nullptr, 0);
		if (card) SDL_PauseAudioDevice(card, false);
	}

	/// In parts, since no sound can begin while one is copied.
	static Parts Unpack(const SoundClip& clip) {
		std::vector<int16_t> samples = clip.Unpack();
		if (samples.empty()) samples.resize(size_t(clip.Channels()));
		Parts parts((samples.size() + PartSize - 1) / PartSize);
		alGenBuffers(int(parts.size()), parts.data());
		for (size_t i = 0; i < parts.size(); i++) {
			size_t size = std::min(PartSize, samples.size() - i * PartSize);
			alBufferData(parts[i], clip.Channels() == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, &samples[i * PartSize],
			    int(size * 2), clip.Rate());
		}
		return parts;
	}
	static bool IsUnderWay(const auto& future) {
		return future.valid() && future.wait_for(std::chrono::seconds(0)) == std::future_status::timeout;
	}
	/// Null while they aren't ready.
	const Parts* PartsOf(const SoundClip& clip) {
		std::shared_future<Parts>& parts = unpacked[&clip];
		if (!parts.valid()) {
			bool isNow = clip.Length() < LongPiece || isComputing;
			parts = std::async(isNow ? std::launch::deferred : std::launch::async, Unpack, std::cref(clip));
		}
		return IsUnderWay(parts) ? nullptr : &parts.get();
	}
	/// Else all tunes that were ever heard would fill the memory.
	void DropUnplayed(const std::vector<Voice>& voices) {
		if (IsUnderWay(leaving)) return; // later
		Parts gone;
		std::erase_if(unpacked, [&](auto& entry) {
			auto& [clip, parts] = entry;
			if (clip->Length() < LongPiece || IsUnderWay(parts) || std::ranges::count(voices, clip, &Voice::clip)) return false;
			gone.insert(gone.end(), parts.get().begin(), parts.get().end());
			return true;
		});
		if (gone.empty()) return;
		leaving = std::async(std::launch::async, [gone] { alDeleteBuffers(int(gone.size()), gone.data()); });
	}
};

Sound::Sound(World& world) : world_(world) {
	if (!world.options.headless) OpenDevice(false);
}
Sound::~Sound() = default;

void Sound::OpenDevice(bool computing) {
	device_.reset(); // one at a time
	device_ = std::make_unique<Device>(computing);
	if (!device_->Works()) device_.reset();
	if (device_ && !computing) device_->SearchOutput();
	for (Voice& v : voices_) v.source = 0, v.begun = false;
}

/// A machine without a sound card is an ordinary one: nothing is heard, and all the rest works. An output may come later: the
/// player plugs it in, or its server starts again.
void Sound::FollowOutput() {
	device_->FollowSearch();
	if (device_->IsHeard()) {
		missedFor_ = 0;
		isMissed_ = false;
	} else if ((missedFor_ += world_.time.realDelta) > SearchPause) {
		missedFor_ = 0;
		if (!std::exchange(isMissed_, true)) LogWarning("no sound: there is no sound card");
		device_->SearchOutput();
	}
}

std::vector<float> Sound::Render(float seconds) {
	if (!device_ || !device_->isComputing) OpenDevice(true);
	std::vector<float> heard(size_t(seconds * RenderRate) * 2);
	if (!device_) return heard;
	Listen();
	for (Voice& v : voices_) Refresh(v);
	device_->render(device_->device, heard.data(), int(heard.size() / 2));
	return heard;
}

// ---- Voices

Sound::Voice* Sound::Find(int id) {
	auto it = std::lower_bound(voices_.begin(), voices_.end(), id, [](const Voice& v, int wanted) { return v.id < wanted; });
	return it != voices_.end() && it->id == id ? &*it : nullptr;
}
const Sound::Voice* Sound::Find(int id) const { return const_cast<Sound*>(this)->Find(id); }

int Sound::Start(SoundClip* clip, const SoundSettings& settings, bool music) {
	lastId_++;
	if (!clip) return lastId_;
	Voice v;
	v.id = lastId_;
	v.clip = clip;
	v.settings = settings;
	v.settings.pitch *= 1 + settings.spread * float(2 * std::fmod(lastId_ * GoldenRatio, 1.0) - 1); // never twice alike
	v.music = music;
	v.start = world_.time.realNow + std::max(settings.delay, 0.0f);
	voices_.push_back(v);
	if (settings.delay <= 0) Refresh(voices_.back());
	return v.id;
}
int Sound::Play(SoundClip* clip, const SoundSettings& settings) { return Start(clip, settings, false); }
int Sound::Play(std::string_view path, const SoundSettings& settings) {
	return Start(world_.assets.Load<SoundClip>(path), settings, false);
}
int Sound::PlayAt(Vec3 position, std::string_view path, float volume) {
	SoundSettings settings{volume};
	settings.position = position;
	return Play(path, settings);
}

void Sound::Prepare(const SoundClip& clip) {
	if (device_ && clip.Length() < LongPiece) device_->PartsOf(clip);
}

bool Sound::IsPlaying(int sound) const {
	const Voice* v = Find(sound);
	return v && !IsOver(*v);
}
bool Sound::IsOver(const Voice& v) const {
	if (v.stopped) return true;
	if (v.settings.loop) return false;
	return world_.time.realNow >= v.start + v.clip->Length() / v.settings.pitch;
}
float Sound::Time(int sound) const {
	const Voice* v = Find(sound);
	if (!v || IsOver(*v)) return 0;
	float at = std::max(0.0f, float(world_.time.realNow - v->start)) * v->settings.pitch;
	return v->settings.loop ? std::fmod(at, v->clip->Length()) : at;
}

void Sound::Stop(int sound) {
	if (Voice* v = Find(sound)) Silence(*v, StopTime);
}
void Sound::StopAll() {
	for (Voice& v : voices_)
		if (!v.music) Silence(v, StopTime);
}
int Sound::Count() const {
	return int(std::ranges::count_if(voices_, [](const Voice& v) { return !v.stopped; }));
}
void Sound::Silence(Voice& v, float seconds) {
	if (v.stopped) return;
	v.stopped = true;
	v.fadeFrom = Fade(v);
	v.fadeTo = 0;
	v.fadeStart = world_.time.realNow;
	v.fadeTime = seconds;
}
void Sound::End(Voice& v) {
	if (v.source && device_) {
		if (onSilence) Report(v);
		alSourceStop(v.source);
		alSourcei(v.source, AL_BUFFER, 0);
		device_->idle.push_back(std::exchange(v.source, 0u));
	}
	v.stopped = v.ended = true;
}

void Sound::Report(const Voice& v) const {
	int state = 0;
	alGetSourcei(v.source, AL_SOURCE_STATE, &state);
	float end = v.clip->Length();
	if (state == AL_PLAYING) alGetSourcef(v.source, AL_SEC_OFFSET, &end);
	float gain = 0; // as the device knows it
	alGetSourcef(v.source, AL_GAIN, &gain);
	onSilence({*v.clip, v.start, v.stopped ? v.fadeStart : world_.time.realNow, Nearness(v) * gain, end, state == AL_PLAYING});
}

template <class Change>
void Sound::With(int sound, Change change) {
	Voice* v = Find(sound);
	if (!v || v->stopped) return;
	change(*v);
	Refresh(*v);
}
void Sound::SetVolume(int sound, float volume) {
	With(sound, [&](Voice& v) { v.settings.volume = volume; });
}
void Sound::SetMute(int sound, bool mute) {
	With(sound, [&](Voice& v) { v.settings.mute = mute; });
}
void Sound::SetPitch(int sound, float pitch) {
	With(sound, [&](Voice& v) {
		double now = world_.time.realNow;
		if (now > v.start) v.start = now - (now - v.start) * v.settings.pitch / pitch; // it stays where it is
		v.settings.pitch = pitch;
	});
}
void Sound::Move(int sound, Vec3 position) {
	With(sound, [&](Voice& v) { v.settings.position = position; });
}

float Sound::Gain(const Voice& v) const {
	if (v.settings.mute || (v.music ? musicMuted_ : effectsMuted_)) return 0;
	return v.settings.volume * master_ * Fade(v);
}
float Sound::Fade(const Voice& v) const {
	float passed = v.fadeTime > 0 ? Clamp01(float(world_.time.realNow - v.fadeStart) / v.fadeTime) : 1;
	return Lerp(v.fadeFrom, v.fadeTo, passed);
}

/// The share that is left of it where the player stands.
float Sound::Nearness(const Voice& v) const {
	const SoundSettings& s = v.settings;
	return s.position ? 1 - InverseLerp(s.minDistance, s.maxDistance, Distance(*s.position, ears_.position)) : 1;
}
float Sound::Loudness(const Voice& v) const { return Gain(v) * Nearness(v); }

/// A free source; where there is none, that of the quietest sound that would end by itself.
bool Sound::TakeSource(Voice& v) {
	if (device_->idle.empty()) return false; // too many fade at this moment
	auto isHeard = [](const Voice& o) { return o.source && !o.stopped; };
	if (std::ranges::count_if(voices_, isHeard) >= MostHeard) {
		Voice* quietest = nullptr;
		for (Voice& o : voices_)
			if (isHeard(o) && !o.settings.loop && (!quietest || Loudness(o) < Loudness(*quietest))) quietest = &o;
		if (!quietest || Loudness(*quietest) > Loudness(v)) return false;
		Silence(*quietest, StopTime);
	}
	v.source = device_->idle.back();
	device_->idle.pop_back();
	return true;
}

/// The same sound twice in one moment is only louder, not more: a volley would drown everything else. The one that is heard
/// already takes the louder place and volume.
bool Sound::JoinsTwin(const Voice& v) {
	auto twin = std::ranges::find_if(voices_, [&](const Voice& o) {
		return o.source && !o.stopped && o.clip == v.clip && o.settings.loop == v.settings.loop && o.start + Moment > v.start;
	});
	if (twin == voices_.end()) return false;
	if (Loudness(v) <= Loudness(*twin)) return true;
	if (v.settings.loop) return false; // they go on apart
	SoundSettings& s = twin->settings;
	s.volume = v.settings.volume, s.mute = v.settings.mute, s.position = v.settings.position;
	s.minDistance = v.settings.minDistance, s.maxDistance = v.settings.maxDistance;
	Place(*twin);
	Refresh(*twin);
	return true;
}

/// Gives a voice what it needs to be heard. False while it isn't.
bool Sound::Begin(Voice& v) {
	if (v.begun || v.stopped || world_.time.realNow < v.start || !world_.HasFocus()) return false;
	const Device::Parts* parts = device_->PartsOf(*v.clip);
	if (!parts) return false; // later
	bool isHeard = !JoinsTwin(v) && TakeSource(v);
	v.begun = isHeard || !v.settings.loop; // a loop waits until its twin has ended, or there is room for it
	if (!isHeard) return false;
	alSourceQueueBuffers(v.source, int(parts->size()), parts->data());
	alSourcei(v.source, AL_LOOPING, v.settings.loop);
	Place(v);
	return true;
}
void Sound::Place(const Voice& v) const {
	const SoundSettings& s = v.settings;
	alSourcei(v.source, AL_SOURCE_RELATIVE, !s.position);
	alSourcef(v.source, AL_ROLLOFF_FACTOR, s.position ? 1 : 0);
	alSourcef(v.source, AL_REFERENCE_DISTANCE, s.minDistance);
	alSourcef(v.source, AL_MAX_DISTANCE, s.maxDistance);
}

/// Tells the device how a voice sounds now, and begins it when its time has come.
void Sound::Refresh(Voice& v) {
	if (!device_) return;
	bool begins = !v.source && Begin(v);
	if (!v.source) return;
	Vec3 at = v.settings.position.value_or(Vec3(0));
	alSource3f(v.source, AL_POSITION, at.x, at.y, -at.z); // the device's world is right-handed
	alSourcef(v.source, AL_PITCH, v.settings.pitch);
	alSourcef(v.source, AL_GAIN, Gain(v));
	if (begins) alSourcePlay(v.source);
}

// ---- Music, settings, ears

void Sound::PlayMusic(std::string_view path, float volume, float fade) {
	if (path == music_ && IsPlaying(musicId_)) return;
	StopMusic(fade);
	music_ = path;
	SoundSettings settings{volume, true};
	musicId_ = Start(world_.assets.Load<SoundClip>(path), settings, true);
	With(musicId_, [&](Voice& v) {
		v.fadeFrom = fade > 0 ? 0 : 1;
		v.fadeTime = fade;
		v.fadeStart = world_.time.realNow;
	});
}
void Sound::StopMusic(float fade) {
	if (Voice* v = Find(musicId_)) Silence(*v, std::max(fade, StopTime));
	musicId_ = 0;
	music_.clear();
}

void Sound::MuteEffects(bool mute) {
	effectsMuted_ = mute;
	for (Voice& v : voices_) Refresh(v);
}
void Sound::MuteMusic(bool mute) {
	musicMuted_ = mute;
	for (Voice& v : voices_) Refresh(v);
}
void Sound::SetMasterVolume(float volume) {
	master_ = volume;
	for (Voice& v : voices_) Refresh(v);
}

void Sound::Listen() {
	std::erase_if(listeners_, [](auto& l) { return !l; });
	ears_ = listeners_.empty() ? Pose{} : Pose{listeners_.back()->object->Position(), listeners_.back()->object->Rotation()};
	if (!device_) return;
	Vec3 p = ears_.position, forward = ears_.rotation * Forward, up = ears_.rotation * Up;
	const float facing[] = {forward.x, forward.y, -forward.z, up.x, up.y, -up.z};
	alListener3f(AL_POSITION, p.x, p.y, -p.z);
	alListenerfv(AL_ORIENTATION, facing);
}

void Sound::EndFrame() {
	if (device_ && !device_->isComputing) FollowOutput();
	if (voices_.empty()) return;
	if (!world_.HasFocus())
		for (Voice& v : voices_) v.start += world_.time.realDelta, v.fadeStart += world_.time.realDelta;
	Listen();
	double now = world_.time.realNow;
	auto ringsOn = [&](const Voice& v) { // the device may be a little behind
		int state = 0;
		if (v.source) alGetSourcei(v.source, AL_SOURCE_STATE, &state);
		return state == AL_PLAYING && now < v.start + v.clip->Length() / v.settings.pitch + Lateness;
	};
	for (Voice& v : voices_) {
		if (v.stopped ? !v.source || now > v.fadeStart + v.fadeTime + Settling : IsOver(v) && !ringsOn(v))
			End(v);
		else if (!v.begun || v.fadeTime > 0)
			Refresh(v);
	}
	if (std::erase_if(voices_, [](const Voice& v) { return v.ended; }) && device_) device_->DropUnplayed(voices_);
}

void Sound::OnFocus(bool focused) {
	if (focused && device_ && !device_->isComputing) device_->SearchOutput(); // he may have seen to it
	for (const Voice& v : voices_) {
		int state = 0;
		if (v.source) alGetSourcei(v.source, AL_SOURCE_STATE, &state);
		if (focused && state == AL_PAUSED) alSourcePlay(v.source);
		if (!focused && state == AL_PLAYING) alSourcePause(v.source);
	}
}

// ---- Components

void AudioSource::Play() { PlayDelayed(0); }
void AudioSource::PlayDelayed(float seconds) {
	if (!IsActive() || !clip) return;
	if (loop) Stop();
	SoundSettings s{volume, loop, seconds, mute, pitch};
	if (spatial) s.position = object->Position();
	s.minDistance = minDistance, s.maxDistance = maxDistance;
	sound_ = world->Get<Sound>().Play(clip.Get(), s);
	halted_ = false;
}
void AudioSource::Stop() { world->Get<Sound>().Stop(sound_); }
bool AudioSource::IsPlaying() const { return sound_ && world->Get<Sound>().IsPlaying(sound_); }
float AudioSource::Time() const { return sound_ ? world->Get<Sound>().Time(sound_) : 0; }
void AudioSource::SetVolume(float v) {
	volume = v;
	if (sound_) world->Get<Sound>().SetVolume(sound_, v);
}
void AudioSource::SetMute(bool m) {
	mute = m;
	if (sound_) world->Get<Sound>().SetMute(sound_, m || halted_);
}
void AudioSource::OnEnable() {
	if (playOnAwake) Play();
}
void AudioSource::OnDisable() {
	if (loop) Stop();
}
void AudioSource::OnLateUpdate(float) {
	if (!sound_) return;
	if (bool halts = loop && world->time.scale == 0; std::exchange(halted_, halts) != halts) SetMute(mute);
	if (!spatial || place_ == object->PlaceVersion()) return;
	place_ = object->PlaceVersion();
	world->Get<Sound>().Move(sound_, object->Position());
}
REGISTER_COMPONENT(AudioSource)

void AudioListener::OnEnable() { world->Get<Sound>().listeners_.push_back(this); }
void AudioListener::OnDisable() {
	std::erase_if(world->Get<Sound>().listeners_, [this](auto& l) { return l.Get() == this; });
}
REGISTER_COMPONENT(AudioListener)
