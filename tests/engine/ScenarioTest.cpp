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
	FIELDS(state, width, knocks)
	void Open() { state = DoorState::Open; }
	void Knock() { knocks++; }
	OPERATIONS(Open, Knock)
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
	World w(options);
	MakeEngineParts(w);
	w.LoadScene("Door");
	w.Run(PlayScenario(w, content.Folder() + "/script.txt"));
	for (int i = 0; i < 3000 && !w.WantsToQuit(); i++) w.Frame(1 / 60.0f);
	EXPECT_TRUE(w.WantsToQuit());
	std::string messages;
	for (auto& e : w.errors) messages += e.substr(e.rfind("script.txt")) + "\n";
	return messages;
}
} // namespace

TEST(Scenario, PlaysAsAPersonWould) {
	EXPECT_EQ(Play(R"(# opens the door
		expect Door:TestDoor.state = Closed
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
	    {"jump 3", {":1:", "no step"}},
	};
	for (auto& [script, parts] : cases) {
		std::string message = Play(script);
		EXPECT_EQ(std::count(message.begin(), message.end(), '\n'), 1) << message;
		for (const char* part : parts) EXPECT_NE(message.find(part), message.npos) << script << ": " << message;
	}
}
