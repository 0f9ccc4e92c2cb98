/*
 * Reads and replaces whole files through raw descriptors, turning system failures into
 * std::system_error, which the Try functions catch. ReplaceFile follows links, writes a fresh file
 * beside the target, syncs it and renames it over the old one, so that a reader finds either the
 * old bytes or the new. TryReplaceFile passes the outcome to TellOfWriting, which keeps the last
 * trouble in the world. FolderLock finds out whether a folder is already held elsewhere.
 */
#include "engine/core/File.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <system_error>
#include <thread>

#include "engine/core/Log.h"
#include "engine/core/World.h"

static constexpr int Tries = 4;
static constexpr std::chrono::milliseconds TryPause{100};
static constexpr int MostLinks = 40; // one after another, as the system has it

namespace {
/// An open file that closes itself. A pipe or a device is refused: it could keep the game waiting for ever.
struct OpenFile {
	// Without O_NONBLOCK, opening a pipe that nobody writes to would wait here, before fstat could
	// refuse it.
	OpenFile(const std::string& path, int flags) : path(path), number(open(path.c_str(), flags | O_CLOEXEC | O_NONBLOCK, 0644)) {
		struct stat is{};
		if (number >= 0 && fstat(number, &is) == 0 && S_ISREG(is.st_mode)) return;
		// A throwing constructor never reaches the destructor, so the descriptor is closed here;
		// errno is set afterwards because close may change it.
		if (number >= 0) close(number), errno = EINVAL;
		Fail();
	}
	~OpenFile() { close(number); }
	[[noreturn]] void Fail() const { throw std::system_error(errno, std::generic_category(), path); }

	std::string path;
	int number;
};

/// Brings new names to the disk. Not every file system can, and the file is in its place all the same.
void SyncFolder(const std::string& folder) {
	int number = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
	if (number < 0) return;
	fsync(number);
	close(number);
}

/// The file itself, for a link to it.
std::string EndOfLinks(const std::string& path) {
	std::filesystem::path end = path;
	for (int i = 0; i < MostLinks; i++) {
		if (!std::filesystem::is_symlink(end)) return end.string();
		// A relative target counts from the link's folder: /a/b leading to c gives /a/c. An
		// absolute one replaces the whole path.
		end = end.parent_path() / std::filesystem::read_symlink(end);
	}
	throw std::system_error(ELOOP, std::generic_category(), path);
}
} // namespace

std::string ReadWholeFile(const std::string& path) {
	OpenFile file(path, O_RDONLY);
	std::string bytes;
	char part[65536];
	// Zero is the end of the file; -1 keeps the loop going, so a read interrupted by a signal is
	// tried again.
	while (ssize_t n = read(file.number, part, sizeof part)) {
		if (n < 0 && errno != EINTR) file.Fail();
		if (n > 0) bytes.append(part, size_t(n));
	}
	return bytes;
}

std::string ReadNeededFile(const std::string& path) {
	// Up to three reads with a pause after each failure, 300 ms in all, then a last one that
	// throws. A missing file goes straight to the last.
	for (int tries = 1; tries < Tries && !IsFileMissing(path); tries++) {
		if (auto bytes = TryReadFile(path)) return *bytes;
		std::this_thread::sleep_for(TryPause);
	}
	return ReadWholeFile(path);
}

std::string HomeFolder() {
	const char* home = std::getenv("HOME");
	const passwd* user = home && *home ? nullptr : getpwuid(getuid()); // a service or a cron job has no HOME
	if (user) home = user->pw_dir;
	return home ? home : ".";
}
std::string ShortPath(const std::string& path) {
	std::error_code ignored;
	std::filesystem::path whole = std::filesystem::absolute(path, ignored), within = whole.lexically_relative(HomeFolder());
	bool isOutside = within.empty() || within.begin()->string() == "..";
	return isOutside ? whole.lexically_normal().string() : ("~" / within).string();
}

bool IsFileMissing(const std::string& path) {
	try {
		std::string file = EndOfLinks(path);
		std::string folder = std::filesystem::path(file).parent_path().string();
		// A link into a folder that isn't there doesn't count as missing, since its drive may
		// merely be absent; a plain path does.
		return !std::filesystem::exists(file) && (file == path || std::filesystem::exists(folder));
	} catch (const std::system_error&) {
		return false;
	}
}

void ReplaceFile(const std::string& link, std::string_view bytes) {
	std::string path = EndOfLinks(link), fresh = path + ".new";
	std::string folder = std::filesystem::path(path).parent_path().string();
	if (!folder.empty() && path == link) std::filesystem::create_directories(folder); // else a drive may be missing
	{
		OpenFile file(fresh, O_WRONLY | O_CREAT | O_TRUNC);
		while (!bytes.empty()) {
			ssize_t n = write(file.number, bytes.data(), bytes.size());
			if (n < 0 && errno != EINTR) file.Fail();
			if (n > 0) bytes.remove_prefix(size_t(n));
		}
		if (fsync(file.number) != 0) file.Fail(); // else the new name could reach the disk before the bytes
	}
	// Both names lie in one folder, so the rename stays within a file system and swaps the target
	// in one step.
	std::filesystem::rename(fresh, path);
	SyncFolder(folder.empty() ? "." : folder);
}

std::optional<std::string> TryReadFile(const std::string& path) {
	try {
		return ReadWholeFile(path);
	} catch (const std::system_error&) {
		return {};
	}
}
bool TryReplaceFile(const std::string& path, std::string_view bytes) {
	try {
		ReplaceFile(path, bytes);
		TellOfWriting(path);
		return true;
	} catch (const std::system_error& e) {
		TellOfWriting(path, &e);
		return false;
	}
}

void TellOfWriting(const std::string& path, const std::system_error* error) {
	World* world = World::Current();
	DiskTrouble none, &now = world ? world->Get<DiskTrouble>() : none;
	if (!error) {
		if (now.reason && now.file == path) LogWarning("written again: " + path), now = {};
		return;
	}
	// The same reason again stays quiet, even for another file. Without a world nothing is
	// remembered, and each failure is logged.
	if (now.reason != error->code()) LogError(std::string("IOException occurred: ") + error->what());
	now = {path, error->code()};
}

std::error_code MoveFileAside(const std::string& path, const std::string& why) {
	std::error_code error;
	int number = 1;
	// For a.json and "old" this gives a.json.old1, then a.json.old2; symlink_status makes even a
	// link that leads nowhere count as taken.
	auto name = [&] { return path + "." + why + std::to_string(number); };
	while (std::filesystem::exists(std::filesystem::symlink_status(name(), error))) number++;
	std::filesystem::rename(path, name(), error);
	return error;
}

FolderLock::FolderLock(const std::string& folder) {
	if (folder.empty()) return;
	std::error_code ignored; // a folder that can't be made is told by whoever saves there
	std::filesystem::create_directories(folder, ignored);
	number_ = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
	// Only a lock held elsewhere counts as taken; a folder that can't be opened or locked for
	// another reason gives false. The lock lasts until the descriptor is closed.
	isTaken_ = number_ >= 0 && flock(number_, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
}
FolderLock::~FolderLock() {
	if (number_ >= 0) close(number_);
}
