#include "engine/app/Doorbell.h"

#include <poll.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <algorithm>
#include <cstddef>

static constexpr int Patience = 5000; // ms; the other one may still be starting

namespace {
/// A name that needs no file and ends with its program. It is the folder's own, whatever path leads there.
struct Address {
	sockaddr_un place{};
	socklen_t size = 0;
	explicit Address(const std::string& folder) {
		struct stat found{};
		if (stat(folder.c_str(), &found) != 0) return;
		std::string name = "doorbell-" + std::to_string(found.st_dev) + "-" + std::to_string(found.st_ino);
		place.sun_family = AF_UNIX;
		std::copy(name.begin(), name.end(), place.sun_path + 1);
		size = socklen_t(offsetof(sockaddr_un, sun_path) + 1 + name.size());
	}
	const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(&place); }
};
} // namespace

Doorbell::Doorbell(const std::string& folder) {
	Address address(folder);
	if (!address.size) return;
	number_ = socket(AF_UNIX, SOCK_SEQPACKET | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
	if (number_ >= 0 && bind(number_, address.Get(), address.size) == 0) listen(number_, 4);
}
Doorbell::~Doorbell() {
	if (number_ >= 0) close(number_);
}

bool Doorbell::HasRung() const {
	int caller = number_ >= 0 ? accept(number_, nullptr, nullptr) : -1;
	if (caller < 0) return false;
	send(caller, "!", 1, MSG_NOSIGNAL);
	close(caller);
	return true;
}

bool Doorbell::Ring(const std::string& folder) {
	Address address(folder);
	int number = socket(AF_UNIX, SOCK_SEQPACKET | SOCK_NONBLOCK | SOCK_CLOEXEC, 0); // who finds the queue full doesn't wait
	if (number < 0) return false;
	char answer;
	pollfd door{number, POLLIN, 0};
	bool isThere = address.size && connect(number, address.Get(), address.size) == 0 && poll(&door, 1, Patience) > 0 &&
	    recv(number, &answer, 1, 0) == 1;
	close(number);
	return isThere;
}
