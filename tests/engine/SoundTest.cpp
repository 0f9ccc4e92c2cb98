/*
 * Checks the sound engine by listening to what it puts out. Most tests use the SoundTest fixture,
 * which has no device: Frame moves the game's time on, and Render hands over the samples to be
 * measured. The SoundOutput tests go through SDL's disk and dummy drivers, and SoundServerTest
 * runs a PulseAudio server of its own to stop, kill and restart. They all play the files that
 * ToneFolder writes.
 */
#include "engine/sound/Sound.h"
#include "engine/core/ScratchFolder.h"

#include <AL/al.h>
#include <SDL.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <utility>

namespace {
constexpr int Rate = 22050;

/// A folder with "Tone": 3 s of a steady tone, "Other": the same, "Long": 6 s of it, and "Broken".
std::string ToneFolder() {
	// Static, so the folder lasts as long as the program and outlives each World that reads from
	// it; the files are written anew at each call.
	static const ScratchFolder own; // other programs test at the same time
	std::filesystem::path folder = own.path;
	std::vector<int16_t> samples(Rate * 6);
	// The peak of 10000 is about 0.31 of the full range, which leaves room for several tones at
	// once.
	for (size_t i = 0; i < samples.size(); i++) samples[i] = int16_t(10000 * std::sin(double(i) * 440 * 2 * 3.14159265 / Rate));
	uint32_t format = 16, rate = Rate, perSecond = Rate * 2;
	uint16_t kind = 1, channels = 1, block = 2, bits = 16;
	for (auto [name, seconds] : {std::pair("Tone.wav", 3u), {"Other.wav", 3u}, {"Long.wav", 6u}}) {
		// Three seconds are 44100 * 3 = 132300 bytes. The 36 are the header bytes that follow the
		// first size field: 4 for "WAVE", 8 + 16 for the format chunk and 8 for the head of the
		// data.
		uint32_t size = perSecond * seconds, rest = size + 36;
		std::ofstream out(folder / name, std::ios::binary);
		auto put = [&](auto& v) { out.write(reinterpret_cast<const char*>(&v), sizeof v); };
		out << "RIFF", put(rest), out << "WAVEfmt ", put(format), put(kind), put(channels), put(rate), put(perSecond);
		put(block), put(bits), out << "data", put(size);
		out.write(reinterpret_cast<const char*>(samples.data()), size);
	}
	// It starts like an Ogg file, so it is found and opened but can't be decoded.
	std::ofstream(folder / "Broken.ogg") << "OggS and then nothing";
	return folder.string();
}

class SoundTest : public testing::Test {
protected:
	// Has to stand before sound, which is taken from it: members are set up in the order they are
	// declared.
	World w{{.assets = {ToneFolder()}, .headless = true}};
	Sound& sound = w.Get<Sound>();

	void Wait(float seconds) {
		// Time passes in steps of 0.1 s, so shorter differences are rounded away.
		for (int i = 0; i < int(std::lround(seconds * 10)); i++) w.Frame(0.1f);
	}
	/// The middle strength of what is heard now.
	float Level() {
		sound.Render(0.1f); // changes glide in
		auto heard = sound.Render(0.2f);
		double sum = 0;
		for (float x : heard) sum += double(x) * double(x);
		// The root of the mean square, over both channels. A sine with a peak of 0.31 gives about
		// 0.22 before any gain, well above the 0.1 that the tests take as heard.
		return float(std::sqrt(sum / double(heard.size())));
	}
};
} // namespace

TEST_F(SoundTest, FadesInAStraightLineBetween5And30Metres) {
	sound.Play("Tone");
	float full = Level();
	ASSERT_GT(full, 0.1f);
	sound.StopAll();
	Wait(0.2f);
	// Between 5 and 30 m the share is (30 - distance) / 25: at 10 m that is 20 / 25 = 0.8.
	struct {
		float distance, share;
	} cases[] = {{1, 1}, {5, 1}, {10, 0.8f}, {17.5f, 0.5f}, {25, 0.2f}, {30, 0}, {60, 0}};
	float ahead = 0;
	for (auto& c : cases) {
		int id = sound.PlayAt({0, 0, c.distance}, "Tone");
		float level = Level();
		// The first case, at 1 m, is the measure for the others, so they compare only sounds that
		// have a place.
		if (!ahead) ahead = level;
		EXPECT_NEAR(level / ahead, c.share, 0.01f) << c.distance << " m";
		sound.Stop(id);
		Wait(0.2f);
	}
}

TEST_F(SoundTest, NothingIsHeardWithoutTheFocusAndAllGoesOnAfterwards) {
	sound.PlayMusic("Tone", 1, 0);
	float music = Level();
	w.SetFocus(false);
	int late = sound.Play("Other");
	// Longer than the 3 s of the clip: "late" can still be playing afterwards only if its time
	// stood still.
	Wait(5);
	EXPECT_LT(Level(), 0.001f);
	w.SetFocus(true);
	EXPECT_TRUE(sound.IsPlaying(late));
	sound.Stop(late);
	Wait(0.2f);
	EXPECT_NEAR(Level(), music, 0.01f);
}

TEST_F(SoundTest, TheListenerHearsFromItsPlace) {
	auto* ears = w.Create("ears");
	ears->SetPosition({100, 0, 0});
	ears->AddComponent<AudioListener>();
	sound.PlayAt({110, 0, 0}, "Tone"); // to its right
	auto heard = sound.Render(0.3f);
	double left = 0, right = 0;
	// Left and right samples alternate. The start is passed over, and the first index must be even
	// for the sides not to be swapped.
	for (size_t i = heard.size() / 2; i < heard.size(); i += 2) left += std::abs(heard[i]), right += std::abs(heard[i + 1]);
	EXPECT_GT(right, left * 2);
	ears->SetActive(false); // back to the middle of the world: 110 m away
	EXPECT_LT(Level(), 0.001f);
}

TEST_F(SoundTest, TimeGoesOnWithoutADevice) {
	w.time.scale = 0; // nor does a pause stop it
	// After 0.4 s "late" still waits, yet counts as playing. After 1 s it is at 1 - 0.5 = 0.5 s;
	// half a second at pitch 2 adds 1 s, making 1.5; another 0.9 s would bring it to 3.3, past its
	// end at 3 s.
	int late = sound.Play("Tone", {.delay = 0.5f}), loop = sound.Play("Tone", {.loop = true});
	Wait(0.4f);
	EXPECT_TRUE(sound.IsPlaying(late));
	EXPECT_NEAR(sound.Time(late), 0, 0.01f);
	Wait(0.6f);
	EXPECT_NEAR(sound.Time(late), 0.5f, 0.01f);
	sound.SetPitch(late, 2);
	Wait(0.5f);
	EXPECT_NEAR(sound.Time(late), 1.5f, 0.01f);
	Wait(0.9f);
	EXPECT_FALSE(sound.IsPlaying(late));
	EXPECT_TRUE(sound.IsPlaying(loop));
	EXPECT_EQ(sound.Count(), 1);
	sound.Stop(late); // harmless
	sound.Stop(loop);
	EXPECT_FALSE(sound.IsPlaying(loop));
}

TEST(SoundOutput, IsHeardAsSoonAsThereIsOne) {
	ScratchFolder folder;
	std::string file = folder.path + "/heard";
	SDL_setenv("SDL_DISKAUDIOFILE", file.c_str(), true);
	// No driver has this name, so the World starts without an output.
	SDL_SetHint(SDL_HINT_AUDIODRIVER, "none");
	{
		// The block ends the World, and with it the output, before the file is read.
		World w{{.assets = {ToneFolder()}, .headless = false, .picture = false}};
		w.Get<Sound>().Play("Tone");
		SDL_SetHint(SDL_HINT_AUDIODRIVER, "disk"); // somebody plugs it in
		w.SetFocus(false);
		w.SetFocus(true);
		w.Frame(0.01f);
		// Real time, as the driver writes on a thread of its own and not with the frames.
		SDL_Delay(200);
	}
	SDL_ResetHint(SDL_HINT_AUDIODRIVER);
	std::ifstream in(file, std::ios::binary);
	// The file is read as floats. A peak above 1 would mean a wrong format or an output that is
	// too loud.
	float sample, peak = 0;
	while (in.read(reinterpret_cast<char*>(&sample), sizeof sample)) peak = std::max(peak, std::abs(sample));
	EXPECT_GT(peak, 0.1f);
	EXPECT_LE(peak, 1);
}

TEST(SoundOutput, KeepsALongPieceUnpackedOnlyWhileSomebodyPlaysIt) {
	SDL_SetHint(SDL_HINT_AUDIODRIVER, "dummy");
	World w{{.assets = {ToneFolder()}, .headless = false, .picture = false}};
	Sound& sound = w.Get<Sound>();
	// Asks OpenAL itself. This relies on the unpacked piece getting buffer name 1, in the second
	// turn as well.
	auto isUnpacked = [] { return alIsBuffer(1) == AL_TRUE; };
	auto play = [&](const std::function<bool()>& done) {
		// Stops as soon as done holds, or after 100 frames. The delay gives work outside the
		// frames some real time.
		for (int frame = 0; frame < 100 && !done(); frame++) w.Frame(0.05f), SDL_Delay(1);
	};
	auto isGone = [&] { return !isUnpacked(); };
	for (int turn = 0; turn < 2; turn++) { // it comes back
		sound.PlayMusic("Long");
		play(isUnpacked);
		EXPECT_TRUE(isUnpacked()) << turn;
		int other = sound.Play("Long", {.loop = true});
		sound.StopMusic();
		// The looping effect still uses the piece, so this is expected to run through all its
		// frames in vain, as is the next call without the focus.
		play(isGone);
		w.SetFocus(false);
		play(isGone);
		EXPECT_TRUE(isUnpacked()) << turn << ": the other one rests";
		w.SetFocus(true);
		sound.Stop(other);
		play(isGone);
		EXPECT_FALSE(isUnpacked()) << turn;
	}
	SDL_ResetHint(SDL_HINT_AUDIODRIVER);
}

namespace {
/// A sound server of the test's own, whose output is a pipe.
class SoundServerTest : public testing::Test {
protected:
	ScratchFolder folder;
	std::string socket = "unix:" + folder.path + "/server", pipe = folder.path + "/pipe";
	// 0 means that no server runs.
	pid_t server = 0;

	void SetUp() override {
		if (std::system("command -v pulseaudio pactl >/dev/null") != 0) GTEST_SKIP() << "there is no PulseAudio here";
		// Set before Start, because the server, pactl and the game's own client inherit these and
		// so meet in the test's folder.
		setenv("PULSE_SERVER", socket.c_str(), true);
		setenv("PULSE_RUNTIME_PATH", folder.path.c_str(), true);
		setenv("PULSE_COOKIE", (folder.path + "/cookie").c_str(), true);
		if (!Start()) GTEST_SKIP() << "PulseAudio doesn't start here";
	}
	void TearDown() override {
		// TearDown also runs after a skipped SetUp. Without this check kill would get 0, which
		// signals the test's whole process group.
		if (server) End();
		for (const char* name : {"PULSE_SERVER", "PULSE_RUNTIME_PATH", "PULSE_COOKIE"}) unsetenv(name);
	}
	bool Start() {
		std::string protocol = "module-native-protocol-unix auth-anonymous=1 socket=" + folder.path + "/server";
		server = fork();
		if (server == 0) {
			setenv("HOME", folder.path.c_str(), true);
			unsetenv("DISPLAY");
			dup2(open("/dev/null", O_WRONLY), STDERR_FILENO);
			execlp("pulseaudio", "pulseaudio", "-n", "--daemonize=no", "--use-pid-file=no", "--exit-idle-time=-1", "-L",
			    protocol.c_str(), "-L", ("module-pipe-sink file=" + pipe).c_str(), nullptr);
			// Reached only if the program can't be run. _exit leaves the buffers and exit handlers
			// copied from the test alone.
			_exit(1);
		}
		// The server needs a moment to open its socket, so it is asked up to 100 times, 20 ms
		// apart.
		for (int tries = 0; tries < 100; tries++, SDL_Delay(20))
			if (Control("info")) return true;
		return false;
	}
	void End() {
		// SIGKILL also ends a server that SIGSTOP holds, as after a test that broke off early. The
		// exchange keeps TearDown from ending it twice.
		kill(server, SIGKILL);
		waitpid(std::exchange(server, 0), nullptr, 0);
	}
	static bool Control(const std::string& order) { return std::system(("pactl " + order + " >/dev/null 2>&1").c_str()) == 0; }

	/// Lets the game run until something comes out of the pipe.
	bool IsHeard(World& w) const {
		// Without O_NONBLOCK, open would wait for a writer and read for data, and the game would
		// get no frames meanwhile.
		int end = open(pipe.c_str(), O_RDONLY | O_NONBLOCK);
		bool isHeard = false;
		for (int frame = 0; frame < 200 && !isHeard; frame++) {
			w.Frame(0.05f);
			SDL_Delay(5);
			int16_t samples[4096];
			// Empties the pipe in each frame. Samples have 2 bytes, and those up to 1000 count as
			// silence.
			for (ssize_t size; (size = read(end, samples, sizeof samples)) > 0;)
				isHeard = isHeard || std::any_of(samples, samples + size / 2, [](int s) { return std::abs(s) > 1000; });
		}
		close(end);
		return isHeard;
	}
};
} // namespace

TEST_F(SoundServerTest, TheGameNeverWaitsForItAndComesBackToIt) {
	using Clock = std::chrono::steady_clock;
	kill(server, SIGSTOP); // it takes calls, and answers none
	auto start = Clock::now();
	World w{{.assets = {ToneFolder()}, .headless = false, .picture = false}};
	w.Get<Sound>().PlayMusic("Tone");
	for (int frame = 0; frame < 100; frame++) w.Frame(0.05f);
	// This is real time: a single call that waited for the halted server would hold up the test.
	EXPECT_LT(Clock::now() - start, std::chrono::seconds(3));
	kill(server, SIGCONT);
	EXPECT_TRUE(IsHeard(w));

	ASSERT_TRUE(Control("unload-module module-pipe-sink"));
	for (int frame = 0; frame < 100; frame++) w.Frame(0.05f);
	// The sink returns under the same path, and IsHeard opens the pipe anew at each call.
	ASSERT_TRUE(Control("load-module module-pipe-sink file=" + pipe));
	EXPECT_TRUE(IsHeard(w)) << "another output";

	End();
	for (int frame = 0; frame < 100; frame++) w.Frame(0.05f), SDL_Delay(2);
	// SDL names no driver once its audio is shut down, so this checks that the game has let go of
	// it.
	EXPECT_FALSE(SDL_GetCurrentAudioDriver()) << "the server needs the card when it is back";
	ASSERT_TRUE(Start());
	EXPECT_TRUE(IsHeard(w)) << "another server";
}

TEST_F(SoundTest, MusicFadesAndIsNotBegunTwice) {
	sound.PlayMusic("Tone", 0.5f, 1);
	Wait(0.5f);
	// Half a second into a fade of one second, so half of the final level.
	float half = Level();
	Wait(1);
	EXPECT_NEAR(half / Level(), 0.5f, 0.02f);
	int count = sound.Count();
	// The same piece again must neither start a second sound nor begin the fade anew.
	sound.PlayMusic("Tone", 0.5f, 1);
	EXPECT_EQ(sound.Count(), count);
	sound.MuteMusic(true);
	EXPECT_LT(Level(), 0.001f);
	int effect = sound.Play("Tone");
	EXPECT_GT(Level(), 0.1f);
	sound.MuteEffects(true);
	EXPECT_LT(Level(), 0.001f);
	EXPECT_TRUE(sound.IsPlaying(effect));
	sound.PlayMusic("Other", 1, 0.3f);
	Wait(0.5f);
	EXPECT_EQ(sound.Music(), "Other");
	sound.StopAll();
	Wait(0.1f);
	EXPECT_EQ(sound.Count(), 1); // the old piece has left, the new one stays
}

TEST_F(SoundTest, ManyAtOnceCostTheQuietest) {
	int near = sound.PlayAt({0, 0, 1}, "Tone");
	// Starts of one clip at the same moment share their loudness as a volley, so each start here
	// gets a frame of its own.
	w.Frame(0.031f);
	int far = sound.PlayAt({0, 0, 29}, "Tone");
	sound.Render(0.01f);
	// With near and far this makes 64. The starts take about 2 s in all, so none of the 3 s tones
	// has ended by itself.
	for (int i = 0; i < 62; i++) { // all that can be heard at a time
		w.Frame(0.031f);
		sound.Play("Tone");
	}
	EXPECT_TRUE(sound.IsPlaying(far));
	w.Frame(0.031f);
	// The 65th sound takes the place of far, which at 29 m has a share of only 1 / 25 = 0.04.
	sound.Play("Tone");
	EXPECT_FALSE(sound.IsPlaying(far));
	EXPECT_TRUE(sound.IsPlaying(near));
	sound.StopAll();
	w.Frame(0.031f);
	sound.Play("Tone"); // while all of them still fade
	Wait(0.2f);
	EXPECT_GT(Level(), 0);
}

TEST_F(SoundTest, AVolleyIsAsLoudAsItsLoudestShot) {
	sound.Play("Tone");
	float one = Level();
	sound.StopAll();
	Wait(0.2f);
	int last = 0;
	// Simply added up, these would be 2.2 times as loud as one.
	for (float volume : {0.2f, 0.5f, 1.0f, 0.5f}) last = sound.Play("Tone", volume);
	EXPECT_NEAR(Level() / one, 1, 0.01f);
	EXPECT_TRUE(sound.IsPlaying(last));
	Wait(0.1f);
	sound.Play("Tone");
	// A shot 0.1 s later is no longer part of the volley and adds to it.
	EXPECT_GT(Level() / one, 1.2f);
}

TEST_F(SoundTest, WhatIsStoppedFadesWithoutAClick) {
	int id = sound.Play("Tone");
	auto heard = sound.Render(0.1f);
	float steepest = 0;
	auto listen = [&](float& step) {
		auto next = sound.Render(1 / 60.0f);
		// Puts the last left and right sample of the block before in front, so a jump at the seam
		// is found too. Steps are taken over two samples to stay within one channel.
		next.insert(next.begin(), heard.end() - 2, heard.end());
		for (size_t i = 2; i < next.size(); i++) step = std::max(step, std::abs(next[i] - next[i - 2]));
		heard = next;
	};
	listen(steepest);
	sound.Stop(id);
	EXPECT_FALSE(sound.IsPlaying(id));
	float atTheEnd = 0;
	// 12 frames are 0.2 s, by which time the fade must have reached exactly zero.
	for (int frame = 0; frame < 12; frame++) w.Frame(1 / 60.0f), listen(atTheEnd);
	EXPECT_LT(atTheEnd, steepest * 1.05f);
	EXPECT_EQ(heard.back(), 0);
}

TEST_F(SoundTest, InAPauseOnlyLoopsOfObjectsAreSilent) {
	auto* o = w.Create("engine");
	auto* engine = o->AddComponent<AudioSource>();
	engine->clip = "Tone", engine->loop = true;
	engine->Play();
	w.time.scale = 0;
	Wait(0.1f);
	EXPECT_LT(Level(), 0.001f);
	w.time.scale = 1;
	Wait(0.1f);
	EXPECT_GT(Level(), 0.1f);
	engine->Stop();
	// Lets the engine fade out, so that the level below comes from the bell alone.
	Wait(0.2f);
	auto* bell = w.Create("bell")->AddComponent<AudioSource>();
	bell->clip = "Tone";
	bell->Play();
	w.time.scale = 0;
	w.Destroy(bell->object);
	Wait(0.2f);
	EXPECT_GT(Level(), 0.1f) << "what was struck rings out";
}

TEST_F(SoundTest, SourcesFollowTheirObjects) {
	auto* o = w.Create("engine");
	o->SetPosition({0, 0, 50});
	auto* source = o->AddComponent<AudioSource>();
	source->clip = "Tone";
	source->loop = true;
	source->Play();
	EXPECT_LT(Level(), 0.001f);
	o->SetPosition({0, 0, 2});
	// The source takes over the new place of its object during a frame.
	Wait(0.1f);
	EXPECT_GT(Level(), 0.05f);
	o->SetActive(false);
	EXPECT_FALSE(source->IsPlaying());
	Wait(0.1f);
	EXPECT_LT(Level(), 0.001f);
	o->SetActive(true); // plays as it wakes
	EXPECT_TRUE(source->IsPlaying());
	w.Destroy(o);
	// Unlike the bell that rings out, a loop must end with its object, or it would never stop.
	Wait(0.2f);
	EXPECT_EQ(sound.Count(), 0);
}

TEST_F(SoundTest, WhatIsMissingOrBrokenGivesOneMessage) {
	for (int i = 0; i < 3; i++) {
		// A failed Play still returns an id that can be asked about.
		EXPECT_FALSE(sound.IsPlaying(sound.Play("Nowhere")));
		EXPECT_FALSE(sound.IsPlaying(sound.Play("Broken")));
	}
	// One for each name, however often it is tried.
	EXPECT_EQ(w.errorCount, 2);
}
