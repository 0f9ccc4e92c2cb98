#include "game/data/tables/TextTable.h"

#include <cmath>

#include "engine/core/NumberIn.h"
#include "game/data/tables/StringTemplate.h"

using TableField::Cut;
using TableField::Trim;

static std::string MessageAt(const TableField::Place& place, const std::string& text) {
	return std::string(place.table) + ": '" + place.key + "': " + place.column + (*place.column ? ": " : "") + text;
}
void TableField::Place::Fault(const std::string& text) const { LogError(MessageAt(*this, text)); }

std::vector<std::string_view> TableField::Cut(std::string_view text, std::string_view separator) {
	std::vector<std::string_view> pieces;
	for (size_t at; (at = text.find(separator)) != text.npos; text.remove_prefix(at + separator.size()))
		pieces.push_back(text.substr(0, at));
	pieces.push_back(text);
	return pieces;
}
std::string_view TableField::Trim(std::string_view text) {
	constexpr const char* White = " \t\r\n\v\f";
	size_t from = text.find_first_not_of(White);
	return from == text.npos ? std::string_view() : text.substr(from, text.find_last_not_of(White) + 1 - from);
}

static bool IsDigit(char c) { return c >= '0' && c <= '9'; }

/// Takes the sign of "-5", "5-" or "(5)" off a number.
static bool TakeSign(std::string_view& number) {
	if (number.size() > 1 && number.front() == '(' && number.back() == ')') {
		number = Trim(number.substr(1, number.size() - 2));
		return true;
	}
	auto isSign = [](char c) { return c == '-' || c == '+'; };
	char sign = '+';
	if (!number.empty() && isSign(number.front())) {
		sign = number.front();
		number = Trim(number.substr(1));
	} else if (!number.empty() && isSign(number.back())) {
		sign = number.back();
		number = Trim(number.substr(0, number.size() - 1));
	}
	return sign == '-';
}
/// The same grammar whatever the machine's language: "," groups digits and "." is the decimal point.
template <class F>
static std::optional<F> NumberOf(std::string_view field) {
	std::string_view text = Trim(field);
	bool negative = TakeSign(text);
	std::string plain;
	bool fraction = false;
	for (char c : text) {
		fraction |= c == '.' || c == 'e' || c == 'E';
		if (c == ',' && !plain.empty() && !fraction) continue;
		plain += c;
	}
	if (plain.empty() || (plain[0] != '.' && !IsDigit(plain[0]))) return {};
	if (size_t e = plain.find_first_of("eE"); e != plain.npos && e + 1 < plain.size() && plain[e + 1] == '+')
		plain.erase(e + 1, 1);
	std::optional<F> value = NumberIn<F>(plain);
	return value && negative ? -*value : value;
}
std::optional<int> TableField::WholeNumberOf(std::string_view field) {
	auto number = NumberOf<double>(field);
	if (!number || std::trunc(*number) != *number || std::abs(*number + 0.5) > 2147483648.0) return {};
	return int(*number);
}

namespace {
struct BadNumbers {
	std::vector<std::string> messages;
};
} // namespace
template <class N>
static N OrZero(std::optional<N> number, std::string_view field, const TableField::Place& place) {
	if (!number && !Trim(field).empty())
		World::Current()->Get<BadNumbers>().messages.push_back(MessageAt(place, "'" + std::string(field) + "' counts as 0"));
	return number.value_or(0);
}
void TableField::NameBadNumbers() {
	for (const std::string& message : std::exchange(World::Current()->Get<BadNumbers>().messages, {})) LogError(message);
}

void TableField::Read(std::string_view field, std::string& value, const Place&) { value = field; }
void TableField::Read(std::string_view field, float& value, const Place& place) {
	value = OrZero(NumberOf<float>(field), field, place);
}
void TableField::Read(std::string_view field, int& value, const Place& place) {
	value = OrZero(WholeNumberOf(field), field, place);
}
void TableField::Read(std::string_view field, bool& value, const Place&) {
	std::string text(Trim(field));
	for (char& c : text) c = char(std::tolower(static_cast<unsigned char>(c)));
	value = text == "true";
}
void TableField::Read(std::string_view field, StringTemplate::Row& value, const Place& place) {
	if (field.empty()) return;
	value = StringTemplate::Tem(field);
	if (!value) LogError(std::string(place.table) + " 表的 " + place.column + "列找不到对应" + std::string(field) + "Key");
}
void TableField::Read(std::string_view field, std::vector<StringTemplate::Row>& value, const Place& place) {
	for (std::string_view piece : Cut(field, ","))
		if (!piece.empty() && !value.emplace_back(StringTemplate::Tem(piece)))
			place.Fault("there is no text '" + std::string(piece) + "'");
}
void TableField::Read(std::string_view field, std::vector<int>& value, const Place& place) {
	for (std::string_view piece : Cut(field, "|||")) {
		if (auto number = WholeNumberOf(piece))
			value.push_back(*number);
		else
			place.Fault("UnlockTime参数类型输入错误");
	}
}
