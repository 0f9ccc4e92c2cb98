/*
 * Stores pictures as png files and records as flat XML. The functions that take a name turn it
 * into a path with BesideTheSaves and pass it on to those that take a path; without a data folder
 * that path is empty. Serializer and LoadFromXml mirror each other: the same field list drives
 * both, and each value passes through JSON text and then through the escaping.
 */
#include "game/core/save/TavroFiles.h"

#include <filesystem>

#include "engine/core/File.h"
#include "engine/core/World.h"
#include "engine/render/Texture.h"
#include "game/core/save/FileControll.h"
#include "game/core/util/Numbers.h"

namespace TavroUtils {

/// Empty where nothing is kept.
static std::string BesideTheSaves(const std::string& name, const char* ending = ".png") {
	const std::string& folder = World::Current()->options.dataDir;
	return folder.empty() ? "" : folder + "/" + name + ending;
}

bool SaveTexture(const Texture* texture, const std::string& path) {
	if (!texture || path.empty()) return false;
	ReplaceFile(path, texture->Png());
	return true;
}
std::unique_ptr<Texture> GetTexture(const std::string& path) {
	auto bytes = FileControll::ReadFile(path);
	return bytes ? Texture::FromFileBytes({bytes->begin(), bytes->end()}) : nullptr;
}
bool RemoveTexture(const std::string& path) { return FileControll::FileExist(path) && std::filesystem::remove(path); }
bool RenameTexture(const std::string& from, const std::string& to) {
	if (!FileControll::FileExist(from)) return false;
	std::filesystem::rename(from, to);
	return true;
}

bool SaveTextureToPersistent(const Texture* texture, const std::string& name) {
	return SaveTexture(texture, BesideTheSaves(name));
}
std::unique_ptr<Texture> GetTextureFrom(const std::string& name) { return GetTexture(BesideTheSaves(name)); }
bool RemoveTextureToPersistent(const std::string& name) { return RemoveTexture(BesideTheSaves(name)); }
bool RenameTexturePersistent(const std::string& fromName, const std::string& toName) {
	return RenameTexture(BesideTheSaves(fromName), BesideTheSaves(toName));
}

// ---- XML

static std::string Escaped(const std::string& text) {
	// The ampersand goes first. Done last, it would also change the ones just written, and "<"
	// would end as "&amp;lt;".
	return Replaced(Replaced(Replaced(text, "&", "&amp;"), "<", "&lt;"), ">", "&gt;");
}
static std::string Unescaped(const std::string& text) {
	// The reverse order, for the same reason: a stored "&amp;lt;" has to come back as "&lt;" and
	// not as "<".
	return Replaced(Replaced(Replaced(text, "&gt;", ">"), "&lt;", "<"), "&amp;", "&");
}

std::string Serializer(const FieldList& fields, const void* record) {
	std::string xml = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<Record>\n";
	for (const FieldInfo& field : fields) {
		std::string value = JsonOf::Write([&](Json& json) { field.type->write(field.In(record), json); });
		xml += "\t<" + field.name + ">" + Escaped(value) + "</" + field.name + ">\n";
	}
	return xml + "</Record>\n";
}

bool SaveToXml(const std::string& name, const FieldList& fields, const void* record) {
	std::string path = BesideTheSaves(name, ".xml");
	if (path.empty()) return false;
	LogTrace(path);
	ReplaceFile(path, Serializer(fields, record));
	return true;
}

bool LoadFromXml(const std::string& name, const FieldList& fields, void* record) {
	std::string path = BesideTheSaves(name, ".xml");
	auto xml = FileControll::ReadFile(path);
	if (!xml) return false;
	Loading in(path);
	for (const FieldInfo& field : fields) {
		size_t tag = xml->find("<" + field.name + ">");
		// A field that the file doesn't have keeps the value that the record came with, so files
		// from before a field was added still load.
		if (tag == xml->npos) continue;
		size_t start = tag + field.name.size() + 2;
		// The next "<" ends the value, because Escaped leaves none inside it. In "<Age>7</Age>"
		// the tag is at 0, the value starts at 3 + 2 = 5 and is 1 long.
		std::string value = Unescaped(xml->substr(start, xml->find('<', start) - start));
		// Stops at the first value that can't be parsed. The fields before it are already changed
		// by then, so a caller that gets false shouldn't go on with the record.
		if (!JsonOf::Parse(value, path, [&](const Json& json) { field.type->read(field.In(record), json, in); })) return false;
	}
	return true;
}

} // namespace TavroUtils
