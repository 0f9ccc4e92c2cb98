/*
 * Spoils the save folder between starts of the game and checks that it can still be played and
 * that nothing is lost. A symbolic link into a folder called drive plays the part of a removable
 * disk: renaming that folder cuts the link off, renaming it back plugs it in again. Most tests
 * start the game several times on one folder, so each start depends on what the ones before it
 * left.
 */
#include <climits>

#include "engine/core/File.h"
#include "engine/core/Preferences.h"
#include "engine/render/Screen.h"
#include "game/actors/rules/PlayerPropManager.h"
#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/DateUtils.h"
#include "game/data/GameData.h"
#include "game/data/SettingData.h"
#include "game/skills/rules/TalentManager.h"
#include "tests/Started.h"

TEST(DamagedSaves, AbsurdNumbersLeaveAGameThatCanBePlayed) {
	// One size is far too large and the other far too narrow; both must fall back to 1280 x 720.
	for (Int2 resolution : {Int2(60000, 60000), Int2(5, 720)}) {
		TempFolder saves;
		{
			// This first game only plants the numbers. It has to end before the second one starts,
			// which then reads them from the disk.
			Started game(saves);
			ASSERT_TRUE(game.Reaches("Title"));
			SettingData::Instance()->Resolution = resolution;
			SettingData::Instance()->SaveData();
			TalentData::Instance().talentDict = {{"AttackSpeed", INT_MAX}, {"Dodge", INT_MAX}};
			TalentData::Instance().SaveData();
			GamePlayerPrefs::SetInt("TalentManager_Refund_Add", 0);
			for (std::string key : {"GamePlayTime", "PLAY_DAY", "PropLevel_Hp"}) GamePlayerPrefs::SetInt(key, INT_MAX);
			GamePlayerPrefs::SetInt(DateUtils::GetDateToday(), INT_MAX);
		}
		Started game(saves);
		ASSERT_TRUE(game.Reaches("Title"));
		game.Play(2);
		EXPECT_EQ(game.world.Get<Screen>().Size(), Int2(1280, 720));
		// The game was played on with the count at INT_MAX: it must stay there, since one more
		// would wrap to a negative number. The checks for more than 0 below look for the same kind
		// of overflow.
		EXPECT_EQ(GameManager::Instance()->GetGamePlayTime(), INT_MAX);
		EXPECT_GT(GameManager::Instance()->GetTodayPlayCount(), 0);
		EXPECT_GT(GameData::Instance()->GetResourceByType(GameConstant::ResType::Card), 0);
		EXPECT_GT(PlayerPropManager::Instance()->GetCurrentProp(PropType::Hp), 100);
		TalentManager::Instance()->AddTalentLevel(TalentType::Dodge);
		EXPECT_EQ(TalentManager::GetLevel(TalentType::Dodge), TalentManager::MaxLevel);
	}
}

TEST(DamagedSaves, ASaveOutOfReachIsPlayedOnAndComesBack) {
	TempFolder saves;
	std::string drive = saves.path + "/drive", save = saves.path + "/PlayerData.dat";
	// One start of the game: `found` is the number of coins it must begin with, `left` the number
	// it ends with. With a question, the dialog must be up and is answered with OK; without one,
	// no dialog may be there. The result tells whether the game then wants to quit.
	auto play = [&](int found, int left, const char* question = "") {
		SCOPED_TRACE(left);
		Started game(saves);
		EXPECT_TRUE(game.Reaches("Title"));
		game.Play(1.5f);
		EXPECT_EQ(GamePlayerPrefs::GetInt("coin"), found);
		EXPECT_TRUE(game.Shows(question));
		EXPECT_EQ(game.world.FindDeep("DialogNew") != nullptr, *question != 0);
		if (*question) game.Click("Buttons/OK");
		game.Play(0.5f);
		GamePlayerPrefs::SetInt("coin", left);
		return game.world.WantsToQuit();
	};
	play(0, 10);
	std::filesystem::create_directory(drive);
	std::filesystem::rename(save, drive + "/save");
	std::filesystem::create_symlink(drive + "/save", save);
	play(10, 20);
	std::filesystem::rename(drive, drive + " unplugged");
	// The 20 are on the drive and out of reach, so the game goes on from 10, which the start
	// before had found. The 30 can't go through the broken link, yet the next start has to find
	// them.
	play(10, 30, "out of reach");
	std::filesystem::rename(drive + " unplugged", drive);
	// OK makes the game quit. The start after that finds 20, which is the drive's own save, and
	// neither the 30 nor the 40.
	EXPECT_TRUE(play(30, 40, "is back"));
	EXPECT_TRUE(std::filesystem::is_symlink(save));
	play(20, 50);
}

TEST(DamagedSaves, PreferencesThatCannotBeOpenedAreKeptAside) {
	TempFolder saves;
	// The link names itself as its target, so opening it runs in a circle and fails whatever
	// rights the user has.
	std::filesystem::create_symlink("preferences.json", saves.path + "/preferences.json"); // not even root can open it
	{
		Started game(saves);
		Preferences::SetInt("later", 1);
	}
	EXPECT_TRUE(std::filesystem::is_symlink(saves.path + "/preferences.json.unread1"));
}

TEST(DamagedSaves, WhatTheDeviceKnowsComesBackWithTheDisk) {
	TempFolder saves;
	std::string drive = saves.path + "/drive";
	std::filesystem::create_directory(drive);
	auto play = [&](const char* key, const char* code, const char* knows) {
		SCOPED_TRACE(key);
		Started game(saves);
		EXPECT_TRUE(game.Reaches("Title"));
		game.Play(0.5f);
		// A known key reads as 1 and an unknown one as 0, which is compared with whether its word
		// occurs in `knows`: "first unplugged" asks for 1, 1 and 0.
		for (const char* choice : {"first", "unplugged", "back"})
			EXPECT_EQ(Preferences::GetInt(choice), std::string(knows).find(choice) != std::string::npos) << choice;
		Preferences::SetInt(key, 1);
		std::string answer;
		GameApplication::Instance()->onGiftCodeCallback.Add(GameApplication::Instance(), [&](auto& text) { answer = text; });
		GameApplication::Instance()->SendGiftCode(code);
		game.Play(0.5f);
		return answer.find("\"success\":true") != std::string::npos;
	};
	EXPECT_TRUE(play("first", "SLIME", ""));
	for (const char* file : {"preferences.json", "Device/state.json"}) {
		std::string path = saves.path + "/" + file, onDrive = drive + "/" + std::filesystem::path(file).filename().string();
		std::filesystem::rename(path, onDrive);
		std::filesystem::create_symlink(onDrive, path);
	}
	std::filesystem::rename(drive, drive + " unplugged");
	play("unplugged", "", "");
	std::filesystem::rename(drive + " unplugged", drive);
	// The code was used up in the first start, before the disk went away. Both keys must be known
	// now: the one from the disk and the one set while it was gone.
	EXPECT_FALSE(play("back", "SLIME", "first unplugged")) << "a code is good once";
	EXPECT_TRUE(std::filesystem::is_symlink(saves.path + "/preferences.json"));
	play("last", "", "first unplugged back");
}

TEST(DamagedSaves, AllIsWrittenAsSoonAsTheDiskTakesItAndATroubleIsToldOnce) {
	TempFolder saves;
	World w({.dataDir = saves.path});
	for (int trouble = 1; trouble < 3; trouble++) {
		std::vector<std::string> blockers; // a file can't be written while there is a folder of that name
		for (const char* file : {"preferences.json", "PlayerData.dat"}) blockers.push_back(saves.path + "/" + file + ".new");
		for (auto& blocker : blockers) std::filesystem::create_directory(blocker);
		Preferences::SetInt("bought", trouble), GamePlayerPrefs::SetInt("coins", trouble);
		// Twelve seconds with both files blocked must add a single error, however often writing is
		// tried. Six seconds without the folders must then be enough to write the values, with no
		// further change to set it off.
		for (int frame = 0; frame < 120; frame++) w.Frame(0.1f);
		EXPECT_EQ(w.errorCount, trouble);
		for (auto& blocker : blockers) std::filesystem::remove(blocker);
		for (int frame = 0; frame < 60; frame++) w.Frame(0.1f);
		EXPECT_TRUE(saves.Read("preferences.json").find("\"bought\":" + std::to_string(trouble)) != std::string::npos);
		EXPECT_TRUE(GamePlayerPrefs::IsSaved());
	}
}

TEST(DamagedSaves, ASecondProgramOnOneFolderEndsBeforeItWrites) {
	TempFolder saves;
	auto start = [&] { return RunApp({"--headless", "--data-dir", saves.path}, {.firstScene = "Application"}); };
	{
		FolderLock first(saves.path);
		EXPECT_EQ(start(), 1);
		// Empty even while the lock is held: neither the lock nor the refused program leaves a
		// file here.
		EXPECT_TRUE(std::filesystem::is_empty(saves.path));
	}
	EXPECT_EQ(start(), 0);
	EXPECT_TRUE(saves.Has("PlayerData.dat"));
}
