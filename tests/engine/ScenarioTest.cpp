/*
 * Plays short scripts against one small scene and checks the messages that the run leaves in the
 * World. Play sets up a World without a picture, starts the script and turns frames until the
 * World wants to quit; an empty result means that the script passed. Two tests play long scripts
 * that must pass, the last a table of scripts that must fail. TestDoor is what they act on:
 * scripts read its fields, while keys, buttons and scripts call its operations.
 */
#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "engine/app/Scenario.h"
#include "tests/Content.h"

namespace {
ENUM(DoorState, Closed, Open)

class TestDoor : public Component {
	COMPONENT(TestDoor, Component)

	DoorState state = DoorState::Closed;
	float width = 1.5f; // m
	int knocks = 0;
	// Scripts read these by name, as in Door:TestDoor.width. Asking for the unknown field height
	// must bring a message that mentions width.
	FIELDS(state, width, knocks)
	void Open() { state = DoorState::Open; }
	void Knock() { knocks++; }
	// One object more than before, which "expect remembered" has to notice.
	void Litter() { world->Create("Litter"); }
	// Takes a million bytes and creates no object, so the byte count of "expect remembered" is
	// tested apart from the object count.
	void Hoard() { hoard_.resize(1'000'000); }
	OPERATIONS(Open, Knock, Litter, Hoard)

	void OnFocus(bool focused) override { state = focused ? state : DoorState::Closed; }
	std::string hoard_;
};
REGISTER_COMPONENT(TestDoor)

constexpr const char* Scene = R"~({
	"Door": {"TestDoor": {}, "children": {"Hidden": {"active": false}}},
	"Keys": {"ActionCalls": {"action": {"bindings": [{"path": "<Keyboard>/k"}]}, "performed": "Door:Knock"}},
	"Canvas": {"Canvas": {}, "children": {
		"Start": {"Rect": {"size": [300, 100]}, "Image": {}, "Button": {"onClick": "Door:Open"}, "children": {
			"Label": {"Rect": {"anchor": "Stretch", "size": [0, 0]}, "Text": {"text": "Open it"}}}}}}
})~";

/// Plays a script in that scene and returns its messages.
std::string Play(const char* script) {
	Content content{{"scenes/Door.json", Scene}, {"script.txt", script}};
	World::Options options = content.Options();
	options.headless = true;
	options.picture = false;
	Scenario scenario(content.Folder() + "/script.txt", content.Folder());
	World w(options);
	MakeEngineParts(w);
	w.LoadScene("Door");
	w.Run(scenario.Play(w));
	// 3000 frames of 1/60 s give a script 50 s of game time. A failing script must ask to quit
	// too, or the check below fails.
	for (int i = 0; i < 3000 && !w.WantsToQuit(); i++) w.Frame(1 / 60.0f);
	EXPECT_TRUE(w.WantsToQuit());
	std::string messages;
	// Drops all that stands before the last "script.txt". An error without that name makes substr
	// throw.
	for (auto& e : w.errors) messages += e.substr(e.rfind("script.txt")) + "\n";
	return messages;
}
} // namespace

TEST(Scenario, PlaysAsAPersonWould) {
	// Holding K for half a second must count as one knock, so knocks goes from 1 to 2 and not up
	// with each frame.
	EXPECT_EQ(Play(R"(# opens the door
		expect Door:TestDoor.state = Closed
		expect Door:TestDoor.width >= 1.5
		expect Door:TestDoor.width <= 2
		expect no Door/Hidden
		expect text "Open it"   # on the button
		press K
		expect Door:TestDoor.knocks = 1
		hold K
		wait 0.5
		release K
		expect Door:TestDoor.knocks = 2
		click "Open it"
		expect Door:TestDoor.state = Open
		expect Door:TestDoor.width > 1.4
	)"),
	    "");
}

TEST(Scenario, KnowsFingersPadsFocusAndLoops) {
	// Each outer turn knocks 3 + 1 times, so two turns make 8. Loading the scene again makes a new
	// door, hence knocks = 0.
	EXPECT_EQ(Play(R"(repeat 2
			repeat 3
				press K
			end
			call Door:Knock
		end
		expect Door:TestDoor.knocks = 8
		tap 50%,50%
		expect Door:TestDoor.state = Open
		focus lost
		expect Door:TestDoor.state = Closed
		finger 2 down Start
		finger 2 move 5,5 0.2
		finger 2 up
		expect Door:TestDoor.state = Closed   # it slid off
		plug pad
		press pad DpadDown
		expect selected "Open it"
		press pad South
		unplug pad
		expect Door:TestDoor.state = Open
		remember
		scene Door
		expect Door:TestDoor.knocks = 0
		expect remembered
	)"),
	    "");
}

TEST(Scenario, FailsWithItsLineAndWhatWasFoundInstead) {
	const std::pair<const char*, std::vector<const char*>> cases[] = {
	    {"\nexpect Door/Window", {":2:", "Door has Hidden"}},
	    {"expect Door/Hidden", {":1:", "switched off"}},
	    {"expect no Door", {"it is there"}},
	    {"expect Door:TestDoor.state = Open", {"Closed"}},
	    {"expect Door:TestDoor.height = 1", {"height", "width"}},
	    {"expect Door:Lock.state = Open", {"Door has no Lock"}},
	    {"expect text \"Close it\"", {"Open it"}},
	    {"click Stop", {"Stop", "Open it"}},
	    {"expect Door:TestDoor.width >= 2", {":1: expect Door:TestDoor.width >= 2", "it is 1.5"}},
	    {"expect Door:TestDoor.width == 1.5", {"a comparison reads like"}},
	    {"expect Door:TestDoor.knocks = many", {"it is 0"}},
	    {"expect text Open sesame", {"in quotes"}},
	    {"press Spcae", {":1:", "no such key"}},
	    {"# nothing", {"no steps"}},
	    {"jump 3", {":1:", "no step"}},
	    {"wait long", {":1:", "expected 'wait NUMBER'"}},
	    {"wait 1\nclcik Start", {":2:", "did you mean 'click'"}},
	    {"click Open it", {"expected 'click PLACE'"}},
	    {"expect scene Hall", {"the scene is Door"}},
	    {"expect selected Start", {"nothing is selected"}},
	    {"expect Door:position.y > 1", {"it is 0"}},
	    {"call Door:Slam", {"Door", "Slam"}},
	    {"finger 1 move 5,5", {"not on the screen"}},
	    {"unplug pad", {"no pad"}},
	    {"repeat 2\nrepeat 2\nend", {":1:", "no end"}},
	    {"wait 1\nend", {":2:", "ends no repeat"}},
	    {"wait 1\nlanguage zh_CN", {":2:", "at the top"}},
	    {"remember\ncall Door:Litter\nexpect remembered", {":3:", "objects in place of"}},
	    {"remember\ncall Door:Hoard\nexpect remembered", {":3:", "bytes in place of"}},
	};
	for (auto& [script, parts] : cases) {
		std::string message = Play(script);
		// Play ends each message with a line break, so one break means one message: a failed step
		// must not draw further errors after it.
		EXPECT_EQ(std::count(message.begin(), message.end(), '\n'), 1) << message;
		for (const char* part : parts) EXPECT_NE(message.find(part), message.npos) << script << ": " << message;
	}
}
