#pragma once
#include <string>
#include <string_view>

#include "engine/core/Reflect.h"
#include "engine/core/World.h"

/// What all saved records have: the key under which the save store keeps them.
struct RecordKey {
	std::string DataKey;
	FIELDS(DataKey)
};

/// Base of a saved record: progress that is more than a number. The record lists in FIELDS what is kept, and
/// is stored as JSON text. Whoever changes it says SaveData().
///
///	struct DailyBonusData : GameDataBase<DailyBonusData> {
///		static constexpr const char* Key = "DailyBonusData";
///		int day = 0;
///		FIELDS(day)
///	};
///
///	DailyBonusData::Instance().day++;
///	DailyBonusData::Instance().SaveData();
template <class T>
struct GameDataBase : RecordKey {
	using Base_ = RecordKey;

	/// The record under a key as it was last saved; a fresh one, saved at once, when there is none.
	static T LoadData(std::string_view key);
	/// The one record that everybody shares, for records with a `Key`. It is read at the first use.
	static T& Instance();
	/// Puts the record into the save store.
	void SaveData() const;
};

/// Fills a record from the text under a key; false when there is none. One that can't be read, or only in
/// part, is kept under another key.
bool ReadRecord(std::string_view key, const FieldList& fields, void* record);
void WriteRecord(const std::string& key, const FieldList& fields, const void* record);

template <class T>
T GameDataBase<T>::LoadData(std::string_view key) {
	T record;
	bool found = ReadRecord(key, FieldsOf<T>(), &record);
	if (record.DataKey.empty()) record.DataKey = key;
	if (!found) record.SaveData();
	return record;
}
template <class T>
T& GameDataBase<T>::Instance() {
	struct Shared {
		T record = LoadData(T::Key);
	};
	return World::Current()->Get<Shared>().record;
}
template <class T>
void GameDataBase<T>::SaveData() const {
	WriteRecord(DataKey, FieldsOf<T>(), static_cast<const T*>(this));
}
