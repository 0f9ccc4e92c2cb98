#include <ebur128.h>

#include <array>
#include <cmath>
#include <fstream>
#include <map>
#include <numbers>
#include <set>

#include "engine/sound/Sound.h"
#include "game/core/scenes/LoadingScene.h"
#include "tests/play/Cleaner.h"
#include "tests/play/CrowdFighter.h"
#include "tests/play/Frames.h"
#include "tests/play/Racer.h"
#include "tests/play/StageHand.h"
#include "tests/play/Survivor.h"
#include "tests/play/tools/Trial.h"

using namespace GameConstant;

namespace {
constexpr int SampleRate = 44100;
constexpr double SpeakersLowest = 400; // Hz, of a phone
constexpr float Audible = 0.02f; // of full scale: a step at a sound's end that clicks

/// Takes away what lies below a phone's speaker.
class Speaker {
public:
	float Play(float x) {
		for (Slope& s : slopes_) x = s.Pass(x);
		return x;
	}

private:
	/// 12 dB an octave.
	struct Slope {
		explicit Slope(double quality) {
			double w = 2 * std::numbers::pi * SpeakersLowest / SampleRate, width = std::sin(w) / (2 * quality), all = 1 + width;
			in = (1 + std::cos(w)) / 2 / all, last = -2 * std::cos(w) / all, beforeLast = (1 - width) / all;
		}
		float Pass(float x) {
			double y = in * (double(x) - 2 * heard[0] + heard[1]) - last * played[0] - beforeLast * played[1];
			heard = {double(x), heard[0]}, played = {y, played[0]};
			return float(y);
		}
		double in, last, beforeLast;
		std::array<double, 2> heard{}, played{};
	};
	Slope slopes_[2]{Slope(0.54), Slope(1.31)}; // together they are flat down to it
};

class LoudnessMeter {
public:
	LoudnessMeter() : state_(ebur128_init(2, SampleRate, EBUR128_MODE_I)) {}
	~LoudnessMeter() { ebur128_destroy(&state_); }
	LoudnessMeter(const LoudnessMeter&) = delete;
	LoudnessMeter& operator=(const LoudnessMeter&) = delete;

	void Hear(const std::vector<float>& heard) { ebur128_add_frames_float(state_, heard.data(), heard.size() / 2); }
	/// LUFS, of all so far.
	double Loudness() const {
		double loudness = 0;
		ebur128_loudness_global(state_, &loudness);
		return loudness;
	}

private:
	ebur128_state* state_;
};

/// All that was heard while one tune played.
class Stretch {
public:
	void Hear(std::vector<float> heard) {
		for (size_t i = 0; i < heard.size(); i += 2) {
			float left = heard[i], right = heard[i + 1];
			peakOfSecond_ = std::max({peakOfSecond_, std::abs(left), std::abs(right)});
			middle_ += std::pow(double(left + right), 2), sides_ += std::pow(double(left - right), 2);
		}
		peak = std::max(peak, peakOfSecond_);
		if ((samples_ += heard.size() / 2) >= SampleRate) {
			samples_ = 0, seconds++;
			past += std::exchange(peakOfSecond_, 0.0f) > 1;
		}
		all_.Hear(heard);
		for (size_t i = 0; i < heard.size(); i++) heard[i] = speakers_[i % 2].Play(heard[i]);
		phone_.Hear(heard);
	}
	void Print(const std::string& tune) const {
		std::printf("%-18s %7d %6.1f %9.1f %6.0f%% %6.2f %6d\n", tune.c_str(), seconds, all_.Loudness(), phone_.Loudness(),
		    100 * std::sqrt(sides_ / middle_), double(peak), past);
	}

	int seconds = 0, past = 0; // past full scale
	float peak = 0;

private:
	LoudnessMeter all_, phone_;
	Speaker speakers_[2];
	double middle_ = 0, sides_ = 0; // energy
	size_t samples_ = 0;
	float peakOfSecond_ = 0;
};

/// How one file was heard.
struct Use {
	std::vector<int16_t> samples;
	std::multiset<double> begun; // real time
	std::vector<double> cut;
	int clicks = 0;
	float worstStep = 0; // at an end, of full scale

	int SelfCuts() const {
		return int(std::ranges::count_if(cut, [this](double time) { return begun.contains(time); }));
	}
};

/// Hears each frame as the game mixes it, before any limiter.
class Ear : public WorldPart {
public:
	struct Findings {
		std::map<std::string, Stretch> tunes;
		std::map<std::string, Use> files;
		double seconds = 0;
		std::ofstream recording;
	};

	explicit Ear(World& world) : world_(world), sound_(world.Get<Sound>()) {
		sound_.onSilence.Add([this](const HeardSound& s) { Note(s); });
		sound_.Render(0);
	}
	void EndFrame() override {
		std::vector<float> heard = sound_.Render(world_.time.realDelta);
		for (float x : heard) {
			auto sample = int16_t(std::clamp(x, -1.0f, 1.0f) * 32767);
			if (findings->recording.is_open()) findings->recording.write(reinterpret_cast<const char*>(&sample), sizeof sample);
		}
		findings->seconds += double(world_.time.realDelta);
		findings->tunes[sound_.Music().substr(sound_.Music().rfind('/') + 1)].Hear(std::move(heard));
	}

	Findings* findings = nullptr;

private:
	void Note(const HeardSound& s) {
		Use& use = findings->files[s.clip.Path()];
		if (use.samples.empty()) use.samples = s.clip.Unpack();
		use.begun.insert(s.start);
		if (s.isCut) use.cut.push_back(s.stop);
		size_t moment = size_t(s.clip.Rate() * s.clip.Channels() / 1000);
		size_t end = std::min(use.samples.size(), size_t(s.end * float(s.clip.Rate())) * size_t(s.clip.Channels()));
		float step = 0;
		for (size_t i = end - std::min(end, moment); i < end; i++)
			step = std::max(step, std::abs(float(use.samples[i]) / 32768) * s.volume);
		use.clicks += step > Audible;
		use.worstStep = std::max(use.worstStep, step);
	}

	World& world_;
	Sound& sound_;
};

/// Plays one place, and returns what kept it from its end.
std::string Play(World& world, Autopilot& player, const std::string& place) {
	auto idle = [&] { return PassTime(world, 60), std::string(); };
	auto clean = [&] { return Cleaner(world, DeviceKind::Gamepad).Play(); };
	const struct {
		std::string_view name;
		const char* scene;
		std::function<std::string()> play;
	} scenes[] = {{"run", SCENE_ENDLESS, [&] { return player.PlayRun(); }}, {"title", SCENE_Title, idle},
	    {"home", SCENE_MAINBASE, idle}, {"farm", SCENE_MERGESCENE, idle},
	    {"race", SCENE_RACE, [&] { return Racer(world, DeviceKind::Gamepad).Drive(); }}, {"hole", SCENE_CLEARRUBBISH, clean},
	    {"robot", SCENE_PUSHRUBBISH, clean}, {"arena", SCENE_SURVIVESTAGE, [&] { return FightForPoints(world, player); }},
	    {"stage", SCENE_MAINBASE, [&] { return StageHand(world, player).PlayStage(1); }}};
	for (auto& s : scenes) {
		if (s.name != place) continue;
		world.LoadScene(s.scene);
		PassTimeUntil(world, [&] { return world.ActiveScene() == s.scene && !LoadingScene::Loading(); }, 10);
		return s.play();
	}
	constexpr int LastWave = 12;
	return CrowdFighter(world, player).Play(place, LastWave);
}

/// False when something is wrong with it.
bool Print(const Ear::Findings& found) {
	constexpr double Often = 20; // times a minute
	bool isFine = true;
	std::printf("%-18s %7s %6s %9s %7s %6s %6s\n", "tune", "seconds", "LUFS", "on phones", "width", "peak", "past");
	for (auto& [tune, stretch] : found.tunes) {
		if (stretch.seconds > 2) stretch.Print(tune);
		isFine &= stretch.past == 0;
	}
	std::printf("\n%-24s %8s %11s %6s %10s\n", "file", "a minute", "cuts itself", "clicks", "worst step");
	for (auto& [file, use] : found.files) {
		double often = double(use.begun.size()) * 60 / found.seconds;
		if (often > Often || use.SelfCuts() || use.clicks)
			std::printf(
			    "%-24s %8.0f %11d %6d %9.1f%%\n", file.c_str(), often, use.SelfCuts(), use.clicks, double(use.worstStep) * 100);
		isFine &= use.clicks == 0;
	}
	return isFine;
}
} // namespace

/// Listens to the autopilot's whole run, or to the named places, through the game's own mixer. Prints what was heard during each
/// tune (loudness, also without what a phone can't play; the sides' strength beside the middle's; the highest peak before any
/// limiter; the seconds in which it went past full scale), and the files that are heard often, cut themselves off by starting
/// anew, or end with a click. Fails on a click, and on a second past full scale. FILE.raw takes the recording, as 16-bit stereo
/// at 44100 Hz.
int main(int argc, char** argv) {
	if (argc < 2)
		return std::fprintf(stderr,
		           "listen SEED [FILE.raw] [PLACE]...    run title home farm race hole robot arena stage waves drill outskirts "
		           "city\n"),
		       2;
	Ear::Findings found;
	std::vector<std::string> places(argv + 2, argv + argc);
	if (!places.empty() && places[0].ends_with(".raw")) {
		found.recording.open(places[0], std::ios::binary);
		places.erase(places.begin());
	}
	if (places.empty()) places = {"run"};
	bool isPlayed = true;
	for (const std::string& place : places) {
		World world(TrialOptions(argv[1]));
		MakeEngineParts(world);
		world.Get<Ear>().findings = &found;
		Autopilot player(world);
		if (world.options.seed > FirstVeteran) player.BecomeVeteran();
		std::string fault = Play(world, player, place);
		if (!fault.empty()) std::fprintf(stderr, "%s: %s\n", place.c_str(), fault.c_str());
		isPlayed &= fault.empty();
	}
	return Print(found) && isPlayed ? 0 : 1;
}
