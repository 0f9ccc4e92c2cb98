/*
 * Tests the save file PlayerData.dat by its bytes and by what GamePlayerPrefs makes of it in the
 * next run. A World is one sitting: it reads the file and normally writes unsaved values when it
 * ends, so blocks and helper lambdas open and close one to get a restart. Files beside it have
 * their own parts: .new is a write in progress, .earlier the fallback, .unread with a number a
 * file that could not be read, .replaced with a number a save that gave way to a found one.
 * TakeTrouble hands out each report once.
 */
#include "game/core/save/GamePlayerPrefs.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include <csignal>
#include <thread>

#include "engine/core/World.h"
#include "game/core/save/SaveFile.h"
#include "game/core/save/SaveTrouble.h"
#include "tests/TempFolder.h"

using GamePlayerPrefs::Trouble;

namespace {
struct SavedGame : testing::Test {
	TempFolder folder;
	World::Options Options() const { return {.dataDir = folder.path}; }
	std::string Json() const { return SaveFile::Unpack(folder.Read("PlayerData.dat")).value_or("no save"); }
};
} // namespace

TEST_F(SavedGame, TheFileIsRightToTheLastByte) {
	{
		World w(Options());
		GamePlayerPrefs::SetInt("gone", 1);
		GamePlayerPrefs::Clear();
		GamePlayerPrefs::SaveImmediate();
	}
	// The comparison gives the length because the very first byte is zero and would end the text.
	// After 22 bytes of head come the length 2, the text {} and a closing byte.
	const char empty[] = "\0\1\0\0\0\xff\xff\xff\xff\1\0\0\0\0\0\0\0\6\1\0\0\0\2{}\v";
	EXPECT_EQ(folder.Read("PlayerData.dat"), std::string(empty, 26));
	{
		World w(Options());
		EXPECT_FALSE(GamePlayerPrefs::HasKey("gone"));
		GamePlayerPrefs::SetInt("b", -7);
		GamePlayerPrefs::SetFloat("a", 5);
		GamePlayerPrefs::SetFloat("tenth", 0.1f);
		GamePlayerPrefs::SetString("text", "\"史\\\n\x7f{\"x\":1}" + std::string(92, '.'));
		// Replaces the number stored as b: the key keeps its first place and takes on the new
		// type.
		GamePlayerPrefs::SetString("b", "in its old place");
	}
	// 5 is written as 5.0, so that it stays apart from an int, and 0.1f with the digits of its
	// value as a double.
	std::string json = R"({"b":"in its old place","a":5.0,"tenth":0.10000000149011612,"text":"\"\u53f2\\\n\u007f{\"x\":1})" +
	    std::string(92, '.') + "\"}";
	ASSERT_EQ(json.size(), 189u); // two bytes of length: 61 + 128, 1
	// 0xbd is 189: the low seven bits, 61, plus the bit 128, which says that another byte follows.
	// That byte counts 128s, so the length is 61 + 1 * 128 = 189.
	EXPECT_EQ(folder.Read("PlayerData.dat"), std::string(empty, 22) + "\xbd\1" + json + "\v");
}

TEST_F(SavedGame, NothingConverts) {
	folder.Write("PlayerData.dat",
	    SaveFile::Pack(R"({"int":12,"float":5.0,"text":"12","big":3000000000,"null":null,"list":[1,{"a":2}],"yes":true})"));
	{
		World w(Options());
		// Each getter answers for its own type and otherwise returns the default passed to it,
		// even for the int 12 asked as a float. 3000000000 does not fit an int, so no getter
		// yields it, yet it is written back unchanged below.
		struct {
			const char* key;
			int i;
			float f;
			const char* s;
		} cases[] = {{"int", 12, -1, "-"}, {"float", -1, 5, "-"}, {"text", -1, -1, "12"}, {"big", -1, -1, "-"},
		    {"null", -1, -1, "-"}, {"list", -1, -1, "-"}, {"yes", -1, -1, "-"}};
		for (auto& c : cases) {
			EXPECT_TRUE(GamePlayerPrefs::HasKey(c.key)) << c.key;
			EXPECT_EQ(GamePlayerPrefs::GetInt(c.key, -1), c.i) << c.key;
			EXPECT_EQ(GamePlayerPrefs::GetFloat(c.key, -1), c.f) << c.key;
			EXPECT_EQ(GamePlayerPrefs::GetString(c.key, "-"), c.s) << c.key;
		}
		EXPECT_FALSE(GamePlayerPrefs::HasKey("Int"));
		EXPECT_EQ(GamePlayerPrefs::GetInt("Int"), 0);
		GamePlayerPrefs::SetInt("int", 13);
	}
	EXPECT_EQ(Json(), R"({"int":13,"float":5.0,"text":"12","big":3000000000,"null":null,"list":[1,{"a":2}],"yes":true})");
}

TEST_F(SavedGame, IsWrittenEveryFiveSecondsAndBeforeThePlayerLeaves) {
	World w(Options());
	w.time.scale = 0; // a pause of the game does not count
	GamePlayerPrefs::SetInt("seconds", 1, false);
	// 60 frames reach 6.0 s, past the tick at 5, but a value set with false asks for no write. 39
	// more reach 9.9 s, and only the last three, at 10.2 s, pass the next tick.
	for (int i = 0; i < 60; i++) w.Frame(0.1f);
	EXPECT_FALSE(folder.Has("PlayerData.dat"));
	GamePlayerPrefs::SetInt("coins", 1);
	for (int i = 0; i < 39; i++) w.Frame(0.1f);
	EXPECT_FALSE(folder.Has("PlayerData.dat"));
	for (int i = 0; i < 3; i++) w.Frame(0.1f);
	EXPECT_TRUE(GamePlayerPrefs::IsSaved());
	EXPECT_EQ(Json(), R"({"seconds":1,"coins":1})");

	GamePlayerPrefs::SetInt("coins", 2);
	w.SetPaused(true);
	EXPECT_EQ(Json(), R"({"seconds":1,"coins":2})");
	GamePlayerPrefs::SetInt("coins", 3);
	w.SetFocus(false);
	EXPECT_EQ(Json(), R"({"seconds":1,"coins":3})");
	GamePlayerPrefs::SetInt("seconds", 2, false); // it would wait for the next write, but there may be none
	w.SetFocus(true);
	w.SetFocus(false);
	EXPECT_EQ(Json(), R"({"seconds":2,"coins":3})");
}

TEST_F(SavedGame, ADiskThatTakesNothingLosesNothing) {
	{
		World w(Options());
		GamePlayerPrefs::SetInt("coins", 1);
		GamePlayerPrefs::SaveImmediate();

		GamePlayerPrefs::SetString("record", std::string(5000, 'x'));
		// Going over the limit raises this signal, which would end the process; ignored, it lets
		// the write fail with an error instead.
		std::signal(SIGXFSZ, SIG_IGN);
		rlimit before{}, full{1000, RLIM_INFINITY};
		getrlimit(RLIMIT_FSIZE, &before);
		// Only the soft limit is lowered, because a lowered hard limit could not be raised again
		// without privileges.
		full.rlim_max = before.rlim_max;
		setrlimit(RLIMIT_FSIZE, &full);
		GamePlayerPrefs::SaveImmediate();
		setrlimit(RLIMIT_FSIZE, &before);
		EXPECT_EQ(w.errorCount, 1);
		EXPECT_EQ(Json(), R"({"coins":1})");
		EXPECT_EQ(GamePlayerPrefs::TakeTrouble(), Trouble::NotSaved);
		// 5.1 s are enough for the next regular write, which succeeds now that the limit is
		// lifted.
		for (int i = 0; i < 51; i++) w.Frame(0.1f);
		EXPECT_EQ(GamePlayerPrefs::TakeTrouble(), Trouble::None);
		EXPECT_TRUE(GamePlayerPrefs::IsSaved());
		EXPECT_GT(Json().size(), 5000u);
	}
}

TEST_F(SavedGame, WhatCannotBeReadIsKept) {
	std::string whole = SaveFile::Pack(R"({"coins":7,"name":"goo","list":[1,2,3]})");
	// Empty, cut short, one byte too long, a list as root, JSON that breaks off, and lists nested
	// 100000 deep, which must be refused without exhausting the stack.
	std::vector<std::string> broken = {"", whole.substr(0, 30), whole + "x", SaveFile::Pack("[1]"), SaveFile::Pack("{\"coins\":"),
	    SaveFile::Pack("{\"a\":" + std::string(100000, '[') + std::string(100000, ']') + "}")};
	for (size_t i = 0; i < broken.size(); i++) {
		folder.Write("PlayerData.dat", broken[i]);
		World w(Options());
		EXPECT_EQ(GamePlayerPrefs::GetInt("coins", -1), -1);
		EXPECT_EQ(w.errorCount, 1);
		GamePlayerPrefs::SetInt("coins", 1);
		GamePlayerPrefs::SaveImmediate();
		EXPECT_EQ(folder.Read("PlayerData.dat.unread" + std::to_string(i + 1)), broken[i]);
		EXPECT_EQ(Json(), R"({"coins":1})");
	}
}

TEST_F(SavedGame, ADamagedFileCostsNoMoreThanOneSitting) {
	auto start = [&](int expected) {
		World w(Options());
		EXPECT_EQ(GamePlayerPrefs::GetInt("coins"), expected);
		EXPECT_EQ(GamePlayerPrefs::TakeTrouble(), w.errorCount ? Trouble::Damaged : Trouble::None);
		return w.errorCount;
	};
	for (int coins = 1; coins < 4; coins++) {
		World w(Options());
		GamePlayerPrefs::SetInt("coins", coins);
	}
	// The sittings above began with 0, 1 and 2 coins. The fallback holds what the last of them
	// began with, so a damaged file costs only the third coin and 2 come back.
	for (std::string damaged : {std::string("half a save"), SaveFile::Pack("[1]")}) {
		folder.Write("PlayerData.dat", damaged);
		EXPECT_EQ(start(2), 1);
		EXPECT_EQ(start(2), 0);
	}
	std::filesystem::remove(folder.path + "/PlayerData.dat"); // by a player who wants to begin anew
	// A file that is simply not there is no damage, so the fallback is not used.
	EXPECT_EQ(start(0), 0);
}

TEST_F(SavedGame, AFileOutOfReachIsLeftAloneUntilThePlayerGoesOn) {
	std::string file = folder.path + "/PlayerData.dat";
	folder.Write("PlayerData.dat.earlier", SaveFile::Pack(R"({"coins":5})"));
	auto put = [&](int kind) {
		if (kind == 0) std::filesystem::create_symlink("PlayerData.dat", file); // even asking whether it is there fails
		if (kind == 1) std::filesystem::create_symlink("a missing drive/PlayerData.dat", file);
		if (kind == 2) ASSERT_EQ(mkfifo(file.c_str(), 0600), 0); // who opens it waits for ever
	};
	for (int kind : {0, 1, 2}) {
		SCOPED_TRACE(kind);
		put(kind);
		// Until the player goes on, nothing is written and the sitting stays unsaved. After that,
		// the obstacle is moved aside and a regular file takes its place.
		for (bool goesOn : {false, true}) {
			World w(Options());
			GamePlayerPrefs::SetInt("more", 1);
			EXPECT_EQ(GamePlayerPrefs::GetInt("coins"), 5);
			EXPECT_EQ(GamePlayerPrefs::TakeTrouble(), Trouble::OutOfReach);
			if (goesOn) GamePlayerPrefs::GoOnWithoutFile();
			GamePlayerPrefs::SaveImmediate();
			EXPECT_EQ(GamePlayerPrefs::IsSaved(), goesOn);
			// For the link that points to itself this question fails; the error code keeps it from
			// throwing.
			std::error_code ignored;
			EXPECT_EQ(std::filesystem::is_regular_file(file, ignored), goesOn);
			EXPECT_EQ(w.errorCount, 1);
		}
		EXPECT_EQ(Json(), R"({"coins":5,"more":1})");
		std::filesystem::remove(file);
	}
	EXPECT_TRUE(std::filesystem::is_symlink(file + ".unread2"));
	EXPECT_FALSE(folder.Has("a missing drive"));
}

TEST_F(SavedGame, ASaveThatCanBeReadAgainIsOfferedOnce) {
	folder.Write("PlayerData.dat", SaveFile::Pack(R"({"coins":1})"));
	folder.Write("PlayerData.dat.unread1", SaveFile::Pack(R"({"coins":7,"GamePlayTime":3600})"));
	folder.Write("PlayerData.dat.unread2", "damaged");
	auto start = [&](Trouble expected, int coins, bool takes) {
		World w(Options());
		EXPECT_EQ(GamePlayerPrefs::GetInt("coins"), coins);
		EXPECT_EQ(GamePlayerPrefs::TakeTrouble(), expected);
		GamePlayerPrefs::SetInt("more", 1);
		if (!takes) return;
		EXPECT_EQ(GamePlayerPrefs::FoundPlayTime(), 3600);
		EXPECT_TRUE(GamePlayerPrefs::TakeFoundSave());
		GamePlayerPrefs::SetInt("coins", 99); // by what ends with the game
	};
	start(Trouble::FoundAgain, 1, false);
	// The offer is not reported a second time, but the found save can still be taken.
	start(Trouble::None, 1, true);
	start(Trouble::None, 7, false);
	EXPECT_TRUE(folder.Read("PlayerData.dat.replaced1").find("\"coins\":1") != std::string::npos);
}

TEST_F(SavedGame, AFolderThatComesLateIsWaitedFor) {
	std::filesystem::create_symlink("drive/save", folder.path + "/PlayerData.dat");
	// The folder is filled under another name and then renamed, so the save appears complete in
	// one step.
	std::thread drive([&] {
		usleep(150'000);
		std::filesystem::create_directory(folder.path + "/mounting");
		folder.Write("mounting/save", SaveFile::Pack(R"({"coins":7})"));
		std::filesystem::rename(folder.path + "/mounting", folder.path + "/drive");
	});
	{
		World w(Options());
		EXPECT_EQ(GamePlayerPrefs::GetInt("coins"), 7);
		GamePlayerPrefs::SetInt("coins", 8);
	}
	drive.join();
	// Saving goes through the link and does not put a file in its place.
	EXPECT_TRUE(std::filesystem::is_symlink(folder.path + "/PlayerData.dat"));
	EXPECT_EQ(SaveFile::Unpack(folder.Read("drive/save")), R"({"coins":8})");
}

TEST_F(SavedGame, AnyBytesAreReadWithoutHarm) {
	std::string whole = SaveFile::Pack(R"({"coins":7,"half":0.5,"name":"\u53f2 goo","list":[1,{"a":[]}],"x":null})");
	Random random(4);
	int readable = 0;
	testing::internal::CaptureStderr();
	for (int i = 0; i < 5000; i++) {
		std::string bytes = whole.substr(0, random.Chance(0.5f) ? whole.size() : size_t(random.Int(0, int(whole.size()))));
		for (int n = random.Int(0, 4); n > 0 && !bytes.empty(); n--) random.Pick(bytes) = char(random.Int(0, 256));
		folder.Write("PlayerData.dat", bytes);
		World w(Options());
		readable += GamePlayerPrefs::GetInt("coins") == 7;
		GamePlayerPrefs::ToJson();
		if (w.errorCount) std::filesystem::remove(folder.path + "/PlayerData.dat.unread1");
	}
	testing::internal::GetCapturedStderr();
	// The bytes must sometimes be readable and sometimes not, or the loop would have tried one
	// side only.
	EXPECT_GT(readable, 500);
	EXPECT_LT(readable, 4500);
}

TEST_F(SavedGame, SurvivesBeingKilledWhileItWrites) {
	Random random(5);
	int last = 0, cut = 0;
	for (int round = 0; round < 100 || cut < 10; round++) { // until enough of them were in the middle of a write
		ASSERT_LT(round, 5000);
		int told[2];
		ASSERT_EQ(pipe(told), 0);
		pid_t child = fork();
		if (child == 0) {
			World w(Options());
			int n = GamePlayerPrefs::GetInt("n");
			for (;;) {
				GamePlayerPrefs::SetInt("n", ++n);
				// Length and letter follow from n, so a mixture of two saves is noticed: n = 8
				// gives 31000 times the letter i.
				GamePlayerPrefs::SetString("record", std::string(size_t(1000 + n % 7 * 30000), char('a' + n % 26)));
				GamePlayerPrefs::SaveImmediate();
				if (write(told[1], &n, sizeof n) != sizeof n) _exit(1);
			}
		}
		// If this process kept the writing end open, the read loop below would never see the end
		// of the pipe.
		close(told[1]);
		int n = 0;
		ASSERT_EQ(read(told[0], &n, sizeof n), ssize_t(sizeof n)); // it is at work
		usleep(useconds_t(random.Int(0, 3000)));
		kill(child, SIGKILL);
		waitpid(child, nullptr, 0);
		while (read(told[0], &n, sizeof n) == ssize_t(sizeof n)) {
		}
		close(told[0]);
		// A .new file left behind shows that the kill came in the middle of a write.
		cut += folder.Has("PlayerData.dat.new");

		World w(Options());
		int found = GamePlayerPrefs::GetInt("n");
		// n is the last number reported. One more is right too, when the kill fell between the
		// save and its report.
		ASSERT_TRUE(found == n || found == n + 1) << found << " after " << n; // what was reported as saved is there
		ASSERT_GT(found, last);
		ASSERT_EQ(GamePlayerPrefs::GetString("record"), std::string(size_t(1000 + found % 7 * 30000), char('a' + found % 26)));
		ASSERT_EQ(w.errorCount, 0);
		last = found;
	}
}
