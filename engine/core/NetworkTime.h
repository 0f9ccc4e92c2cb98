#pragma once
#include <chrono>
#include <future>
#include <string>

/// What a time server answered.
struct NetworkTime {
	double utc = 0; // s since 1970
	std::chrono::steady_clock::time_point arrived;
	std::string error; // empty when the time is right
};

/// Asks a time server by SNTP. `server` is a host, with ":port" where it isn't 123. It works beside the main
/// thread and takes 2 seconds at most once the host's address is known.
std::shared_future<NetworkTime> AskNetworkTime(const std::string& server);
