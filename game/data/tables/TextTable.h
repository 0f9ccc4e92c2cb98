#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/core/World.h"

// The designers' tables. A table is one text, assets/tables/NAME.txt: records are separated by "%-%", their
// fields by "%^%", and field 0 is the row's key. Fields beyond a table's columns are ignored, so every record
// can end with one more field that holds the line break:
//
//	1%^%200%^%Coin%^%
//	%-%2%^%350%^%Coin%^%
//
// Visible texts are written elsewhere: see StringTemplate.h.

struct StringTemplate;

/// Fetches the texts of all tables and hands them to the table classes.
namespace ConfigManager {
/// Runs at each lookup in a table, for the first of any; missing tables and faulty records are named here, once.
void Initialize(std::string_view table = "");
/// Reads all tables again, the visible texts in the current language. Rows that somebody holds stay as they are.
void Reset();
/// The whole text of one table; empty when there is none.
std::string GetConfigText(std::string_view name);
} // namespace ConfigManager

/// How the text of a field becomes a value.
namespace TableField {
/// Where a field stands, for messages.
struct Place {
	const char* table;
	const std::string& key;
	const char* column;
	void Fault(const std::string& text) const;
};

/// Cuts at every occurrence; empty pieces stay.
std::vector<std::string_view> Cut(std::string_view text, std::string_view separator);
std::string_view Trim(std::string_view text);
/// Nothing when the field is none.
std::optional<int> WholeNumberOf(std::string_view field);
/// Notes when a row has fewer or more fields than the table has columns, key and all.
void CheckCount(const std::vector<std::string_view>& fields, size_t columns, const Place& row);
/// For --check: what was wrong in the fields read so far, and what the game itself passes over.
void NameDoubts();

void Read(std::string_view field, std::string& value, const Place&);
/// "1,000", "(5)", "7.0" and "1e3" are numbers; what is none gives 0.
void Read(std::string_view field, int& value, const Place&);
void Read(std::string_view field, float& value, const Place&);
void Read(std::string_view field, bool& value, const Place&);
/// The key of a visible text.
void Read(std::string_view field, std::shared_ptr<const StringTemplate>& value, const Place& place);
/// Such keys, separated by commas; a missing one keeps its place as an empty entry.
void Read(std::string_view field, std::vector<std::shared_ptr<const StringTemplate>>& value, const Place&);
/// Numbers separated by "|||".
void Read(std::string_view field, std::vector<int>& value, const Place& place);

/// A member by name or number. An unknown one is named and becomes "None", where there is one.
template <class E>
    requires std::is_enum_v<E>
void Read(std::string_view field, E& value, const Place& place) {
	std::string_view name = Trim(field);
	value = FromText<E>("None").value_or(E(-1));
	if (auto member = FromText<E>(name))
		value = *member;
	else if (int number = 0; name.find_first_not_of("-0123456789") == name.npos && !name.empty())
		Read(name, number, place), value = E(number);
	else if (!name.empty())
		place.Fault("there is no " + EnumOf(E{}).Name() + " '" + std::string(name) + "'");
}
/// Members separated by commas; empty pieces are skipped.
template <class E>
    requires std::is_enum_v<E>
void Read(std::string_view field, std::vector<E>& value, const Place& place) {
	for (std::string_view piece : Cut(field, ","))
		if (!Trim(piece).empty()) Read(piece, value.emplace_back(), place);
}

/// Key parts are texts, whole numbers and enumeration members.
template <class P>
std::string KeyPart(const P& part) {
	if constexpr (std::is_enum_v<P>)
		return ToText(part);
	else if constexpr (std::is_integral_v<P>)
		return std::to_string(part);
	else
		return std::string(part);
}
} // namespace TableField

/// All rows of one table, in the order of its text. One that repeats a key or lacks fields ends the table.
template <class T>
class TableRows {
public:
	using Row = std::shared_ptr<const T>;

	auto begin() const { return rows_.begin(); }
	auto end() const { return rows_.end(); }
	size_t size() const { return rows_.size(); }
	/// The row with exactly this key, or nothing.
	Row Find(std::string_view key) const {
		auto it = byKey_.find(key);
		return it == byKey_.end() ? nullptr : it->second;
	}

	void SetText(std::string text) {
		text_ = std::move(text);
		parsed_ = false;
	}
	void Parse() {
		if (std::exchange(parsed_, true)) return;
		byKey_.clear();
		rows_.clear();
		if (text_.empty()) return; // a missing table has been named already
		for (std::string_view record : TableField::Cut(text_, "%-%"))
			if (!Add(TableField::Cut(record, "%^%"))) return;
	}

private:
	bool Add(const std::vector<std::string_view>& fields) {
		auto row = std::make_shared<T>();
		row->key = fields[0];
		size_t column = 0;
		auto read = [&](const char* name, auto& member) {
			if (++column < fields.size()) TableField::Read(fields[column], member, {T::TableName, row->key, name});
		};
		Reflect::Fields(*row, read);
		if (column >= fields.size())
			return Refuse(*row, "has " + std::to_string(fields.size()) + " of " + std::to_string(column + 1) + " fields");
		TableField::CheckCount(fields, column + 1, {T::TableName, row->key, ""});
		if (byKey_.contains(row->key)) return Refuse(*row, "is there twice");
		if constexpr (requires { row->OnRead(); }) row->OnRead();
		byKey_.emplace(row->key, row);
		rows_.push_back(std::move(row));
		return true;
	}
	bool Refuse(const T& row, const std::string& why) {
		TableField::Place{T::TableName, row.key, ""}.Fault(why);
		return false;
	}

	std::string text_;
	bool parsed_ = false;
	std::vector<Row> rows_;
	std::unordered_map<std::string_view, Row> byKey_; // the keys live in the rows
};

/// Base of every table class: `StageTemplate::Tem(5)` is the row of stage 5, or nothing.
template <class T>
class TextTable {
public:
	/// Rows may be kept; they never change.
	using Row = std::shared_ptr<const T>;
	std::string key;

	/// The row with exactly this key. Several parts are joined by ":": `Tem(PropType::Hp, 3)` finds "Hp:3".
	template <class First, class... More>
	static Row Tem(const First& first, const More&... more) {
		if constexpr (sizeof...(More) == 0 && std::is_convertible_v<First, std::string_view>)
			return Dic().Find(first);
		else
			return Dic().Find((TableField::KeyPart(first) + ... + (":" + TableField::KeyPart(more))));
	}
	/// The rows whose key begins with these parts, in the table's order: `Lis("Tip")` finds "Tip:AD", not "Tips:AD".
	template <class... Parts>
	static std::vector<Row> Lis(const Parts&... parts) {
		std::string prefix = (std::string() + ... + (TableField::KeyPart(parts) + ":"));
		std::vector<Row> found;
		for (const Row& row : Dic())
			if ((row->key + ":").starts_with(prefix)) found.push_back(row);
		return found;
	}
	/// The whole table.
	static const TableRows<T>& Dic() {
		Serialize();
		return Rows();
	}

	/// Hands the table its text, which is read at the next lookup.
	static void SetSerializeCsv(std::string text) { Rows().SetText(std::move(text)); }
	static void Serialize() {
		ConfigManager::Initialize(T::TableName);
		Rows().Parse();
	}

private:
	static TableRows<T>& Rows() { return World::Current()->Get<TableRows<T>>(); }
};

/// Names a table class and its columns after the key, in their order in the text.
#define TABLE(Name, ...) \
	static constexpr const char* TableName = #Name; \
	FIELDS(__VA_ARGS__)
