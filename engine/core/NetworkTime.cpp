/*
 * Asks a time server with a single UDP packet on a thread of its own and delivers the answer
 * through a shared future. AskNetworkTime splits host and port, Exchange sends the request and
 * checks the reply, and ReadUtc turns its timestamp into seconds since 1970. What these throw is
 * caught in the thread and becomes the error text, so that whoever waits gets a result either way.
 */
#include "engine/core/NetworkTime.h"

#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdint>
#include <cstring>
#include <memory>
#include <system_error>
#include <thread>

using Packet = std::array<uint8_t, 48>;

// Reads the server's transmit time: from byte 40 the seconds since 1900, from byte 44 the
// fraction, both with the highest byte first.
static double ReadUtc(const Packet& reply) {
	auto number = [&](size_t at) {
		return uint64_t(reply[at]) << 24 | uint64_t(reply[at + 1]) << 16 | uint64_t(reply[at + 2]) << 8 | reply[at + 3];
	};
	constexpr uint64_t From1900To1970 = 2'208'988'800;
	uint64_t seconds = number(40), fraction = number(44);
	if (seconds < From1900To1970) seconds += uint64_t(1) << 32; // the count begins anew in 2036
	// The fraction counts in units of 2^-32 s: 0x80000000 gives 500 ms.
	uint64_t ms = (seconds - From1900To1970) * 1000 + (fraction * 1000 >> 32);
	return double(ms) / 1000;
}

/// Sends one request and waits for its answer. Throws std::runtime_error.
static Packet Exchange(const std::string& host, const std::string& port) {
	addrinfo wanted{}, *found = nullptr;
	wanted.ai_family = AF_INET;
	wanted.ai_socktype = SOCK_DGRAM;
	if (int fault = getaddrinfo(host.c_str(), port.c_str(), &wanted, &found)) throw std::runtime_error(gai_strerror(fault));
	// Frees the address list on every way out, also when a check throws.
	std::unique_ptr<addrinfo, void (*)(addrinfo*)> address(found, freeaddrinfo);

	struct Socket {
		int number = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
		~Socket() { close(number); }
	} s;
	// Reads errno, so it has to come right after the call that it judges.
	auto check = [](bool fine) {
		if (!fine) throw std::system_error(errno, std::generic_category());
	};
	// Applies to sending and receiving separately.
	timeval patience{2, 0};
	check(setsockopt(s.number, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof patience) == 0);
	check(setsockopt(s.number, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience) == 0);
	check(connect(s.number, found->ai_addr, found->ai_addrlen) == 0); // from now on nobody else is heard
	Packet request{0x1B}; // version 3, from a client
	check(send(s.number, request.data(), request.size(), 0) == ssize_t(request.size()));

	// Larger than a packet, so that an answer that is too long shows in its size instead of being
	// cut to fit. The zeros let a short one be copied before its size is checked.
	std::array<uint8_t, 64> received{};
	ssize_t size = recv(s.number, received.data(), received.size(), 0);
	check(size >= 0);
	Packet reply;
	std::memcpy(reply.data(), received.data(), reply.size());
	// Mode 4 is a server's answer; a stratum outside 1 to 15 means that its clock isn't
	// synchronized.
	bool fromServer = (reply[0] & 7) == 4, knowsTheTime = reply[1] >= 1 && reply[1] <= 15;
	bool hasStamp = std::any_of(reply.begin() + 40, reply.end(), [](uint8_t b) { return b != 0; });
	if (size != ssize_t(reply.size()) || !fromServer || !knowsTheTime || !hasStamp) throw std::runtime_error("no valid answer");
	return reply;
}

std::shared_future<NetworkTime> AskNetworkTime(const std::string& server) {
	std::promise<NetworkTime> promise;
	std::shared_future<NetworkTime> answer = promise.get_future().share();
	// Owns its copy of the name and the promise, since the thread outlives this call.
	auto ask = [server, promise = std::move(promise)]() mutable {
		NetworkTime time;
		try {
			// Without a colon, find gives npos, which min turns into the length: the whole text is
			// the host.
			size_t colon = std::min(server.find(':'), server.size());
			Packet reply = Exchange(server.substr(0, colon), colon < server.size() ? server.substr(colon + 1) : "123");
			time = {ReadUtc(reply), std::chrono::steady_clock::now(), ""};
		} catch (const std::exception& e) {
			time.error = e.what();
		}
		promise.set_value(std::move(time));
	};
	std::thread(std::move(ask)).detach(); // finding the address can take long: nobody waits for it at the end
	return answer;
}
