#pragma once
#include <future>
#include <optional>
#include <string>
#include <string_view>

/// The file that holds the player's progress as one text. It is whole at any moment, and what could not be
/// read is kept beside it under another name, never overwritten.
class SaveFile {
public:
	/// Without a folder nothing is kept on disk.
	SaveFile(const std::string& folder, const std::string& name) : path_(folder.empty() ? "" : folder + "/" + name) {}
	~SaveFile() { EndWrite(); }

	/// The text in the file. Nothing when there is no file, or, with a message, when it can't be read.
	std::optional<std::string> Read();
	/// False, with a message, when the file stays as it was. The disk may take longer than a frame: who doesn't wait for it
	/// asks `EndWrite` later.
	bool Write(std::string_view text, bool waits = true);
	/// Waits for a write under way. False, with a message, when it failed.
	bool EndWrite();
	/// What the file holds is of no use: the next write has to keep it.
	void KeepAside();
	bool IsKeptAside() const { return isKeptAside_; }

	/// The bytes of the file: an object stream in the MS-NRBF format whose one object is the text.
	static std::string Pack(std::string_view text);
	static std::optional<std::string> Unpack(std::string_view bytes);

private:
	std::string path_;
	std::future<void> writing_;
	bool isKeptAside_ = false;
	bool unread_ = false; // it still stands in the way
};
