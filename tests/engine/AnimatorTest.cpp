#include "engine/anim/Animator.h"
#include "tests/Content.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {
constexpr const char* Clips = R"json({"type": "AnimatorController", "start": "Idle", "parameters": {"Pace": 2},
	"states": {
		"Idle": {"loop": true, "length": 1, "events": [{"time": 1, "call": "Note(again)"}]},
		"Walk": {"loop": true, "speedBy": "Pace", "tracks": [
			{"part": "Leg", "rotation": [[0, 0, 0, 0], [1, 90, 0, 0]], "ease": "Linear"}]},
		"Hit": {"next": "Idle", "tracks": [
			{"part": "Body", "scale": [[0, 1, 1, 1], [0.2, 2, 2, 2]], "position": [[0, 0, 1, 0]], "ease": "Linear"}],
			"events": [{"time": 0, "call": "Note(hit)"}, {"time": 0.1, "call": "Note(half)"}, {"time": 9, "call": "Note(end)"}]},
		"Glow": {"tracks": [{"field": "Lamp.light", "keys": [[0, 5], [0.5, 10]], "ease": "Linear"},
			{"field": "Lamp.color", "keys": [[0, 0, 0, 0, 1]]}]}
	},
	"transitions": [
		{"to": "Hit", "when": ["Hit"], "fade": 0},
		{"from": "Idle", "to": "Walk", "when": ["Moving", "Speed>0.5"], "fade": 0.5},
		{"from": "Walk", "to": "Idle", "when": ["!Moving"], "fade": 0}],
	"layers": [{"name": "Up", "weight": 0, "start": "Aim", "states": {"Aim": {"tracks": [{"part": "Body", "position": [[0, 4, 0, 0]]}]},
		"Wince": {}}, "transitions": [{"to": "Wince", "when": ["Hit"]}]}]
})json";

class Lamp : public Component {
	COMPONENT(Lamp, Component)

public:
	float light = 1;
	Color color;
	std::string notes;
	float delay = 0; // of the latest call, s
	void Note(std::string text) {
		notes += text + " ";
		delay = object->GetInChildren<Animator>()->CallDelay();
	}
	FIELDS(light, color)
	OPERATIONS(Note)
};
REGISTER_COMPONENT(Lamp)

class AnimatorTest : public testing::Test {
protected:
	Content content{{"Clips.json", Clips}};
	World w{content.Options()};
	SceneObject* top = w.Create("top"); // the lamp sits on the parent: clips find it there
	Lamp* lamp = top->AddComponent<Lamp>();
	SceneObject* object = w.Create("actor", top);
	SceneObject* body = w.Create("Body", object);
	SceneObject* leg = w.Create("Leg", w.Create("Hip", body));
	Animator* a = nullptr;

	void SetUp() override {
		body->SetLocalPosition({0, 1, 0});
		a = object->AddComponent<Animator>();
		a->SetController("Clips");
		Run(0);
	}
	void TearDown() override { EXPECT_EQ(w.errorCount, 0); }
	void Run(float seconds) { w.Frame(seconds); }
	std::string Notes() { return std::exchange(lamp->notes, ""); }
};
} // namespace

TEST_F(AnimatorTest, StatesFollowTheirConditions) {
	a->SetFloat("Pace", 4); // twice what it begins with
	a->SetBool("Moving", true);
	Run(0.1f);
	EXPECT_TRUE(a->IsIn("Idle"));
	a->SetFloat("Speed", 0.6f);
	Run(0.1f);
	EXPECT_TRUE(a->IsIn("Walk"));
	Run(0.125f); // a quarter of the fade and, at pace 2, of the way
	float part = Eased(Ease::InOutSine, 0.25f);
	EXPECT_NEAR(Angle(leg->LocalRotation() * Forward, Forward), 22.5f * part, 1.5f);
	Run(0.2f);
	Run(0.15f); // the fade is nearly over; 0.475 s at pace 2
	Run(0.02f);
	Run(0.0025f);
	EXPECT_NEAR(Angle(leg->LocalRotation() * Forward, Forward), 89.5f, 1);
	a->SetBool("Moving", false);
	Run(0.1f);
	Run(0.1f);
	EXPECT_NEAR(Angle(leg->LocalRotation() * Forward, Forward), 0, 0.1f); // Idle doesn't move it: back at rest
}

TEST_F(AnimatorTest, TriggersAreUsedUpAndEventsComeOnce) {
	std::string entered;
	a->onStateEnter.Add([&](AnimId id) { entered += id == AnimId("Hit") ? "H" : id == AnimId("Idle") ? "I" : ""; });
	a->SetTrigger("Hit");
	Run(0.1f);
	Run(0.1f);
	EXPECT_EQ(Notes(), "hit half ");
	EXPECT_NEAR(body->LocalScale().x, 1.5f, 0.01f);
	EXPECT_EQ(body->LocalPosition(), Vec3(0, 2, 0)); // a change to its own place, not a new one
	a->SetTrigger("Hit"); // while it runs: from the start again
	Run(0.01f);
	Run(0.21f);
	EXPECT_EQ(Notes(), "hit half end ");
	EXPECT_NEAR(lamp->delay, 0.01f, 1e-5f); // the clip was over then
	Run(0.3f);
	EXPECT_TRUE(a->IsIn("Idle"));
	for (int i = 0; i < 10; i++) Run(0.125f);
	EXPECT_EQ(Notes(), "again ");
	EXPECT_EQ(entered, "HHI");
}

TEST_F(AnimatorTest, CallsWhileItIsOffDoNoHarm) {
	object->SetActive(false);
	a->SetTrigger("Hit");
	a->Play("Hit");
	a->SetBool("Moving", true);
	a->SetFloat("Speed", 1);
	object->SetActive(true);
	Run(0.1f);
	EXPECT_TRUE(a->IsIn("Walk"));
	a->Play("Hit");
	object->SetActive(false); // a body that goes back to the pool
	object->SetActive(true);
	EXPECT_TRUE(a->IsIn("Idle"));
	EXPECT_FALSE(a->GetBool("Moving"));
}

TEST_F(AnimatorTest, FieldsAndLayers) {
	a->SetLayerWeight(a->LayerIndex("Up"), 1);
	EXPECT_EQ(a->LayerIndex("Down"), -1);
	a->Play("Hit");
	for (int i = 0; i < 12; i++) Run(0.01f);
	EXPECT_NEAR(body->LocalPosition().x, 4, 0.01f); // the upper layer wins where both move something
	EXPECT_GT(body->LocalScale().x, 1.2f); // and leaves the rest alone

	a->SetTrigger("Hit");
	Run(0.01f);
	EXPECT_TRUE(a->IsIn("Wince", 1)); // one trigger moves all layers

	auto* own = object->AddComponent<Lamp>();
	a->SetController("");
	a->SetController("Clips");
	a->Play("Glow");
	Run(0.25f);
	EXPECT_NEAR(own->light, 7.5f, 0.1f);
	EXPECT_EQ(own->color, (Color{0, 0, 0, 1}));
	EXPECT_EQ(lamp->light, 1);
}

TEST_F(AnimatorTest, RealTimeAndSpeed) {
	w.time.scale = 0;
	a->Play("Hit");
	Run(0.1f);
	EXPECT_NEAR(body->LocalScale().x, 1, 1e-4f);
	a->SetUnscaled(true);
	a->SetSpeed(0.5f);
	Run(0.1f);
	EXPECT_NEAR(body->LocalScale().x, 1.25f, 0.01f);
}
