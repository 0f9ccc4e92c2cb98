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

	/// The text in the file. Nothing when there is no file, or, with a message, when it can't be read. One that is damaged is
	/// kept aside at once; one that the disk doesn't give stays in its place, since it may be whole.
	std::optional<std::string> Read();
	bool IsOutOfReach() const { return isOutOfReach_; }
	/// False where the system forbids it: in a folder of somebody else, on a disk that is only for reading.
	bool MayWrite() const;
	/// False, with a message, when the file stays as it was. The disk may take longer than a frame: who doesn't wait for it
	/// asks `EndWrite` later.
	bool Write(std::string_view text, bool waits = true);
	/// Waits for a write under way. False, with a message, when it failed.
	bool EndWrite();
	bool IsWriting() const { return writing_.valid(); }
	/// The write under way is done: `EndWrite` tells at once how it went.
	bool HasWritten() const;
	/// What the file holds is of no use for now: the next write has to keep it.
	void KeepAside();

	/// A save that was kept aside, though it was whole.
	struct KeptAside {
		std::string name; // the ending of its path; empty for none
		std::string text;
	};
	/// Of those that can be read by now, the one written last.
	KeptAside FindKeptAside() const;
	/// Puts it in the place of the file, which is kept as PATH.replaced1, .replaced2... False, with a message, when it can't.
	bool TakeBack(const KeptAside& save);

	bool IsKeptAside() const { return isKeptAside_; }

	/// The bytes of the file: an object stream in the MS-NRBF format whose one object is the text.
	static std::string Pack(std::string_view text);
	static std::optional<std::string> Unpack(std::string_view bytes);

private:
	std::string path_;
	std::future<void> writing_;
	bool isKeptAside_ = false, isOutOfReach_ = false;
	bool unread_ = false; // it still stands in the way
};
