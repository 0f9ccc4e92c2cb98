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
/// For who calls ReplaceFile itself: tells why a file wasn't written. One reason is told once, however many files it concerns and
/// however often they are tried; and so is its end. Without an error: the file was written.
void TellOfWriting(const std::string& path, const std::system_error* error = nullptr);

/// What keeps the disk from taking files.
struct DiskTrouble {
	std::string file; // the last that it refused
	std::error_code reason;
};

/// Where the player's files are; "." for who has no home.
std::string HomeFolder();
/// A path as people write it: "~/Games" for what lies there.
std::string ShortPath(const std::string& path);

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
