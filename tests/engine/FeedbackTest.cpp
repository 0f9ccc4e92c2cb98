/*
 * Plays feedback and floating texts in a small headless scene and reads the results back from the
 * engine's parts: sounds, particles, the camera's pose and the visible texts. The fixture loads
 * the scene and lets it settle before each test; Play then moves time on. Later tests show texts
 * directly through FloatingText and check how these add up, make room and disappear.
 */
#include <gtest/gtest.h>

#include "engine/anim/Feedback.h"
#include "engine/anim/FloatingText.h"
#include "engine/app/App.h"
#include "engine/render/Camera.h"
#include "engine/render/Particles.h"
#include "engine/render/Screen.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UiSystem.h"
#include "tests/Content.h"

namespace {
struct Feedbacks : testing::Test {
	Feedbacks() {
		MakeEngineParts(w);
		w.LoadScene("Hit");
		Play(0.1f);
	}
	// Goes in whole frames of 0.02 s, so a remainder still costs a full one: Play(0.03f) runs two.
	void Play(float seconds) {
		for (; seconds > 0; seconds -= 0.02f) w.Frame(0.02f);
	}
	std::vector<std::string> Texts() { return w.Get<UiSystem>().VisibleTexts(); }

	Content content{
	    {"settings/FloatingTexts.json", R"({"type": "FloatingTextStyles", "channels": {"0": {"size": 20}, "4": {"size": 60}}})"},
	    {"scenes/Hit.json", R"({
			"Camera": {"position": [0, 0, -6], "Camera": {}},
			"Hit": {
				"ParticleEffect": {"playOnEnable": false, "duration": 0.1, "life": [0.3, 0.3], "bursts": [{"count": 7}]},
				"Feedback": {"particles": ["."], "sounds": ["Audio/eat"], "shake": 0.3, "text": "Ouch", "textChannel": 4}}})"}};
	// Has to stand after content, because members are made in this order and the folder is needed
	// here. Both are ready before the constructor's body runs.
	World w{{.assets = {AssetsFolder(), content.Folder()}, .headless = true, .picture = false}};
};
} // namespace

TEST_F(Feedbacks, AreHeardSeenFeltAndReadAndThenOver) {
	// How far the camera is from the place the scene gives it. At the end it must be exactly 0, so
	// the shake may leave nothing behind.
	auto shaken = [&] { return Distance(w.Get<Cameras>().Now().pose.position, {0, 0, -6}); };
	w.Find<Feedback>()->Play();
	Play(0.02f);
	EXPECT_EQ(w.Get<Sound>().Count(), 1);
	EXPECT_EQ(w.Find<ParticleEffect>()->Particles().size(), 7u);
	EXPECT_GT(shaken(), 0.01f);
	EXPECT_EQ(Texts(), std::vector<std::string>{"Ouch"});
	// The style of channel 4, which the Feedback names in the scene.
	EXPECT_EQ(w.Find<Text>()->size, 60);
	float height = w.Find<Text>()->object->Position().y;
	Play(0.3f);
	EXPECT_GT(w.Find<Text>()->object->Position().y, height + 10);
	Play(1);
	EXPECT_FALSE(w.Find<ParticleEffect>()->IsPlaying());
	EXPECT_EQ(shaken(), 0);
	EXPECT_TRUE(Texts().empty());
	EXPECT_EQ(w.errorCount, 0);
}

TEST_F(Feedbacks, TheOldestTextsGiveWayAndAllGoWithTheScene) {
	for (int i = 0; i < 500; i++) {
		FloatingText::Show(99, {0, 0, 0}, std::to_string(i));
		// Ten texts share a frame, so they crowd in both at once and over time.
		if (i % 10 == 9) Play(0.02f);
	}
	auto texts = Texts();
	EXPECT_LT(w.FindAll<Text>(true).size(), 100u);
	EXPECT_EQ(std::count(texts.begin(), texts.end(), "499"), 1);
	EXPECT_EQ(w.Find<Text>()->size, 20) << "a channel without a style looks like the first";
	w.LoadScene("Hit");
	Play(0.02f);
	EXPECT_TRUE(Texts().empty());
}

TEST_F(Feedbacks, WhatMattersLittleIsSmallerAndSoonerGone) {
	FloatingText::Show(4, {0, 0, 0}, "900");
	// The last argument, 0, makes this one count for little: it is drawn smaller and is gone after
	// about half a second, while the 900 still stands.
	FloatingText::Show(4, {0, 0, 0}, "7", nullptr, 0);
	Play(0.02f);
	auto sizeOf = [&](const std::string& words) {
		for (auto* text : w.FindAll<Text>())
			if (text->text == words) return text->size;
		return 0.f;
	};
	EXPECT_GT(sizeOf("900"), sizeOf("7") * 1.4f);
	Play(0.5f);
	EXPECT_EQ(Texts(), std::vector<std::string>{"900"});
}

TEST_F(Feedbacks, NumbersGiveWayToThePlayerWhoWalksIntoThem) {
	FloatingText::Show(0, {0, 0, 0}, "100", w.Create("Hit"));
	Play(0.02f);
	auto* number = w.Find<Text>();
	// The gap between the number's edge and the subject, in canvas units and per axis. For a
	// number 40 wide and a subject 15 from its middle it is 15 - 20 = -5, so below zero means
	// within its extent. The subject has to be set before this is called.
	auto apart = [&] {
		Vec2 hero = w.Get<Cameras>().Now().ToScreen(*w.Get<Cameras>().subject);
		UiSystem::Sight seen = w.Get<UiSystem>().VisibleGraphics().front();
		return glm::abs(seen.box.Middle() - hero) / w.Find<Canvas>()->Scale() - number->Measure() / 2.f;
	};
	const View& view = w.Get<Cameras>().Now();
	Vec2 there = w.Get<UiSystem>().VisibleGraphics().front().box.Middle();
	// Puts the subject on the ray through the number's middle, so that on the screen it stands
	// right on it. No frame has run yet at the next check, so the number can't have moved.
	w.Get<Cameras>().subject = view.ScreenRay(there).origin + view.ScreenRay(there).direction * 6.f;
	EXPECT_LT(std::max(apart().x, apart().y), 10);
	Play(0.2f);
	EXPECT_GT(std::max(apart().x, apart().y), 40);
}

TEST_F(Feedbacks, HitsThatFollowAtOnceAddUp) {
	SceneObject* hit = w.Create("Hit");
	for (const char* words : {"20", "20", "31", "Miss"}) FloatingText::Show(0, {0, 0, 0}, words, hit);
	Play(0.2f);
	// 20 + 20 + 31 = 71. "Miss" is no number and keeps a text of its own.
	EXPECT_EQ(Texts(), (std::vector<std::string>{"71", "Miss"}));
	// 0.2 s later the sum is closed: 9 appears by itself instead of making 80.
	FloatingText::Show(0, {0, 0, 0}, "9", hit);
	Play(0.02f);
	EXPECT_EQ(Texts(), (std::vector<std::string>{"71", "Miss", "9"}));
}

TEST_F(Feedbacks, NumbersMakeRoomStayNearAndCountUp) {
	SceneObject* last = nullptr;
	for (int i = 0; i < 12; i++) {
		// Each text gets an object of its own, or the numbers would be added together. Rounds 0, 4
		// and 8 use the large channel 4. After the loop, last is the second object of round 11.
		for (float x : {0.f, 0.2f}) FloatingText::Show(i % 4 ? 0 : 4, {x, 0, 0}, std::to_string(100 + i), last = w.Create("Hit"));
		Play(0.04f);
	}
	// The same number for the same object once more, which has to end as "111×2".
	FloatingText::Show(0, {0.2f, 0, 0}, "111", last);
	Play(0.1f);
	std::vector<UiSystem::Sight> numbers = w.Get<UiSystem>().VisibleGraphics();
	std::string all;
	Vec2 middle = Vec2(w.Get<Screen>().Size()) / 2.f;
	float unit = w.Find<Canvas>()->Scale();
	for (auto& s : numbers) {
		auto* text = SceneObject::As<Text>(s.graphic);
		all += text->Plain() + " ";
		Vec2 at = s.box.Middle();
		EXPECT_LT(glm::distance(at, middle) / unit, 300) << text->Plain() << " belongs to nobody";
		for (auto& other : numbers) {
			if (other.graphic == s.graphic) continue;
			// Two texts are clear of each other when their middles are apart by half their summed
			// size on one axis. A tenth is tolerated: two texts 60 wide need 54 sideways, or
			// enough height between them.
			Vec2 half = (text->Measure() + SceneObject::As<Text>(other.graphic)->Measure()) / 2.f,
			     apart = glm::abs(at - other.box.Middle()) / unit;
			EXPECT_TRUE(apart.x > half.x * 0.9f || apart.y > half.y * 0.9f) << text->Plain() << " lies over another";
		}
	}
	for (int i = 0; i < 12; i++) EXPECT_NE(all.find(std::to_string(100 + i)), all.npos) << all;
	EXPECT_NE(all.find("111×2"), all.npos) << all;
}
