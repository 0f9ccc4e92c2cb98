/*
 * Checks a device that works for 10 s and then charges for 20 s, against taps, a moved clock and
 * reopened scenes. Reopen destroys the device and builds a new one, while heard goes on collecting
 * the events of both.
 */
#include "game/farm/AutoWorking.h"

#include "engine/ui/Graphic.h"
#include "tests/Started.h"

namespace {
/// A started game with a device that can be made anew, as when its scene opens again.
struct TimedDevice : testing::Test {
	TempFolder saves;
	Started game{saves};
	Ref<AutoWorking> device;
	std::string heard;

	void SetUp() override {
		ASSERT_TRUE(game.Reaches("Title"));
		Reopen(0);
	}
	void Reopen(float after) {
		if (device) game.world.Destroy(device->object);
		Pass(after);
		device = game.world.Create("Device")->AddComponent<AutoWorking>();
		device->vipType = VipType::autoreload;
		device->defaultWorkingTime = 10;
		device->defaultChargingTime = 20;
		device->chargingText = device->object->AddComponent<Text>();
		device->OnStartWorking.Add([this] { heard += "start "; });
		device->OnStopWorking.Add([this] { heard += "stop "; });
		game.Play(0.02f);
	}
	void Pass(float seconds) {
		// Runs one frame more than the seconds hold, so Pass(0) still gives the frame that carries
		// out a destruction.
		for (float left = seconds; left >= 0; left -= 0.25f) game.world.Frame(0.25f);
	}
};
} // namespace

TEST_F(TimedDevice, WorksThenRechargesWhateverIsTappedAndWhateverTheClockSays) {
	device->SwitchStatus();
	device->SwitchStatus();
	game.clock += 3600;
	Pass(8);
	EXPECT_EQ(heard, "start ");
	Pass(4);
	device->SwitchStatus();
	EXPECT_EQ(heard, "start stop ");
	// About 12.5 s have run, so some 17 of the 20 s of charging are left.
	EXPECT_TRUE(device->chargingText->text.starts_with("00:1"));
	Reopen(5);
	EXPECT_TRUE(device->IsCharging);
	Pass(15);
	EXPECT_EQ(device->chargingText->text, "");
	device->SwitchStatus();
	EXPECT_TRUE(device->IsWorking);
}

TEST_F(TimedDevice, BeginsItsPeriodAnewWhenItsSceneOpens) {
	device->SwitchStatus();
	Reopen(7);
	Pass(8);
	EXPECT_TRUE(device->IsWorking);
	// Away for longer than its work had left, the device comes back charging with the whole 20 s,
	// so 17 s later it still charges.
	Reopen(40);
	Pass(17);
	EXPECT_TRUE(device->IsCharging);
	EXPECT_EQ(heard, "start start stop ");
}

TEST_F(TimedDevice, IsAPlainSwitchWhereNothingIsSold) {
	IapManager::Instance()->IsEnableIap = false;
	Reopen(0);
	device->SwitchStatus();
	Pass(15);
	EXPECT_TRUE(device->IsWorking);
	device->SwitchStatus();
	EXPECT_FALSE(device->IsCharging);
	EXPECT_EQ(heard, "stop start stop ");
}
