#pragma once
#include <cstdint>
#include <stop_token>
#include <string>
#include <string_view>
#include <vector>

/// What a request may cost, and where it may go.
struct WebLimits {
	size_t bytes = 1 << 20;
	float seconds = 10;
	bool online = true; // off: only this machine is asked
};
struct WebAnswer {
	std::vector<uint8_t> bytes;
	std::string error; // empty when all has arrived
};

/// Gets what stands at an http or https address. It blocks until then, or until `stop`: not for the main thread.
WebAnswer FetchFromWeb(const std::string& address, WebLimits limits, std::stop_token stop);

/// As the value of a parameter in an address: "a+b" is "a%2Bb".
std::string EncodedForAddress(std::string_view text);
/// Hands an https address to the system's browser.
void OpenInBrowser(const std::string& address);
