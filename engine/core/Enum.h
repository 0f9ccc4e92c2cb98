#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// Goes over the text between an enumeration's braces, "A, B = 5, C", member by member. The compiler does so too,
/// in many files, so that it takes few steps.
struct EnumText {
	const char* rest;
	std::string_view name = {};
	int value = -1;

	/// Reads the next member; false after the last one.
	constexpr bool Next() {
		SkipBlanks();
		if (!*rest) return false;
		const char* start = rest;
		while (*rest >= '0' && *rest != '=') rest++; // blanks, commas and the end come before all digits and letters
		name = {start, size_t(rest - start)};
		value++;
		SkipBlanks();
		if (*rest == '=') ReadValue();
		while (*rest && *rest != ',') rest++;
		if (*rest) rest++;
		return true;
	}

private:
	constexpr void SkipBlanks() {
		while (*rest == ' ') rest++;
	}
	constexpr void ReadValue() {
		rest++;
		SkipBlanks();
		int sign = *rest == '-' ? -1 : 1;
		if (sign < 0) rest++;
		for (value = 0; *rest >= '0'; rest++) value = value * 10 + sign * (*rest - '0');
	}
};

/// Of all ways to write a value, EnumText reads plain numbers only.
constexpr bool HasPlainValues(const char* members) {
	auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
	for (const char* at = members; *at;) {
		if (*at++ != '=') continue;
		while (*at == ' ' || *at == '-') at++;
		if (!isDigit(*at) || (*at == '0' && isDigit(at[1]))) return false;
		while (isDigit(*at)) at++;
		while (*at == ' ') at++;
		if (*at && *at != ',') return false;
	}
	return true;
}

/// The members of one enumeration with their names, in the order they were written.
class EnumInfo {
public:
	struct Member {
		std::string name;
		int value;
	};

	EnumInfo(const char* name, EnumText members);
	const std::string& Name() const { return name_; }
	const std::vector<Member>& Members() const { return members_; }
	/// The member's name, or the number as text when no member has that value.
	std::string NameOf(int value) const;
	std::optional<int> ValueOf(std::string_view name) const;
	bool Has(int value) const;

private:
	std::string name_;
	std::vector<Member> members_;
};

/// Declares an enumeration whose member names data, saves and paths can use.
/// `ENUM(Phase, Wait, Run = 4, End)` stands outside of classes, `CLASS_ENUM` inside one.
#define ENGINE_PLAIN_VALUES(Name, ...) \
	static_assert(HasPlainValues(#__VA_ARGS__), #Name ": the values of an ENUM are plain decimal numbers, such as 16");
#define ENUM(Name, ...) \
	ENGINE_PLAIN_VALUES(Name, __VA_ARGS__) \
	enum class Name : int { __VA_ARGS__ }; \
	[[maybe_unused]] constexpr EnumText MembersOf(Name) { return {#__VA_ARGS__}; } \
	inline const EnumInfo& EnumOf(Name) { \
		static const EnumInfo info(#Name, {#__VA_ARGS__}); \
		return info; \
	}
#define CLASS_ENUM(Name, ...) \
	ENGINE_PLAIN_VALUES(Name, __VA_ARGS__) \
	enum class Name : int { __VA_ARGS__ }; \
	friend constexpr EnumText MembersOf(Name) { return {#__VA_ARGS__}; } \
	friend const EnumInfo& EnumOf(Name) { \
		static const EnumInfo info(#Name, {#__VA_ARGS__}); \
		return info; \
	}

/// The name of a member: `ToText(GameState::Playing)` is "Playing".
template <class E>
    requires std::is_enum_v<E>
std::string ToText(E value) {
	return EnumOf(value).NameOf(int(value));
}
/// The member with that name, or nothing.
template <class E>
std::optional<E> FromText(std::string_view name) {
	if (auto v = EnumOf(E{}).ValueOf(name)) return E(*v);
	return std::nullopt;
}
/// All members in the order they were written.
template <class E>
std::vector<E> AllOf() {
	std::vector<E> all;
	for (auto& m : EnumOf(E{}).Members()) all.push_back(E(m.value));
	return all;
}

/// How many members it has.
template <class E>
constexpr size_t MemberCount = [] {
	size_t count = 0;
	for (EnumText members = MembersOf(E{}); members.Next();) count++;
	return count;
}();
/// Their values, in the order they were written.
template <class E>
constexpr auto ValuesOf = [] {
	std::array<int, MemberCount<E>> values{};
	EnumText members = MembersOf(E{});
	for (int& value : values) members.Next(), value = members.value;
	return values;
}();

/// The members from this one on whose numbers follow each other, up to the next gap.
template <auto First>
constexpr auto RowFrom = [] {
	using E = decltype(First);
	constexpr size_t length = [] {
		int end = int(First);
		for (int value : ValuesOf<E>) end += value == end;
		return size_t(end - int(First));
	}();
	std::array<E, length> row{};
	for (size_t i = 0; i < length; i++) row[i] = E(int(First) + int(i));
	return row;
}();

/// A T for each member of an enumeration: `PerMember<Tier, int> sold; sold[Tier::Rare]++;`
/// A number that is no member shares one place with all others such.
template <class E, class T>
class PerMember {
public:
	constexpr PerMember() = default;
	/// The same for all.
	explicit constexpr PerMember(const T& item) { items_.fill(item); }
	/// In the order of the members; one too few doesn't compile.
	template <size_t N>
	constexpr PerMember(const T (&items)[N]) {
		static_assert(N == MemberCount<E>, "one for each member, please");
		std::copy(items, items + N, items_.begin());
	}

	constexpr T& operator[](E member) { return items_[PlaceOf(int(member))]; }
	constexpr const T& operator[](E member) const { return items_[PlaceOf(int(member))]; }
	constexpr auto begin() { return items_.begin(); }
	constexpr auto end() { return items_.end(); }
	bool operator==(const PerMember&) const = default;

private:
	static constexpr std::pair<int, int> Range = [] {
		std::pair range(0, 0);
		for (int value : ValuesOf<E>) range = {std::min(range.first, value), std::max(range.second, value)};
		return range;
	}();
	/// The places by value, for enumerations with gaps.
	static constexpr auto Places = [] {
		std::array<uint16_t, size_t(Range.second - Range.first) + 1> places{};
		places.fill(MemberCount<E>);
		uint16_t place = 0;
		for (int value : ValuesOf<E>) places[size_t(value - Range.first)] = place++;
		return places;
	}();
	static constexpr size_t PlaceOf(int value) {
		size_t i = size_t(value - Range.first);
		return i < Places.size() ? Places[i] : MemberCount<E>;
	}

	std::array<T, MemberCount<E> + 1> items_{};
};
