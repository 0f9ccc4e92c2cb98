#include "engine/core/File.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <system_error>

#include "engine/core/Log.h"

namespace {
/// An open file that closes itself.
struct OpenFile {
	OpenFile(const std::string& path, int flags) : path(path), number(open(path.c_str(), flags | O_CLOEXEC, 0644)) {
		if (number < 0) Fail();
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
} // namespace

std::string ReadWholeFile(const std::string& path) {
	OpenFile file(path, O_RDONLY);
	std::string bytes;
	char part[65536];
	while (ssize_t n = read(file.number, part, sizeof part)) {
		if (n < 0 && errno != EINTR) file.Fail();
		if (n > 0) bytes.append(part, size_t(n));
	}
	return bytes;
}

void ReplaceFile(const std::string& path, std::string_view bytes) {
	std::string fresh = path + ".new";
	std::string folder = std::filesystem::path(path).parent_path().string();
	if (!folder.empty()) std::filesystem::create_directories(folder);
	{
		OpenFile file(fresh, O_WRONLY | O_CREAT | O_TRUNC);
		while (!bytes.empty()) {
			ssize_t n = write(file.number, bytes.data(), bytes.size());
			if (n < 0 && errno != EINTR) file.Fail();
			if (n > 0) bytes.remove_prefix(size_t(n));
		}
		if (fsync(file.number) != 0) file.Fail(); // else the new name could reach the disk before the bytes
	}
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
		return true;
	} catch (const std::system_error& e) {
		LogError(std::string("not written: ") + e.what());
		return false;
	}
}

std::error_code MoveFileAside(const std::string& path) {
	std::error_code error;
	int number = 1;
	auto name = [&] { return path + ".unread" + std::to_string(number); };
	while (std::filesystem::exists(name(), error)) number++;
	std::filesystem::rename(path, name(), error);
	return error;
}

FolderLock::FolderLock(const std::string& folder) {
	if (folder.empty()) return;
	std::error_code ignored; // a folder that can't be made is told by whoever saves there
	std::filesystem::create_directories(folder, ignored);
	number_ = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
	isTaken_ = number_ >= 0 && flock(number_, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
}
FolderLock::~FolderLock() {
	if (number_ >= 0) close(number_);
}
