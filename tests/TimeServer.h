#pragma once
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <atomic>
#include <string>
#include <thread>
#include <vector>

/// Answers each request on a port of this machine with what the test wants to send.
class TimeServer {
public:
	using Reply = std::vector<uint8_t>;
	explicit TimeServer(Reply right, bool holdsBack = false, bool fromElsewhere = false)
	    : reply_(std::move(right)), holdsBack(holdsBack) {
		socklen_t size = sizeof address_;
		address_.sin_family = AF_INET;
		address_.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
		bind(socket_, reinterpret_cast<sockaddr*>(&address_), size);
		getsockname(socket_, reinterpret_cast<sockaddr*>(&address_), &size);
		thread_ = std::thread([=, this] {
			std::array<uint8_t, 100> request;
			sockaddr_in client{};
			socklen_t length = sizeof client;
			while (recvfrom(socket_, request.data(), request.size(), 0, reinterpret_cast<sockaddr*>(&client), &length) == 48) {
				if (request[0] != 0x1B) return;
				requests++;
				this->holdsBack.wait(true);
				int from = fromElsewhere ? socket(AF_INET, SOCK_DGRAM, 0) : socket_;
				sendto(from, reply_.data(), reply_.size(), 0, reinterpret_cast<sockaddr*>(&client), length);
				if (fromElsewhere) close(from);
			}
		});
	}
	~TimeServer() {
		Answer();
		shutdown(socket_, SHUT_RDWR);
		thread_.join();
		close(socket_);
	}
	/// Lets go what it held back.
	void Answer() {
		holdsBack = false;
		holdsBack.notify_all();
	}
	/// The same with what is right by now.
	void Answer(Reply right) {
		if (!holdsBack) return;
		reply_ = std::move(right);
		Answer();
	}
	std::string Name() const { return "127.0.0.1:" + std::to_string(ntohs(address_.sin_port)); }

	/// A right answer: `utc` and half a second.
	static Reply At(double utc) {
		Reply r(48);
		r[0] = 0x1C;
		r[1] = 2;
		uint32_t seconds = uint32_t(uint64_t(utc) + 2208988800);
		for (int i = 0; i < 4; i++) r[size_t(40 + i)] = uint8_t(seconds >> (24 - 8 * i));
		r[44] = 0x80;
		return r;
	}

	std::atomic<int> requests{0};

private:
	Reply reply_;
	std::atomic<bool> holdsBack;
	int socket_ = socket(AF_INET, SOCK_DGRAM, 0);
	sockaddr_in address_{};
	std::thread thread_;
};
