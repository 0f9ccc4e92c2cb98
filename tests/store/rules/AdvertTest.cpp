/*
 * Checks when an advert pays, what it does to the game's time and sound meanwhile, and what is
 * reported about it. A test asks for an advert and then tells a short story of the phone's notices
 * and the seconds between them. The outcome shows in the callback, in the count of unused rewards
 * and in the calls that the phone recorded. Most tests use a fake phone; the one about the clock
 * runs the whole game on a device whose network answers late.
 */
#include <sstream>

#include "engine/sound/Sound.h"
#include "game/core/GameManager.h"
#include "game/core/util/DateUtils.h"
#include "game/core/util/TavroUtils.h"
#include "game/store/rules/AdManager.h"
#include "tests/play/Device.h"
#include "tests/store/FakePhone.h"

/// Words are the phone's notices, numbers are seconds that pass.
static void Play(FakePhone& phone, const std::string& story) {
	static const std::map<std::string, std::string> notices = {{"show", "callback_didShowAdWithTag"},
	    {"hide", "callback_didHideAdWithTag"}, {"reward", "callback_didCompleteAdWithTag"},
	    {"fail", "callback_didFailToCompleteAdWithTag"}};
	std::istringstream words(story);
	// A word that is no notice is read as seconds, so a misspelt one throws in stof. Every notice
	// carries the tag "Egg", so a story can only answer a request for "Egg".
	for (std::string word; words >> word;)
		notices.contains(word) ? phone.bridge->Receive(notices.at(word), "Egg") : phone.Play(std::stof(word));
}

TEST(Advert, PaysOnlyWhenItWasWatchedAndGivesTimeBack) {
	struct Case {
		const char* story;
		bool pays, ended = true;
	};
	TempFolder saves;
	FakePhone phone(saves);
	AdManager& ads = *AdManager::Instance();
	// An advert is timed by real seconds, so the same stories must end alike at full speed, in
	// slow motion and in a pause, and leave the speed as they found it.
	for (float scale : {1.f, 0.3f, 0.f})
		for (auto& [story, pays, ended] : {
		         // About 5 s on the screen are needed: 5.02 pays and 4.9 doesn't. The reward may
		         // follow the closing within 2 s, so 1 s later still pays and 2.1 s later doesn't.
		         // After 1.9 s the game is still waiting, the one case that hasn't ended. Repeated
		         // notices pay once.
		         Case{"show 5.02 reward hide", true}, Case{"show 4.9 reward hide", false}, Case{"show 6 fail hide", false},
		         Case{"show 6 hide 1 reward", true}, Case{"show 6 hide 1.9", false, false}, Case{"show 6 hide 2.1 reward", false},
		         Case{"show 3 show 3 reward reward hide hide reward", true},
		         Case{"6 reward hide", false}, // it never came on the screen
		         Case{"18", false}, // the phone never answers
		         Case{"show 123", false}, Case{"show 6 reward 117", false}, // it never closes
		     }) {
			SCOPED_TRACE(story + (" at " + std::to_string(scale)));
			scale == 0 ? GameManager::Instance()->GamePause() : TavroUtils::TimeScale(scale);
			int paid = 0, credits = AdManager::GetUnusedRewardAdCount();
			ads.ShowIncentivizedAd("Egg", [&](bool) { paid++; });
			Play(phone, story);
			EXPECT_EQ(ads.IsPlayingAd, !ended);
			// Runs out the wait for a late reward in the case that was still open, before the next
			// one begins.
			phone.Play(2.1f);
			EXPECT_EQ(paid, int(pays));
			// A paid advert also leaves one unused reward, and an unpaid one leaves none.
			EXPECT_EQ(AdManager::GetUnusedRewardAdCount(), credits + pays);
			EXPECT_EQ(phone.world.time.scale, scale);
			EXPECT_EQ(phone.world.Get<Sound>().MasterVolume(), 1);
		}
}

TEST(Advert, PaysThoughTheNetworkSetsTheClockBackMeanwhile) {
	Device device(1, 1.7e9);
	// The device runs two days ahead. The network's time comes in the middle of the advert and
	// moves the clock back by that much, which must not make the watched time look negative or too
	// short.
	device.clockError = 2 * 86400;
	device.answersLate = true;
	World& world = device.Start({});
	auto play = [&](float seconds) {
		for (; seconds > 0; seconds -= 0.02f) world.Frame(0.02f);
	};
	world.LoadScene("Application");
	play(10);
	ASSERT_FALSE(DateUtils::IsNetworkTime());
	int paid = 0;
	AdManager::Instance()->ShowIncentivizedAd("Egg", [&](bool) { paid++; });
	play(2);
	device.AnswerAtLast();
	while (!DateUtils::IsNetworkTime()) world.Frame(0); // the answer comes by the real clock
	// The jump of the clock alone must not end the advert.
	EXPECT_TRUE(AdManager::Instance()->IsPlayingAd);
	play(60);
	EXPECT_EQ(paid, 1);
}

TEST(Advert, HoldsTheGameWhateverEndsOrBeginsBehindIt) {
	TempFolder saves;
	FakePhone phone(saves);
	// The slow motion runs out behind the advert. It must not start the game again early, and
	// afterwards the speed is 1 and not the 0.2 from before.
	TavroUtils::SlowMotion(0.2f, 1);
	Play(phone, "show 2");
	EXPECT_EQ(phone.world.time.scale, 0);
	EXPECT_EQ(phone.world.Get<Sound>().MasterVolume(), 0);
	Play(phone, "hide");
	EXPECT_EQ(phone.world.time.scale, 1);

	Play(phone, "show 1");
	// A pause that begins during the advert has to outlast it.
	GameManager::Instance()->GamePause();
	Play(phone, "1 hide");
	EXPECT_EQ(phone.world.time.scale, 0);
}

TEST(Advert, ReportsEachOutcome) {
	TempFolder saves;
	FakePhone phone(saves);
	AdManager& ads = *AdManager::Instance();
	// The second request takes the place of the first, whose callback must stay silent for good.
	ads.ShowIncentivizedAd("Lost", [](bool) { ADD_FAILURE() << "a replaced request is never answered"; });
	ads.ShowIncentivizedAd("Egg", {}, {{"nest", "2"}});
	Play(phone, "show 6 reward hide");
	EXPECT_EQ(phone.Calls(),
	    "ShowIncentivizedAdForTag(Lost) ShowIncentivizedAdForTag(Egg) "
	    "AnalyticsCustom(Reward;adKey,Egg,adCount,1,nest,2,time,6,day,1)");
	ads.ShowIncentivizedAd("Egg", {});
	// Reading the calls also clears them, so this drops the request itself and leaves only the
	// outcome to compare.
	phone.Calls();
	// A reward right after the start is too early to be honest: it is reported as such and also
	// counts as a failure.
	Play(phone, "show reward hide");
	EXPECT_EQ(phone.Calls(),
	    "AnalyticsCustom(cheatReward;time,6,day,1) AnalyticsCustom(RewardFail;action,fail,reason,cancel,time,6,day,1)");
	phone.bridge->CanAdsByRemote = false;
	// Three presses in a row make a single report.
	for (int press = 0; press < 3; press++) ads.ShowIncentivizedAd("Egg", {});
	EXPECT_EQ(phone.Calls(), "AnalyticsCustom(RewardFail;action,fail,reason,notready,network,NotReachable,time,6,day,1)");

	// The one paid advert left one reward. Asking for two must fail and take nothing, so that
	// asking for one still works.
	EXPECT_FALSE(AdManager::UseRewardAdCount(2));
	EXPECT_TRUE(AdManager::UseRewardAdCount(1));
	EXPECT_EQ(Amount(GameConstant::ResType::Reward), 0);
}

TEST(Advert, AnInterstitialCompletesOnceOrAtOnce) {
	TempFolder saves;
	FakePhone phone(saves);
	int completed = 0;
	phone.bridge->ShowInterstitialAd([&] { completed++; });
	Play(phone, "show 1");
	EXPECT_EQ(completed, 0);
	// The second pair of notices must not complete the same request again.
	Play(phone, "hide show hide");
	EXPECT_EQ(completed, 1);
	phone.bridge->ShowInterstitialAd([&] { completed++; });
	// 14.9 s are just short of the limit and 0.2 s more go past it. Then the game continues as if
	// the advert had been shown.
	Play(phone, "14.9"); // it never comes
	EXPECT_TRUE(phone.world.time.scale == 0 && completed == 1);
	Play(phone, "0.2");
	EXPECT_TRUE(phone.world.time.scale == 1 && completed == 2);
	phone.Calls();
	// Without adverts the callback runs at once and the phone hears nothing, but adverts for a
	// reward stay available.
	phone.bridge->SetAdsDisable(true);
	phone.bridge->ShowInterstitialAd([&] { completed++; });
	phone.bridge->ShowBannerNoRemote(false);
	EXPECT_EQ(completed, 3);
	EXPECT_EQ(phone.Calls(), "");
	EXPECT_TRUE(phone.bridge->IsIncentivizedAdAvailable());
}
