#include "game/core/save/GameDataBase.h"

#include <nlohmann/json.hpp>

#include "game/core/save/GamePlayerPrefs.h"

/// No count, level or time in a record comes near it, and sums of such numbers are still far from an overflow.
static constexpr int MostInRecord = 10'000'000;

static void CutAbsurdNumbers(Json& value, Loading& in) {
	if (value.is_structured())
		for (Json& member : value) CutAbsurdNumbers(member, in);
	if (!value.is_number() || std::abs(value.get<double>()) <= MostInRecord) return;
	in.Fault(value.dump() + " is out of all bounds");
	value = value.get<double>() < 0 ? -MostInRecord : MostInRecord;
}

/// A field that doesn't fit keeps its default, as a key of the store does.
static void ReadWhatFits(const FieldList& fields, void* record, Json json, Loading& in) {
	CutAbsurdNumbers(json, in);
	ReadFields(fields, record, json, in);
}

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
	Loading in("saved record " + std::string(key), Loading::Origin::Player);
	bool read = false;
	if (text.starts_with('{')) // half an object is an error: only the game can have written it
		read = JsonOf::Parse(text, in.File(), [&](const Json& json) { ReadWhatFits(fields, record, json, in); });
	else
		in.Fault("expected an object");
	if (!read || in.Faults()) KeepAside(std::string(key), text);
	return read;
}

void WriteRecord(const std::string& key, const FieldList& fields, const void* record) {
	if (key.empty()) return LogWarning("SaveData Parameter Error empty id");
	GamePlayerPrefs::SetString(key, JsonOf::Write([&](Json& json) { WriteFields(fields, record, json); }));
}
