#include "game/core/save/SaveFile.h"

#include <filesystem>
#include <system_error>

#include "engine/core/File.h"
#include "engine/core/Log.h"

using namespace std::string_view_literals;

// The records of the stream before the text's length: the header (root object 1, header -1, version 1.0), then
// the string object 1. All numbers are little-endian.
static constexpr std::string_view StreamStart = "\0\1\0\0\0\xff\xff\xff\xff\1\0\0\0\0\0\0\0\6\1\0\0\0"sv;
static constexpr char StreamEnd = 11;

std::string SaveFile::Pack(std::string_view text) {
	std::string bytes(StreamStart);
	bytes.reserve(text.size() + 28);
	size_t length = text.size(); // seven bits a byte, the lowest first
	for (; length > 127; length >>= 7) bytes += char(length | 128);
	bytes += char(length);
	bytes += text;
	return bytes += StreamEnd;
}

std::optional<std::string> SaveFile::Unpack(std::string_view bytes) {
	if (!bytes.starts_with(StreamStart)) return {};
	size_t at = StreamStart.size(), length = 0;
	for (int shift = 0;; shift += 7) {
		if (at == bytes.size() || shift > 28) return {};
		size_t part = size_t(bytes[at++]) & 255;
		length |= (part & 127) << shift;
		if (part < 128) break;
	}
	if (bytes.size() - at != length + 1 || bytes.back() != StreamEnd) return {};
	return std::string(bytes.substr(at, length));
}

/// Only a plain "no" of the disk counts: after any other answer there may be a save.
static bool IsMissing(const std::string& path) {
	std::error_code ignored;
	return std::filesystem::symlink_status(path, ignored).type() == std::filesystem::file_type::not_found;
}

std::optional<std::string> SaveFile::Read() {
	if (path_.empty() || IsMissing(path_)) return {};
	try {
		if (auto text = Unpack(ReadWholeFile(path_))) return text;
		LogError("SerializationException occurred: " + path_ + " is no whole save file");
	} catch (const std::system_error& e) {
		LogError(std::string("IOException occurred: ") + e.what());
	}
	KeepAside();
	return {};
}

void SaveFile::KeepAside() {
	isKeptAside_ = true;
	std::error_code error = MoveFileAside(path_);
	unread_ = error && !IsMissing(path_);
	if (unread_) LogError("IOException occurred: " + path_ + ": " + error.message());
}

bool SaveFile::Write(std::string_view text, bool waits) {
	EndWrite();
	if (path_.empty()) return true;
	if (unread_) KeepAside();
	if (unread_) return false;
	writing_ = std::async(waits ? std::launch::deferred : std::launch::async | std::launch::deferred,
	    [path = path_, bytes = Pack(text)] { ReplaceFile(path, bytes); });
	return !waits || EndWrite();
}

bool SaveFile::EndWrite() {
	try {
		if (writing_.valid()) writing_.get();
		return true;
	} catch (const std::system_error& e) {
		LogError(std::string("IOException occurred: ") + e.what());
		return false;
	}
}
