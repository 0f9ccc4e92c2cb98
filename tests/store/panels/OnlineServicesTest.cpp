/*
 * Plays the account window as a player does, to check cloud saves, gift codes and the service
 * buttons, along with the tip for bonus tokens. A Customer starts at home, opens the window and
 * presses widgets by name. Where a test silences the device, requests are only noted and the
 * answers come through Hear, so they can be broken, late or unasked for. Otherwise the device
 * answers by itself and keeps its files in the Device folder of the save folder, which lets a test
 * carry them to another folder or damage them. Several tests start the game again on the same
 * folder to see what really was saved.
 */
#include "game/core/bridge/OpenGiftCodes.h"
#include "game/data/SettingData.h"
#include "game/data/TokenConfig.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/missions/rules/TaskManager.h"
#include "game/store/panels/CloudGameSave.h"
#include "game/store/panels/GiftCode.h"
#include "game/store/panels/ServiceButtons.h"
#include "tests/store/Customer.h"

using GameConstant::ResType;

namespace {
constexpr const char* CloudLoaded = "callback_load_cloud_file_Result";
constexpr const char* CodeAnswered = "callback_gift_code_result";

void OpenAccount(Customer& game) { game.Press({"Pause", "Account"}); }
// Open the account window first, as the field is looked up among the widgets.
void TypeCode(Customer& game, const char* code) { game.Widget("Code")->GetComponent<InputField>()->SetText(code); }
} // namespace

// ---- The cloud

TEST(Cloud, BringsASaveWholeIntoAnEmptyFolder) {
	TempFolder first, second;
	{
		Customer game(first);
		GameData::Instance()->SetResourceByType(ResType::Sugar, 4321);
		GameData::Instance()->SetPotatoMaxWave(17);
		// Quotes, Chinese characters and a line break have to survive the way through the cloud
		// file unchanged.
		GamePlayerPrefs::SetString("Note", "\"史莱姆\"\n");
		OpenAccount(game);
		game.Press({"Cloud"});
		EXPECT_TRUE(game.Shows("No copy yet"));
		// Asks directly, without the button and its question, while there is nothing to download.
		game.world.Find<CloudGameSave>()->DownloadGameData();
		game.Play(0.5f);
		EXPECT_TRUE(game.Shows("There is no save in the cloud."));
		game.Press({"OK", "Here/Upload", "OK", "OK"});
		EXPECT_FALSE(game.Shows("No copy yet"));
	}
	// Only the cloud file moves over, so whatever the second folder shows later came through the
	// download.
	second.Write("Device/cloud.json", first.Read("Device/cloud.json"));
	{
		Customer game(second);
		OpenAccount(game);
		game.Press({"Cloud"});
		EXPECT_TRUE(game.Shows("top wave 17"));
		game.Press({"There/Download", "OK"});
		game.Play(6); // an autosave
		// The download takes effect at the next start, so the game asks to quit. The autosave just
		// before must not win over the copy.
		game.Press({"OK"});
		EXPECT_TRUE(game.world.WantsToQuit());
	}
	std::filesystem::create_directory(second.path + "/Device/state.json.new"); // so it can't note that the copy was taken
	// The first start takes 4321 from the copy and adds 1. The second has to find 4322; if it took
	// the copy again, 4321 would be back.
	for (int sugar : {4321, 4322}) {
		Customer game(second);
		EXPECT_EQ(Amount(ResType::Sugar), sugar);
		EXPECT_EQ(GameData::Instance()->GetPotatoMaxWave(), 17);
		EXPECT_EQ(GamePlayerPrefs::GetString("Note"), "\"史莱姆\"\n");
		GameData::Instance()->AddResourceByType(ResType::Sugar, 1);
		// The blocked file may have caused errors, and the Customer's destructor fails the test on
		// any that are left.
		game.world.errors.clear();
	}
}

TEST(TokenTip, NamesTheTokensThatWerePaid) {
	TempFolder saves;
	Customer game(saves);
	BuilderGameData::Instance().Unlock(BuilderItemType::BuildingGotcha);
	for (int left : {20, 0}) {
		TokenGameData& day = TokenGameData::Instance();
		// Both marks are reset so that each round can pay and announce afresh. With 20 drops left
		// the tip names 20, with 0 there is no tip.
		day.isGetMainStageReward = day.isShowMainStageReward = false;
		day.isInit = true;
		day.leftDrops = left;
		TokenGameData::CheckMainStageReward();
		TokenGameData::CheckShowMainStageReward();
		game.Play(0.3f);
		EXPECT_EQ(game.Shows("bonus: 20!"), left > 0);
		EXPECT_FALSE(game.Shows("bonus: 0!"));
		// The next round expects no "bonus: 20!", so this tip has to be gone by then.
		game.Play(6);
	}
}

TEST(Cloud, ADamagedCopyNeverReplacesTheSave) {
	for (bool afterTheDownload : {false, true}) {
		TempFolder saves;
		// Changes one digit of the saved amount. The file still reads as well-formed text, so only
		// a check of its content can tell.
		auto damage = [&] { saves.Write("Device/cloud.json", Replaced(saves.Read("Device/cloud.json"), "777001", "777002")); };
		{
			Customer game(saves);
			GameData::Instance()->SetResourceByType(ResType::Sugar, 777001);
			OpenAccount(game);
			game.Press({"Cloud", "Here/Upload", "OK", "OK"});
			// From here 5 is the player's own amount; 777001 or 777002 after the restart would
			// mean that the copy had replaced it.
			GameData::Instance()->SetResourceByType(ResType::Sugar, 5);
			if (!afterTheDownload) damage();
			game.Press({"There/Download", "OK"});
			EXPECT_TRUE(game.Shows(afterTheDownload ? "Downloaded" : "Loading failed"));
		}
		// In the second round the download has already succeeded, and the damage comes before the
		// next start. That start has to check the copy again and keep the 5.
		damage();
		Customer game(saves);
		EXPECT_EQ(Amount(ResType::Sugar), 5);
	}
}

TEST(Cloud, TakesOnlyASoundAnswerThatIsAwaited) {
	TempFolder saves;
	Customer game(saves);
	game.SilenceTheDevice();
	OpenAccount(game);
	// The time is in milliseconds: 90061999 is 90061 whole seconds, which is 25 hours, 1 minute
	// and 1 second, shown as 25:01:01. The tag in the summary must appear as plain text.
	const char* sound = R"({"playedTime":90061999,"summary":"<b>far"})";
	// A wrong type, a text cut short, a missing summary, a negative time, a list instead of an
	// object, and at last no answer at all: each ends in the same failure and takes the waiting
	// dialog away.
	for (const char* broken : {R"({"playedTime":"x","summary":"s"})", R"({"playedTime":1000,"summ)", R"({"playedTime":1000})",
	         R"({"playedTime":-5000,"summary":"s"})", "[]", (const char*)nullptr}) {
		SCOPED_TRACE(broken ? broken : "silence");
		game.Press({"Cloud"});
		EXPECT_TRUE(game.IsWaiting());
		game.HearOrWait(CloudLoaded, broken);
		EXPECT_TRUE(game.Shows("Loading failed") && !game.IsWaiting());
		game.Press({"OK"});
		game.Hear(CloudLoaded, sound); // late
		EXPECT_TRUE(game.Shows("No copy yet"));
		game.Press({"CloudPanel/Window/Close"});
	}
	game.Press({"Cloud"});
	// Closing the panel during a request must take the waiting dialog with it.
	game.world.Find<CloudGameSave>()->Close();
	game.Play(0.5f);
	EXPECT_FALSE(game.IsWaiting());

	game.Press({"Cloud"});
	game.Hear(CloudLoaded, sound);
	game.Hear("callback_download_cloud_file_Result", "1"); // nobody asked
	EXPECT_TRUE(game.Shows("25:01:01") && game.Shows("<b>far") && !game.Shows("Downloaded"));
	// Only "1" means success, so "0" and "yes" both fail. Silence ends an upload as failed, but
	// leaves a download open. It has to come last, because the answer in the race below belongs to
	// that open download.
	for (const char* result : {"0", "yes", (const char*)nullptr}) { // the last download stays open
		game.Press({"There/Download", "OK"});
		game.HearOrWait("callback_download_cloud_file_Result", result);
		EXPECT_TRUE(game.Shows(result ? "Loading failed" : "Still downloading"));
		game.Press({"OK", "Here/Upload", "OK"});
		game.HearOrWait("callback_upload_cloud_file_Result", result);
		EXPECT_TRUE(game.Shows("Upload failed"));
		game.Press({"OK"});
	}
	game.world.LoadScene("Race");
	game.Play(2);
	game.Hear("callback_download_cloud_file_Result", "1");
	EXPECT_TRUE(game.Shows("Downloaded")) << "all that is played from now on would be lost";
}

TEST(Cloud, CapsAPlayTimeThatDoesNotFit) {
	TempFolder saves;
	{
		Customer game(saves);
		// 3,000,000 times 1000 is 3,000,000,000 and exceeds 2147483647, the largest 32-bit int.
		// The expected 2147483000 is the largest multiple of 1000 that fits.
		GamePlayerPrefs::SetInt("GamePlayTime", 3'000'000);
	}
	Customer game(saves);
	OpenAccount(game);
	game.Press({"Cloud"});
	// Silenced only now, so that the panel's own loading still got its answer and just the upload
	// is noted.
	game.SilenceTheDevice();
	game.Press({"Here/Upload", "OK"});
	EXPECT_TRUE(game.requests["UploadGameFileToCloud"].starts_with(R"({"playedTime":2147483000,"summary":"Slime level)"));
}

// ---- Gift codes

TEST(GiftCode, IsGoodOnceAndPaysBeforeItsButton) {
	TempFolder saves;
	Customer game(saves);
	int screws = Amount(ResType::Screw);
	OpenAccount(game);
	game.Press({"Redeem"});
	EXPECT_TRUE(game.Shows("Type a code first."));
	TypeCode(game, "SLIME");
	game.Press({"Redeem"});
	EXPECT_TRUE(game.Shows("+20"));
	// The screws are there before Get is pressed, and the presses below must not add to them.
	EXPECT_EQ(Amount(ResType::Screw), screws + 20);
	EXPECT_TRUE(GamePlayerPrefs::IsSaved()) << "the code is spent";
	auto* panel = game.world.Find<GiftCodePanel>();
	for (int click = 0; click < 2; click++) panel->OnGetBtnClick();
	game.Play(0.5f);
	EXPECT_EQ(game.Widget("Code")->GetComponent<InputField>()->text, "") << "room for the next";
	TypeCode(game, "SLIME");
	game.Press({"Redeem"});
	EXPECT_TRUE(game.Shows("1002 This code has been used."));
	EXPECT_EQ(Amount(ResType::Screw), screws + 20);
}

TEST(GiftCode, PaysOnceWheneverTheGameIsKilled) {
	for (int frames = 0; frames < 4; frames++) {
		SCOPED_TRACE(frames);
		TempFolder saves, atTheCut;
		int screws = 0;
		{
			Customer game(saves);
			screws = Amount(ResType::Screw);
			OpenAccount(game);
			TypeCode(game, "SLIME");
			game.Click("Redeem");
			// Counts the frames between the click and the cut by hand, from none to three.
			for (int i = 0; i < frames; i++) game.world.Frame(1 / 60.0f);
			// The copy is taken while the game runs, so nothing it writes when it ends can reach
			// it.
			std::filesystem::copy(saves.path, atTheCut.path, std::filesystem::copy_options::recursive);
		}
		// The first start has to make up for a payment that was cut off, the second must not
		// repeat it: 20 screws more both times.
		for (int start = 0; start < 2; start++) {
			Started game(atTheCut);
			ASSERT_TRUE(game.Reaches("Title"));
			game.Play(1);
			EXPECT_EQ(Amount(ResType::Screw), screws + 20);
		}
		Customer game(atTheCut);
		OpenAccount(game);
		TypeCode(game, "SLIME");
		game.Press({"Redeem"});
		EXPECT_TRUE(game.Shows("1002 This code has been used."));
	}
}

// Wraps entries, separated by commas, into a reply that reports no error.
static std::string GiftOf(const std::string& list) { return R"({"error":0,"content_obj":[)" + list + "]}"; }

TEST(GiftCode, GrantsOnlyWhatAReplySpellsOut) {
	TempFolder saves;
	Customer game(saves);
	game.SilenceTheDevice();
	OpenAccount(game);
	const char *failed = "couldn't be redeemed", *unreadable = "can't be read";
	std::string sound = R"({"name":"Screw","number":100})";
	struct Case {
		std::string reply;
		const char* toast;
		// What the reply adds to the 1 screw that each round starts with.
		int screws = 0;
	};
	// Replies that are cut off, lack a numeric error, list nothing or nest 100,000 deep fail as a
	// whole. An amount must be a positive number that fits: 4294967297 would turn into 1 if cut to
	// 32 bits. After an unreadable entry nothing more is paid, so the screws on both sides of
	// "skin" bring 100, not 200. A name can also be a number: "7" pays screws. The last reply
	// would exceed the largest int by one and stops there.
	for (const Case& c : std::vector<Case>{{"", failed}, {R"({"error":0,"content_obj":[{"na)", failed},
	         {R"({"content_obj":[)" + sound + "]}", failed}, {R"({"error":"0"})", failed}, {GiftOf(""), failed},
	         {std::string(100'000, '[') + std::string(100'000, ']'), failed}, {R"({"error":1001,"message":"M"})", "1001M"},
	         {GiftOf(R"({"name":"Screw","number":-5})"), unreadable},
	         {GiftOf(R"({"name":"Screw","number":4294967297})"), unreadable},
	         {GiftOf(R"({"name":"Screw","number":"9"})"), unreadable}, {GiftOf(R"({"name":"Skin","number":9999})"), unreadable},
	         {GiftOf(sound + R"(,{"name":"skin","number":101},)" + sound), unreadable, 100},
	         {GiftOf(R"({"name":"7","number":3},{"name":"Skin","number":101},{"name":"Wing","number":5})"), "A gift!", 3},
	         {GiftOf(sound + R"(,{"name":"Skin","number":101},{"name":"Skin","number":108})"), "A gift!", 100},
	         {GiftOf(R"({"name":"Screw","number":2147483647})"), "A gift!", INT32_MAX - 1}}) {
		SCOPED_TRACE(c.reply.substr(0, 100));
		GameData::Instance()->SetResourceByType(ResType::Screw, 1);
		// Two spaces count as a code and are sent untrimmed, as the check after the loop shows.
		TypeCode(game, "  ");
		game.Press({"Redeem"});
		game.Hear(CodeAnswered, c.reply);
		EXPECT_TRUE(game.Shows(c.toast) && !game.IsWaiting());
		// Where screws were paid a panel is open, and Get closes it. Otherwise there must be none.
		if (c.screws) game.Press({"Get"});
		game.Hear(CodeAnswered, GiftOf(sound)); // nobody waits for it
		EXPECT_FALSE(game.world.Find<GiftCodePanel>());
		EXPECT_EQ(Amount(ResType::Screw), 1 + c.screws);
		game.Play(3); // until the toast is gone
	}
	EXPECT_EQ(game.requests["SendGiftCode"], "  ");
	const GameData& owned = *GameData::Instance();
	EXPECT_TRUE(owned.IsGiftSlimeSkin(101) && owned.IsSlimeSkinUnlock(101) && owned.IsWingSkinUnlock(5));
	EXPECT_EQ(TaskManager::GetTaskData(TaskName::GetVipSkin), 2) << "101 and 108, once each";
}

TEST(GiftCode, OneIsOpenAtATimeAndPaysWhateverSceneItsAnswerComesIn) {
	TempFolder saves;
	Customer game(saves);
	game.SilenceTheDevice();
	auto redeem = [&](const char* code) {
		TypeCode(game, code);
		game.Press({"Redeem"});
	};
	auto screws = [](int number) { return GiftOf(R"({"name":"Screw","number":)" + std::to_string(number) + "}"); };
	int before = Amount(ResType::Screw);
	OpenAccount(game);
	redeem("FIRST");
	// Empties the note as it reads it, so that a further request would show up below.
	EXPECT_EQ(std::exchange(game.requests["SendGiftCode"], ""), "FIRST");
	// Longer than the game waits. The dialog goes, but the code stays open, and while it does no
	// other is sent, not even the same one again.
	game.Play(15.4f);
	for (const char* code : {"SECOND", "FIRST"}) {
		EXPECT_TRUE(game.Shows("still being checked") && !game.IsWaiting());
		game.Play(3);
		redeem(code);
	}
	EXPECT_EQ(game.requests["SendGiftCode"], "") << "its answer could be taken for the first one's";

	game.world.LoadScene("Race");
	game.Play(2);
	// Cleared just before the answer, so that anything in it afterwards would come from the gift.
	GameData::Instance()->runGains.clear();
	game.Hear(CodeAnswered, screws(1));
	EXPECT_EQ(Amount(ResType::Screw), before + 1);
	EXPECT_TRUE(GameData::Instance()->runGains.empty()) << "no result counts it";
	EXPECT_FALSE(game.world.Find<GiftCodePanel>()) << "he is driving";
	// The screws came during the race, but the panel that shows them waits until the player is
	// home.
	game.world.LoadScene("Mainbase");
	game.Play(0.5f);
	EXPECT_TRUE(game.Shows("A gift!"));
	game.Press({"Get"});
	OpenAccount(game);
	redeem("USED");
	// The wait is over before the answer comes, and the refusal still has to be shown.
	game.Play(16);
	game.Hear(CodeAnswered, R"({"error":7,"message":"used"})");
	EXPECT_TRUE(game.Shows("7used")) << "he still wants to know";
	redeem("SECOND");
	game.Hear(CodeAnswered, ""); // it may be spent or not

	// The empty reply settled nothing, so SECOND is still open in the title and THIRD is turned
	// away until the answer with 20 screws arrives.
	game.world.LoadScene("Title");
	game.Play(0.5f);
	EXPECT_EQ(game.requests["SendGiftCode"], "SECOND") << "asked again";
	game.Press({"Settings", "Account"});
	redeem("THIRD");
	EXPECT_TRUE(game.Shows("still being checked") && !game.IsWaiting());
	game.Hear(CodeAnswered, screws(20));
	game.Press({"Get"});
	redeem("THIRD");
	game.Hear(CodeAnswered, screws(300));
	// 1 from FIRST, 20 from SECOND and 300 from THIRD make 321; the refused USED adds nothing.
	EXPECT_EQ(Amount(ResType::Screw), before + 321);
	EXPECT_EQ(game.requests["SendGiftCode"], "THIRD");
	EXPECT_TRUE(OpenGiftCodes::Instance().codes.empty());
}

// ---- Pages and links

TEST(ServiceButtons, OpenTheirPagesAndAreThereOnlyForWhatTheDeviceCanDo) {
	TempFolder saves;
	Customer game(saves);
	OpenAccount(game);
	for (auto [button, words] :
	    {std::pair("Privacy", "data folder"), {"Terms", "No real money"}, {"HealthyPlay", "Take a break"}}) {
		game.Press({button});
		EXPECT_TRUE(game.Shows(words)) << button;
		game.Press({"OK"});
	}
	for (const char* button : {"Feedback", "SignOut", "Delete"}) EXPECT_FALSE(game.Widget(button)) << "there is no account";
}

TEST(ServiceButtons, AnAccountIsDeletedOnlyAfterAQuestion) {
	TempFolder saves;
	Customer game(saves);
	game.SilenceTheDevice();
	OpenAccount(game);
	game.Press({"Delete", "No"});
	// Asks for the key and not the text, because a request without a text is noted as an empty
	// one.
	EXPECT_FALSE(game.requests.contains("ShowLogout"));
	game.Press({"Delete", "OK"});
	EXPECT_TRUE(game.requests.contains("ShowLogout"));
}

TEST(ServiceButtons, HideWhereTheDeviceOffersNothing) {
	TempFolder saves;
	Customer game(saves);
	// Every question gets an empty value, so no feature counts as offered. This has to be set
	// before the window opens.
	AnswerTheGame([](auto&, auto&) { return NativePort::Value(); });
	OpenAccount(game);
	EXPECT_EQ(game.Widget("AccountPanel")->Find("Window/Content")->GetAllInChildren<Selectable>().size(), 0u);
}

TEST(ServiceButtons, TheGroupNeedsItsSettingsAndChinese) {
	TempFolder saves;
	Customer game(saves);
	OpenAccount(game);
	GroupLink& link = OneAsset<GroupLink>("settings/GroupLink");
	// Switches the language while the window is open and tells whether the group button is there.
	auto showsIn = [&](int language) {
		SettingData::Instance()->Language = language;
		SettingData::Instance()->SetLanguage();
		return game.world.Find<BtnQQGroup>() != nullptr;
	};
	constexpr int English = 10, Chinese = 40;
	EXPECT_FALSE(showsIn(Chinese));
	link.host = "group.example", link.groupKey = "k&x=1", link.authKey = "a+b/c=";
	// Signs with a meaning in an address are escaped in the keys. A bare & in "k&x=1" would end
	// the value after its first letter.
	EXPECT_EQ(link.Address(), "https://group.example/cgi-bin/qm/qr?k=k%26x%3D1&jump_from=webapi&authKey=a%2Bb%2Fc%3D");
	EXPECT_FALSE(showsIn(English));
	EXPECT_TRUE(showsIn(Chinese));
	// In an address, what stands before an @ is a user name, so this one would lead to
	// elsewhere.example. Such a host yields no address at all.
	link.host = "group.example@elsewhere.example/";
	EXPECT_EQ(link.Address(), "");
}
