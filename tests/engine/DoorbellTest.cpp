#include "engine/app/Doorbell.h"

#include <gtest/gtest.h>

#include <future>
#include <thread>

#include "tests/TempFolder.h"

TEST(Doorbell, IsHeardByWhoHasTheSameFolder) {
	TempFolder saves, others;
	EXPECT_FALSE(Doorbell::Ring(saves.path));
	Doorbell bell(saves.path);
	EXPECT_FALSE(bell.HasRung());
	EXPECT_FALSE(Doorbell::Ring(others.path));
	auto caller = std::async(std::launch::async, [&] { return Doorbell::Ring(saves.path + "/."); });
	for (int i = 0; i < 200 && !bell.HasRung(); i++) std::this_thread::sleep_for(std::chrono::milliseconds(10));
	EXPECT_TRUE(caller.get());
	EXPECT_FALSE(bell.HasRung());
}
