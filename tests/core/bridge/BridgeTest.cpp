/*
 * Checks the traffic between game and phone through a FakePhone, which logs outgoing calls as text
 * and lets a test feed in answers with Receive. Outgoing messages are compared word for word,
 * incoming ones by what they change, such as the subscription, the resources or the product list.
 * The phone's clock is moved by hand, so reminders and expiry dates need no waiting. The product
 * catalogue and the waiting overlay are tested at the end.
 */
#include "engine/core/Preferences.h"
#include "engine/render/Texture.h"
#include "engine/ui/Canvas.h"
#include "game/core/GameManager.h"
#include "game/core/bridge/WaittingDialog.h"
#include "game/core/util/DateUtils.h"
#include "game/core/util/TavroUtils.h"
#include "game/store/rules/AdManager.h"
#include "game/store/rules/IapManager.h"
#include "tests/Content.h"
#include "tests/store/FakePhone.h"

using GameConstant::ResType;

TEST(Bridge, SendsWhatThePhoneExpectsAndNothingThatIsSwitchedOff) {
	using B = VTApplication&;
	struct Case {
		void (*call)(B);
		const char* sent;
	};
	TempFolder saves;
	FakePhone phone(saves);
	// The cases share one phone, and Calls hands out only what was sent since it was last asked.
	// Their order matters: the taptic switch is turned off after the case that expects an impact.
	for (auto& [call, sent] : {
	         Case{[](B b) { b.ShowBanner(true), b.ShowBannerNoRemote(false); }, "ShowBanner(0;Banner)"},
	         Case{[](B b) { b.AnalyticsCustom("a"), b.AnalyticsCustom("b", VTApplication::Parameters()); },
	             "AnalyticsCustom(a;-) AnalyticsCustom(b;)"},
	         Case{[](B b) { b.ShowAchievements(); }, "ShowAchievement() IsLeaderboardSupported()"},
	         Case{[](B b) { b.Share("Look!", "a.png"); }, "Share(a.png)"},
	         Case{[](B b) { b.TapticImpact(VTApplication::TapticImpactType::Heavy); }, "TapticImpact(2)"},
	         Case{[](B b) { b.ChangeTapticImpact(false), b.TapticImpact(VTApplication::TapticImpactType::Heavy); }, ""},
	         Case{[](B b) { b.CanIapByRemote = false, b.SyncNetIapProducts(), b.CheckSubscriptionStatus(); }, ""},
	         Case{[](B b) {
		              // Four answers lead to a single report: the unreadable one, the refusal and
		              // the repeated consent add none.
		              for (auto answer : {"maybe", "1", "0", "1"}) b.Receive("callback_registerNotificationResult", answer);
	              },
	             "AnalyticsCustom(regRealNotifyResult;result,True)"},
	     }) {
		call(*phone.bridge);
		EXPECT_EQ(phone.Calls(), sent);
	}
	phone.bridge->Share(VTApplication::Picture{{3, 2}, std::vector<uint8_t>(24, 200)});
	std::string png = saves.Read("temp_sharedImage.png");
	auto picture = Texture::FromFileBytes({png.begin(), png.end()});
	EXPECT_TRUE(picture && picture->Size() == Int2(3, 2));
}

TEST(Bridge, RemindsAtDecentHours) {
	struct Case {
		double hour, first, noon, evening; // h from now
	};
	TempFolder saves;
	FakePhone phone(saves);
	// From 5:30 the first reminder comes after 16.5 h, at 22:00, the second after 30.75 h, at
	// 12:15 the next day, the third after 60.75 h, at 18:15 the day after that. From 6:30 the
	// first comes exactly a day later instead, the others at 12:15 and 18:15 two and three days
	// on.
	for (auto& [hour, first, noon, evening] : {Case{5.5, 16.5, 30.75, 60.75}, Case{6.5, 24, 53.75, 83.75},
	         Case{22.5, 24, 37.75, 67.75}, Case{23.5, 22.5, 36.75, 66.75}}) {
		// Sets the clock to half a second before the given hour; the expected whole seconds do not
		// include that half.
		phone.clock += hour * 3600 - DateUtils::GetDeviceNow().TimeOfDay() - 0.5;
		phone.bridge->AddCommonLocalNotifications("a|||a", "b", "c");
		std::string expected = FillText("AddLocalNotification(a;{0})", {int(first * 3600)});
		for (auto [text, hours] : {std::pair("b", noon), {"c", evening}})
			for (int day : {0, 2, 4})
				expected += FillText(" AddLocalNotification({0};{1})", {text, int((hours + day * 24) * 3600)});
		EXPECT_EQ(phone.Calls(), expected) << hour;
	}
}

TEST(Bridge, ASubscriptionHoldsUntilItsDate) {
	TempFolder saves;
	FakePhone phone(saves);
	EXPECT_FALSE(phone.bridge->IsSubscriptionEffectivity());
	phone.bridge->Receive("callback_subscription", std::to_string(int64_t(phone.clock) + 100));
	// Taken as the number 12, this text would mean a moment long past and end the subscription. It
	// must leave the earlier answer in force.
	phone.bridge->Receive("callback_subscription", "12 o'clock");
	EXPECT_TRUE(phone.bridge->IsSubscriptionEffectivity());
	phone.clock += 101;
	EXPECT_FALSE(phone.bridge->IsSubscriptionEffectivity());
}

/// Cut, doubled, mixed with junk: never the text itself.
static std::string Spoiled(const std::string& text, Random& random) {
	static const std::string junk[] = {"#%#", ",", "\"", "{", "[", "]", "\\", "%s%n", "{0}", "../", std::string(1, '\0'),
	    "\xff\xfe", "-", "99999999999999999999999", "card", std::string(3000, '['), "\n"};
	auto upTo = [&](size_t last) { return size_t(TavroUtils::RandomInt(0, int(last))); };
	std::string spoiled = text;
	// One change may do nothing, such as a cut at the very end, so the loop runs until the text
	// differs. After that, each further round has an even chance.
	do {
		size_t at = upTo(spoiled.size());
		switch (upTo(3)) {
			case 0: spoiled.erase(at, 1 + upTo(12)); break;
			case 1: spoiled.insert(at, junk[upTo(std::size(junk) - 1)]); break;
			case 2: spoiled.insert(at, 1, char(upTo(255))); break;
			default: spoiled += spoiled.substr(at, 200);
		}
	} while (spoiled == text || random.Range(0.f, 1.f) < 0.5f);
	return spoiled;
}

TEST(Bridge, NoMalformedMessageCrashesOrGrants) {
	const std::string sound[] = {"slime.master", "slime.card3", "slime.wing01#%#77", "slime.master#%#$1#%#Title#%#Text#%#",
	    "[AdsDisable]", "VT_Purchased", R"({"error":0,"content_obj":[{"name":"Diamond","number":100}]})", "Egg", ""};
	TempFolder saves;
	FakePhone phone(saves);
	auto wealth = [] {
		std::vector<int> amounts;
		for (ResType type : AllOf<ResType>()) amounts.push_back(Amount(type));
		return amounts;
	};
	auto before = wealth();
	size_t products = phone.bridge->IapProdcuts().size();
	for (const std::string& message : VTApplication::MessageNames()) {
		// A purchase and an ad are left open so that a wrongly accepted message would have
		// something to grant. The callback fails the test whatever value it gets.
		IapManager::Instance()->BuyProduct("slime.skin01"); // something to be had
		AdManager::Instance()->ShowIncentivizedAd("Egg", [](bool) { ADD_FAILURE() << "paid"; });
		phone.bridge->Receive("callback_didShowAdWithTag", "Egg");
		phone.Play(6);
		for (size_t i = 0; i < 2000; i++) {
			std::string text = Spoiled(sound[i % std::size(sound)], phone.world.random);
			// Spoiling can produce a valid text by chance, such as a bare product id when the tail
			// of a longer message is cut. Those are left out, because they may rightly grant
			// something.
			if (text != "Egg" && !phone.bridge->IapProdcutsMap(text)) phone.bridge->Receive(message, text);
		}
		phone.bridge->Receive("callback_didHideAdWithTag");
		phone.Play(2.1f);
		EXPECT_EQ(wealth(), before) << message;
	}
	EXPECT_EQ(Preferences::GetString("VT_Purchased"), "");
	EXPECT_FALSE(phone.bridge->AdsDisable());
	EXPECT_EQ(phone.bridge->IapProdcuts().size(), products);
	EXPECT_EQ(phone.world.time.scale, 1);
	EXPECT_EQ(phone.world.errorCount, 0);
}

TEST(Catalogue, KeepsTheStoresTextsWhileTheyFitTheShippedList) {
	const std::string a = R"({"productId": "A", "price": 1, "title": "a", "description": ""})";
	const std::string b = R"({"productId": "B", "price": "2", "title": "b", "description": ""})";
	const std::string shipped = "[" + a + "," + b + "]", copy = "ChannelProfile/productInfo.json";
	Content content({{"ChannelProfile/oppo/productInfo.json", shipped.c_str()}});
	TempFolder saves;
	World::Options options = content.Options();
	options.dataDir = saves.path;
	World world(options);
	auto pricesAtStart = [](std::string channel = "oppo") {
		std::string prices;
		ProductCatalogue catalogue([&] { return channel; });
		for (auto& product : catalogue.Products()) prices += product.price + ";";
		return prices;
	};
	// Each answer starts over from the shipped prices 1 and 2: the 6.00 of the first is gone in
	// the second, where only B changes. In the third, neither the unknown X nor the second A
	// counts, so A stays at 3. An empty answer brings back 1 and 2.
	for (auto [answer, prices] : {std::pair("A#%#6.00#%#Gems#%#Pack#%#", "6.00;2;"), {"B#%#7#%#t#%#d#%#A#%#8#%#t#%#", "1;7;"},
	         {"A#%#3#%#t#%#d#%#X#%#9#%#t#%#d#%#A#%#4#%#t#%#d", "3;2;"}, {"", "1;2;"}}) {
		ProductCatalogue([] { return "oppo"; }).Refresh(answer);
		EXPECT_EQ(pricesAtStart(), prices) << answer;
		EXPECT_TRUE(saves.Read(copy).starts_with("\xEF\xBB\xBF["));
	}
	// Another order, a product missing, no JSON, an entry without its fields: each rejects the
	// copy as a whole, and the shipped list is used.
	for (std::string unfit : {"[" + b + "," + a + "]", "[" + a + "]", std::string("no JSON"), "[" + a + ",{}]"}) {
		saves.Write(copy, unfit);
		EXPECT_EQ(pricesAtStart(), "1;2;") << unfit;
		EXPECT_FALSE(saves.Has(copy)) << unfit;
	}
	// This copy would fit for oppo, but the unknown channel yields no products, and the copy is
	// removed too.
	saves.Write(copy, shipped);
	EXPECT_EQ(pricesAtStart("unknown"), "");
	EXPECT_FALSE(saves.Has(copy));
	EXPECT_EQ(world.errorCount, 0);
}

TEST(WaitingOverlay, IsOneThatFadesInAPauseToo) {
	TempFolder saves;
	FakePhone phone(saves);
	GameManager::Instance()->GamePause();
	// Hide comes first, with nothing shown yet, and Show twice in a row; neither may leave a
	// second overlay behind.
	for (auto step :
	    {WaittingDialog::Hide, WaittingDialog::Show, WaittingDialog::Show, WaittingDialog::Hide, WaittingDialog::Show}) {
		step();
		phone.Play(0.2f);
	}
	phone.Play(1);
	auto overlays = phone.world.FindAll<WaittingDialog>(true);
	ASSERT_EQ(overlays.size(), 1u);
	EXPECT_EQ(overlays[0]->GetComponent<Group>()->alpha, 1);
	WaittingDialog::Hide();
	phone.Play(0.36f);
	EXPECT_FALSE(phone.world.Find<WaittingDialog>(true));
}
