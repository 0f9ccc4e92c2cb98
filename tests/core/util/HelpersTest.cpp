/*
 * Small helpers are checked by their results: easing curves, weighted draws, language choice,
 * asset texts and folder operations. The curves are plain functions, while the other tests first
 * create a World, which supplies such things as the device language and the asset folders. The
 * file test works on real files in a temporary folder.
 */
#include <gtest/gtest.h>

#include "game/core/save/FileControll.h"
#include "game/core/save/VTPlayerPrefs.h"
#include "game/core/util/EaseUtil.h"
#include "game/core/util/VTUtils.h"
#include "game/core/util/WeightedList.h"
#include "tests/Content.h"

TEST(EaseUtil, CurvesGoFromStartToEnd) {
	using namespace EaseUtil;
	float (*curves[])(float) = {Linear, SmoothStep, EaseInQuad, EaseOutCubic, EaseInOutQuart, EaseInOutQuint, EaseOutExpo,
	    EaseInOutCirc, EaseInBack, EaseOutBack, EaseInOutBack, EaseInElastic, EaseOutElastic, EaseInOutElastic, EaseInBounce,
	    EaseOutBounce, EaseInOutBounce, Bounce};
	for (auto curve : curves) {
		EXPECT_NEAR(curve(0), 0, 0.002f) << &curve - curves;
		EXPECT_NEAR(curve(1), 1, 0.002f) << &curve - curves;
	}
	EXPECT_FLOAT_EQ(EaseInOutQuart(0.5f), 0.5f);
	// 6/11 and 1.5/2.75 are the same point, about 0.545, yet the two bounce curves stand at 0.7
	// and 0.75 there, so they aren't interchangeable.
	EXPECT_NEAR(EaseOutBounce(6 / 11.0f), 0.7f, 1e-5f);
	EXPECT_FLOAT_EQ(Bounce(1.5f / 2.75f), 0.75f);
	// 2 to the power of 10 * (0.5 - 1) is 1/32.
	EXPECT_FLOAT_EQ(EaseInExpo(0.5f), 0.03125f);
	// The arguments begin with time, start, change and duration, so at time 2 of 2 the value is 5
	// + 10.
	EXPECT_EQ(Elastic(0, 5, 10, 2, 0, 0.3f), 5);
	EXPECT_EQ(Elastic(2, 5, 10, 2, 0, 0.3f), 15);
}

TEST(WeightedList, DrawsByWeight) {
	World w({});
	WeightedList<std::string> list{{1, "rare"}, {0, "never"}, {3, "often"}};
	std::map<std::string, int> drawn;
	for (int i = 0; i < 4000; i++) drawn[list.GetRandomWeightedItem().item]++;
	EXPECT_EQ(drawn.size(), 2u);
	// A weight of 1 out of 4 gives 1000 of 4000 draws. The standard deviation is about 27, so a
	// margin of 120 is hardly ever missed by chance.
	EXPECT_NEAR(drawn["rare"], 1000, 120);
	list = {{0, "never"}};
	EXPECT_EQ(list.GetRandomWeightedItem(), WeightedItem<std::string>());
}

TEST(VTUtils, SpeaksTheDevicesLanguageOrTheChosenOne) {
	for (auto [device, code] :
	    {std::pair("zh_CN", "chinese"), {"zh_TW", "chinesetraditional"}, {"en_GB", "english"}, {"xx", "unknown"}}) {
		World w({.language = device});
		EXPECT_EQ(VTUtils::GetLanguage(), code);
		// The chosen language comes back in lower case, and doesn't carry over to the world of the
		// next round.
		VTUtils::SetLanguage("Klingon");
		EXPECT_EQ(VTUtils::GetLanguage(), "klingon");
	}
}

TEST(VTUtils, ReadsTextsOfAssets) {
	Content content{{"ChannelProfile/a b/productInfo.json", "{}"}, {"empty.txt", ""}};
	World w(content.Options());
	EXPECT_EQ(VTUtils::ReadStreamingAssets("ChannelProfile/a b/productInfo.json"), "{}");
	EXPECT_FALSE(VTUtils::ReadStreamingAssets("empty.txt"));
	EXPECT_FALSE(VTUtils::ReadStreamingAssets("none.txt"));
}

TEST(FileControll, WalksAndCopiesFolders) {
	World w({});
	TempFolder folder;
	std::string f = folder.path + "/F";
	folder.Write("F/A/B/deep.TXT", "deep");
	folder.Write("F/top.txt", "one\r\ntwo\n");
	EXPECT_EQ(FileControll::GetSubFolders(f), (std::vector{f, f + "/A/", f + "/A/B/"}));
	// The extension matches whatever its case, and files of a folder come before those of its
	// subfolders.
	EXPECT_EQ(FileControll::GetFolderFiles(f, true, ".txt"), (std::vector{f + "/top.txt", f + "/A/B/deep.TXT"}));
	EXPECT_FALSE(FileControll::CreateFile(f + "/top.txt"));
	EXPECT_EQ(FileControll::ReadTxtFileLine(f + "/top.txt"), (std::vector<std::string>{"one", "two"}));
	EXPECT_FALSE(FileControll::ReadFile(f + "/none"));
	FileControll::CopyFolder(f, folder.path + "/G");
	EXPECT_EQ(folder.Read("G/A/B/deep.TXT"), "deep");
	EXPECT_FALSE(FileControll::CopyFile(f + "/top.txt", folder.path + "/G/top.txt", false));
	// Refusing to overwrite is the only step so far that reports an error. The missing file and
	// the existing one above just give false.
	EXPECT_EQ(w.errorCount, 1);
	EXPECT_EQ(FileControll::GetRelativePath(f + "/A/B", f), "/A/B");
	FileControll::DeleteFolder(f);
	EXPECT_FALSE(FileControll::FolderExist(f));
}
