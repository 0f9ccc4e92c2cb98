/*
 * Stores records as JSON text under a key in GamePlayerPrefs and reads them back through their
 * field lists.
 */
#include "game/core/GameDataBase.h"

#include "game/core/GamePlayerPrefs.h"

bool ReadRecord(std::string_view key, const FieldList& fields, void* record) {
	std::string text = GamePlayerPrefs::GetString(key);
	if (text.empty()) return false;
	std::string name(key);
	bool read = false;
	JsonOf::Parse(text, "saved record " + name, [&](const Json& json) {
		Loading in("saved record " + name);
		ReadFields(fields, record, json, in);
		read = JsonOf::IsObject(json);
	});
	if (read) return true;
	// Text that is no JSON object is copied under the first free name, so a later WriteRecord to
	// the key doesn't lose it: with "hero.unread1" taken, it goes to "hero.unread2".
	int number = 1;
	while (GamePlayerPrefs::HasKey(name + ".unread" + std::to_string(number))) number++;
	GamePlayerPrefs::SetString(name + ".unread" + std::to_string(number), text);
	return false;
}

void WriteRecord(const std::string& key, const FieldList& fields, const void* record) {
	if (key.empty()) return LogWarning("SaveData Parameter Error empty id");
	GamePlayerPrefs::SetString(key, JsonOf::Write([&](Json& json) { WriteFields(fields, record, json); }));
}
