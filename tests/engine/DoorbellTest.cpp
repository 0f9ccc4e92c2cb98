/*
 * Rings from other threads and polls HasRung here, to check that a ring arrives once, for the same
 * folder, and that callers don't wait without end.
 */
#include "engine/app/Doorbell.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <future>
#include <thread>
#include <vector>

#include "tests/TempFolder.h"

TEST(Doorbell, IsHeardByWhoHasTheSameFolder) {
	TempFolder saves, others;
	EXPECT_FALSE(Doorbell::Ring(saves.path));
	Doorbell bell(saves.path);
	EXPECT_FALSE(bell.HasRung());
	EXPECT_FALSE(Doorbell::Ring(others.path));
	// The added "/." spells the same folder differently.
	auto caller = std::async(std::launch::async, [&] { return Doorbell::Ring(saves.path + "/."); });
	for (int i = 0; i < 200 && !bell.HasRung(); i++) std::this_thread::sleep_for(std::chrono::milliseconds(10));
	EXPECT_TRUE(caller.get());
	EXPECT_FALSE(bell.HasRung());
}

TEST(Doorbell, NobodyQueuesForEver) {
	TempFolder saves;
	Doorbell hung(saves.path);
	std::vector<std::future<bool>> callers;
	for (int i = 0; i < 8; i++) callers.push_back(std::async(std::launch::async, [&] { return Doorbell::Ring(saves.path); }));
	auto hasLeft = [](auto& caller) { return caller.wait_for(std::chrono::milliseconds(100)) == std::future_status::ready; };
	EXPECT_TRUE(std::ranges::any_of(callers, hasLeft));
	// HasRung answers those still waiting; a future from std::async would otherwise block in its
	// destructor.
	for (auto& caller : callers)
		while (!hasLeft(caller)) hung.HasRung();
}
