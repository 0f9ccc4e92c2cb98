#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <system_error>

// These throw std::system_error, also for a pipe or a device.

/// All bytes of a file.
std::string ReadWholeFile(const std::string& path);
/// The same for one that the player's progress hangs on: what fails is tried again for a moment.
std::string ReadNeededFile(const std::string& path);
/// Puts a file with these bytes in the place of the old one. Whatever happens meanwhile, even if the machine
/// loses its power, `path` is either the whole old file or the whole new one. A link stays one.
void ReplaceFile(const std::string& path, std::string_view bytes);

// The same for who goes on without: nothing for a file that can't be read; false, with a message, for one that stays as it was.
std::optional<std::string> TryReadFile(const std::string& path);
bool TryReplaceFile(const std::string& path, std::string_view bytes);

/// Only a plain "no" of the disk counts: after any other answer there may be a file.
bool IsFileMissing(const std::string& path);

/// Renames a file that can't be understood to PATH.unread1, .unread2..., so that nothing is written over it.
std::error_code MoveFileAside(const std::string& path, const std::string& why = "unread");

/// Claims a folder for this program, until the lock or the program ends. No folder, no claim.
class FolderLock {
public:
	explicit FolderLock(const std::string& folder);
	~FolderLock();
	FolderLock(const FolderLock&) = delete;
	/// Another one has it.
	bool IsTaken() const { return isTaken_; }

private:
	int number_ = -1;
	bool isTaken_ = false;
};
