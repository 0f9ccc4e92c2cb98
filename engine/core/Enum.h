#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The members of one enumeration with their names, in the order they were written.
class EnumInfo {
public:
	struct Member {
		std::string name;
		int value;
	};

	/// `members` is the text between the braces: "A, B = 5, C".
	EnumInfo(const char* name, const char* members);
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
#define ENUM(Name, ...) \
	enum class Name : int { __VA_ARGS__ }; \
	inline const EnumInfo& EnumOf(Name) { \
		static const EnumInfo info(#Name, #__VA_ARGS__); \
		return info; \
	}
#define CLASS_ENUM(Name, ...) \
	enum class Name : int { __VA_ARGS__ }; \
	friend const EnumInfo& EnumOf(Name) { \
		static const EnumInfo info(#Name, #__VA_ARGS__); \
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
