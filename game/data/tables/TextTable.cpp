/*
 * Turns the fields of a table's text into values and reports what is wrong with them. TableRows
 * cuts its records with Cut and calls the Read overload that fits each member's type. Numbers pass
 * through NumberOf, which settles sign, grouping and exponent before the conversion. Faults go to
 * the log at once, while doubts gather in the World until NameDoubts logs them.
 */
#include "game/data/tables/TextTable.h"

#include <cmath>

#include "engine/core/Faults.h"
#include "engine/core/NumberIn.h"
#include "engine/core/Spelling.h"
#include "game/data/tables/StringTemplate.h"

using TableField::Cut;
using TableField::Trim;

/// A row that isn't whole spoils the table; whatever else is wrong in it may come of that.
static Fault FaultAt(const TableField::Place& place, const std::string& text, bool breaks = false) {
	// An empty column means that the row itself is at fault, and this alone makes the fault a
	// breaking one.
	std::string row = "row '" + place.key + "': ", column = place.column;
	return {"tables/" + std::string(place.table), row + column + (column.empty() ? "" : ": ") + text, column.empty() || breaks,
	    !column.empty()};
}
void TableField::Place::Fault(const std::string& text) const { LogFault(FaultAt(*this, text)); }

// There is at least one piece, even for an empty text, so callers may use the first unasked. The
// pieces point into the given text, which must outlive them. The separator must not be empty,
// since the loop moves on by its length.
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

// Works for any char, also for the bytes of Chinese text, which are negative where char is signed.
static bool IsDigit(char c) { return c >= '0' && c <= '9'; }

/// Takes the sign of "-5", "5-" or "(5)" off a number.
static bool TakeSign(std::string_view& number) {
	// Brackets count as the sign, so nothing looks for another inside: "(-5)" leaves "-5", which
	// NumberOf refuses.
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
	// "1,000.5-" loses its sign, then its comma, and gives -1000.5.
	std::string_view text = Trim(field);
	bool negative = TakeSign(text);
	std::string plain;
	bool fraction = false;
	for (char c : text) {
		fraction |= c == '.' || c == 'e' || c == 'E';
		// A comma is dropped only after something else and before any point or exponent; elsewhere
		// it stays in the number.
		if (c == ',' && !plain.empty() && !fraction) continue;
		plain += c;
	}
	// Stops a second sign, a leading comma and words such as "nan" or "inf".
	if (plain.empty() || (plain[0] != '.' && !IsDigit(plain[0]))) return {};
	if (size_t e = plain.find_first_of("eE"); e != plain.npos && e + 1 < plain.size() && plain[e + 1] == '+')
		plain.erase(e + 1, 1);
	std::optional<F> value = NumberIn<F>(plain);
	return value && negative ? -*value : value;
}
std::optional<int> TableField::WholeNumberOf(std::string_view field) {
	auto number = NumberOf<double>(field);
	// The half makes the uneven range of int even: 2147483647 and -2147483648 both give
	// 2147483647.5 and pass, while their outer neighbours give 2147483648.5. Beyond that the cast
	// would be undefined.
	if (!number || std::trunc(*number) != *number || std::abs(*number + 0.5) > 2147483648.0) return {};
	return int(*number);
}

namespace {
struct Doubts {
	std::vector<Fault> faults;
};
} // namespace
static void Doubt(const TableField::Place& place, const std::string& text) {
	// Marked as breaking although a column may be named, unlike a fault from Place::Fault.
	World::Current()->Get<Doubts>().faults.push_back(FaultAt(place, text, true));
}
void TableField::NameDoubts() {
	// The list is emptied as it is taken, so a doubt is logged once.
	for (const Fault& fault : std::exchange(World::Current()->Get<Doubts>().faults, {})) LogFault(fault);
}

/// Every record may end with one more field, which holds the line break.
void TableField::CheckCount(const std::vector<std::string_view>& fields, size_t columns, const Place& row) {
	auto isBlank = [](std::string_view field) { return Trim(field).empty(); };
	// With 3 columns, "1%^%200%^%" and a line break also make 3 fields, but the last is merely the
	// line's end, so one value is lacking. A last field that is empty without a line break counts
	// as a value.
	bool endsEarly = fields.size() == columns && isBlank(fields.back()) && fields.back().find('\n') != std::string_view::npos;
	bool goesOn = fields.size() > columns + 1 || (fields.size() > columns && !isBlank(fields.back()));
	if (endsEarly) Doubt(row, "has " + std::to_string(columns - 1) + " of " + std::to_string(columns) + " fields");
	if (goesOn) Doubt(row, "has more than " + std::to_string(columns) + " fields, or no %-% before the next row");
}

/// "5,7,10,14": the game reads one number, but commas that group digits stand before three of them.
static bool IsAList(std::string_view field) {
	// In "5,7,10,14" the 7 is no group of three, so it is a list. "1,000.5" is none, for "000" is
	// followed by a point. The first group may have any length and isn't tested.
	auto groups = Cut(Trim(field), ",");
	auto isGroup = [](std::string_view group) { return group.size() == 3 || (group.size() > 3 && !IsDigit(group[3])); };
	return !std::all_of(groups.begin() + 1, groups.end(), isGroup);
}

template <class N>
static N OrZero(std::optional<N> number, std::string_view field, const TableField::Place& place) {
	// A blank field gives 0 without a doubt.
	if (!number && !Trim(field).empty()) Doubt(place, "'" + std::string(field) + "' is no number, and counts as 0");
	// Such a list still has a value: "5,7,10,14" reads as 571014.
	if (number && IsAList(field)) Doubt(place, "'" + std::string(field) + "' is a list, but this column holds one number");
	return number.value_or(0);
}

// Taken as it stands, blanks included.
void TableField::Read(std::string_view field, std::string& value, const Place&) { value = field; }
void TableField::Read(std::string_view field, float& value, const Place& place) {
	value = OrZero(NumberOf<float>(field), field, place);
}
void TableField::Read(std::string_view field, int& value, const Place& place) {
	// "2.5" is no whole number, so here it counts as 0 and isn't rounded.
	value = OrZero(WholeNumberOf(field), field, place);
}
void TableField::Read(std::string_view field, bool& value, const Place& place) {
	std::string text = LowerCase(Trim(field));
	value = text == "true";
	if (!value && !text.empty() && text != "false") Doubt(place, "'" + std::string(field) + "' is not True, and counts as False");
}
void TableField::Read(std::string_view field, StringTemplate::Row& value, const Place& place) {
	if (field.empty()) return;
	// The lookup parses the texts first if that hasn't happened yet. The key isn't trimmed, so a
	// stray blank makes it unknown.
	value = StringTemplate::Tem(field);
	if (value) return;
	std::string key(field), table = place.table;
	place.Fault("there is no text '" + key + "' (" + table + " 表的 " + place.column + "列找不到对应" + key + "Key)");
}
void TableField::Read(std::string_view field, std::vector<StringTemplate::Row>& value, const Place& place) {
	// The entry is added inside the condition, before it is tested, which is how a missing text
	// keeps its place. Empty pieces add none: "a,,b" gives two entries.
	for (std::string_view piece : Cut(field, ","))
		if (!piece.empty() && !value.emplace_back(StringTemplate::Tem(piece)))
			place.Fault("there is no text '" + std::string(piece) + "'");
}
void TableField::Read(std::string_view field, std::vector<int>& value, const Place& place) {
	// "1|||5" gives 1 and 5. A piece that is no number is left out, so later ones move up. An
	// empty field is one empty piece and is reported too.
	for (std::string_view piece : Cut(field, "|||")) {
		if (auto number = WholeNumberOf(piece))
			value.push_back(*number);
		else
			place.Fault("'" + std::string(piece) + "' is no number (UnlockTime参数类型输入错误)");
	}
}
