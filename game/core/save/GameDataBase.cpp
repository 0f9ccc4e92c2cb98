#include "game/core/save/GameDataBase.h"

#include "game/core/save/GamePlayerPrefs.h"

/// Under the first key of "Key.unread1", "Key.unread2"... that holds no other text.
static void KeepAside(const std::string& key, const std::string& text) {
	for (int number = 1;; number++) {
		std::string aside = key + ".unread" + std::to_string(number);
		if (GamePlayerPrefs::GetString(aside, text) == text) return GamePlayerPrefs::SetString(aside, text);
	}
}

bool ReadRecord(std::string_view key, const FieldList& fields, void* record) {
	std::string text = GamePlayerPrefs::GetString(key);
	if (text.empty()) return false;
	Loading in("saved record " + std::string(key));
	bool read = false;
	JsonOf::Parse(text, in.File(), [&](const Json& json) {
		ReadFields(fields, record, json, in);
		read = JsonOf::IsObject(json);
	});
	if (!read || in.Faults()) KeepAside(std::string(key), text);
	return read;
}

void WriteRecord(const std::string& key, const FieldList& fields, const void* record) {
	if (key.empty()) return LogWarning("SaveData Parameter Error empty id");
	GamePlayerPrefs::SetString(key, JsonOf::Write([&](Json& json) { WriteFields(fields, record, json); }));
}
