/*
 * Stores a small record type as JSON text in GamePlayerPrefs and loads it again, to pin down the
 * written form and what becomes of text that does not fit the fields. Each World stands for one
 * run of the program; in the restart test the record reaches the second one through the data
 * folder. Text that is not fully understood is kept under a numbered .unread key.
 */
#include "game/core/save/GameDataBase.h"

#include <gtest/gtest.h>

#include "game/core/GameConstant.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "tests/TempFolder.h"

namespace {
struct Pet {
	std::string name;
	GameConstant::RoleType role{};
	FIELDS(name, role)
};
struct PetData : GameDataBase<PetData> {
	static constexpr const char* Key = "Pets";
	int fed = 3;
	float mood = 0.1f;
	std::vector<Pet> pets;
	std::map<std::string, int> toys;
	FIELDS(fed, mood, pets, toys)
};
} // namespace

TEST(GameDataBase, ARecordIsThereAgainAfterARestart) {
	TempFolder folder;
	{
		World w({.dataDir = folder.path});
		PetData& data = PetData::Instance();
		// Asking for the instance has already stored the record with its defaults, in the order
		// given to FIELDS.
		EXPECT_EQ(GamePlayerPrefs::GetString("Pets"), R"({"DataKey":"Pets","fed":3,"mood":0.1,"pets":[],"toys":{}})");
		data.pets = {{"Goo", GameConstant::RoleType::Tank}};
		data.toys["ball"] = 2;
		data.SaveData();
	}
	World w({.dataDir = folder.path});
	EXPECT_EQ(GamePlayerPrefs::GetString("Pets"),
	    R"({"DataKey":"Pets","fed":3,"mood":0.1,"pets":[{"name":"Goo","role":2}],"toys":{"ball":2}})");
	// Each load yields a copy of its own, so emptying the toys of one leaves the other as it was.
	PetData one = PetData::LoadData("Pets"), two = PetData::LoadData("Pets");
	one.toys.clear();
	EXPECT_EQ(two.toys["ball"], 2);
	EXPECT_EQ(two.pets.at(0).role, GameConstant::RoleType::Tank);
	EXPECT_EQ(w.errorCount, 0);
}

TEST(GameDataBase, WhatCannotBeReadIsKept) {
	World w({});
	GamePlayerPrefs::SetString("Pets", R"({"fed":9})"); // an old text without its key
	PetData old = PetData::LoadData("Pets");
	EXPECT_EQ(old.fed, 9);
	EXPECT_EQ(old.DataKey, "Pets");

	for (const char* broken : {"{\"fed\":", "[1]"}) {
		GamePlayerPrefs::SetString("Pets", broken);
		EXPECT_EQ(PetData::LoadData("Pets").fed, 3);
	}
	EXPECT_EQ(GamePlayerPrefs::GetString("Pets.unread1"), "{\"fed\":");
	EXPECT_EQ(GamePlayerPrefs::GetString("Pets.unread2"), "[1]");
	EXPECT_EQ(w.errorCount, 1) << "the text that breaks off";
}

TEST(GameDataBase, WhatIsOnlyPartlyUnderstoodIsKeptOnce) {
	World w({});
	const char* text = R"({"fed":9,"pets":{"name":"Goo"}})";
	GamePlayerPrefs::SetString("Pets", text);
	PetData::LoadData("Pets");
	// The second load meets the same text, which is already kept, so no .unread2 may appear.
	PetData data = PetData::LoadData("Pets");
	EXPECT_EQ(data.fed, 9);
	data.SaveData();
	EXPECT_EQ(GamePlayerPrefs::GetString("Pets.unread1"), text);
	EXPECT_FALSE(GamePlayerPrefs::HasKey("Pets.unread2"));

	GamePlayerPrefs::SetString("Pets", R"({"fed":2147483647})");
	// 2147483647 is cut down to ten million, and as that changes the value, the text is kept as
	// well.
	EXPECT_EQ(PetData::LoadData("Pets").fed, 10'000'000);
	EXPECT_TRUE(GamePlayerPrefs::HasKey("Pets.unread2"));
	EXPECT_EQ(w.errorCount, 0);
}
