/*
 * Wraps a text in a short binary stream and reads, replaces and rescues the file that holds it.
 * Unpack takes exactly what Pack lays out, so a file that was cut short or has bytes too many
 * counts as damaged. One write at most is under way, held in `writing_`, and both Write and
 * TakeBack settle it through EndWrite before they touch the path. While `unread_` is set, an
 * unread file still stands there, and Write gives up unless it can be moved first.
 */
#include "game/core/save/SaveFile.h"

#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <system_error>

#include "engine/core/File.h"
#include "engine/core/JsonValue.h"
#include "engine/core/Log.h"

using namespace std::string_view_literals;

// The records of the stream before the text's length: the header (root object 1, header -1, version 1.0), then
// the string object 1. All numbers are little-endian.
static constexpr std::string_view StreamStart = "\0\1\0\0\0\xff\xff\xff\xff\1\0\0\0\0\0\0\0\6\1\0\0\0"sv;
static constexpr char StreamEnd = 11;

std::string SaveFile::Pack(std::string_view text) {
	std::string bytes(StreamStart);
	// 22 bytes of StreamStart, at most 5 for the length of a text below 32 GB, and the end byte
	// make 28.
	bytes.reserve(text.size() + 28);
	size_t length = text.size(); // seven bits a byte, the lowest first
	// A set top bit says that another byte follows: 300 becomes 172 (44 + 128) and 2, which Unpack
	// adds up again as 44 + (2 << 7).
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

std::optional<std::string> SaveFile::Read() {
	if (path_.empty() || IsFileMissing(path_)) return {};
	try {
		if (auto text = Unpack(ReadNeededFile(path_))) return text;
		LogError("SerializationException occurred: " + path_ + " is no whole save file");
		KeepAside();
	} catch (const std::system_error& e) {
		LogError(std::string("IOException occurred: ") + e.what());
		isOutOfReach_ = true;
	}
	return {};
}

bool SaveFile::MayWrite() const {
	std::error_code ignored;
	std::filesystem::path folder = std::filesystem::absolute(path_, ignored).parent_path();
	// The nearest folder that exists decides, since the missing ones would have to be made inside
	// it. The root has no relative path and ends the climb.
	while (!std::filesystem::exists(folder, ignored) && folder.has_relative_path())
		folder = folder.parent_path(); // it is made later
	return path_.empty() || access(folder.c_str(), W_OK) == 0;
}

void SaveFile::KeepAside() {
	isKeptAside_ = true;
	isOutOfReach_ = false;
	std::error_code error = MoveFileAside(path_);
	// A move that failed because there was no file leaves nothing to protect, so it doesn't block
	// the next write.
	unread_ = error && !IsFileMissing(path_);
	if (!unread_) return;
	std::system_error trouble(error, path_);
	TellOfWriting(path_, &trouble);
}

SaveFile::KeptAside SaveFile::FindKeptAside() const {
	KeptAside last;
	std::filesystem::file_time_type lastWritten{};
	std::error_code none;
	for (auto& entry : std::filesystem::directory_iterator(std::filesystem::path(path_).parent_path(), none)) {
		std::string path = entry.path().string();
		if (!path.starts_with(path_ + ".unread")) continue;
		auto text = Unpack(TryReadFile(path).value_or(""));
		if (!text || !text->starts_with('{') || !JsonValue::Parse(*text).Exists()) continue;
		auto written = std::filesystem::last_write_time(path, none);
		if (last.name.empty() || written > lastWritten) last = {path.substr(path_.size()), *text}, lastWritten = written;
	}
	return last;
}

bool SaveFile::TakeBack(const KeptAside& save) {
	// A write still running could otherwise put its file at the path after the old one was moved
	// away.
	EndWrite();
	std::error_code error = MoveFileAside(path_, "replaced");
	if (!error) std::filesystem::rename(path_ + save.name, path_, error);
	if (error) LogError("IOException occurred: " + path_ + save.name + ": " + error.message());
	return !error;
}

bool SaveFile::HasWritten() const {
	// A deferred write counts as done too: it runs only inside the `get` of EndWrite, so waiting
	// for it to become ready would never end.
	return writing_.valid() && writing_.wait_for(std::chrono::seconds(0)) != std::future_status::timeout;
}

bool SaveFile::Write(std::string_view text, bool waits) {
	EndWrite();
	if (path_.empty()) return true;
	if (unread_) KeepAside();
	if (unread_) return false;
	// The task owns copies of path and bytes, so the caller's text may go at once. Deferred, it
	// runs in this thread when EndWrite asks for it.
	writing_ = std::async(waits ? std::launch::deferred : std::launch::async | std::launch::deferred,
	    [path = path_, bytes = Pack(text)] { ReplaceFile(path, bytes); });
	return !waits || EndWrite();
}

bool SaveFile::EndWrite() {
	if (!writing_.valid()) return true;
	try {
		// `get` rethrows what ReplaceFile threw and leaves `writing_` invalid either way, so each
		// write is reported once.
		writing_.get();
		TellOfWriting(path_);
		return true;
	} catch (const std::system_error& e) {
		TellOfWriting(path_, &e);
		return false;
	}
}
