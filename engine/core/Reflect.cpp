/*
 * Carries values between JSON text and C++ objects. Parse checks and parses a text and hands the
 * tree to a callback, from which the Read functions take over: ReadFields looks up each key in a
 * class's field list and calls the reader of that field's type, which may lead back to ReadFields
 * for a nested record. Write and WriteFields go the other way. One Loading goes along through a
 * whole read; it holds the path for messages and counts the faults, by which FromJsonText judges
 * success.
 */
#include "engine/core/Reflect.h"

#include <charconv>
#include <nlohmann/json.hpp>

#include "engine/core/Faults.h"
#include "engine/core/Log.h"
#include "engine/core/NumberIn.h"
#include "engine/core/Spelling.h"

const FieldInfo* FindField(const FieldList& fields, std::string_view name) {
	for (auto& f : fields)
		if (f.name == name) return &f;
	return nullptr;
}

// Counts the fault whatever its origin, so FromJsonText returns false for a player's broken data
// too, though that is logged as a mere warning.
void Loading::Report(::Fault fault) {
	faults_++;
	fault.text = place_ + (place_.empty() ? "" : ": ") + fault.text;
	fault.file = file_;
	origin_ == Origin::Player ? LogWarning(file_ + ": " + fault.text) : LogFault(fault);
}
void Loading::Fault(const std::string& text) { Report({.text = text, .breaks = true}); }
void Loading::Misfit(const std::string& text) { Report({.text = text, .breaks = true, .follows = true}); }
void Loading::Missing(const std::string& asset, const std::string& text) { Report({.text = text, .about = asset}); }
void Loading::Find(const std::string& path, std::function<bool(Object*)>) {
	Fault("there are no objects here to which '" + path + "' could refer");
}
// Remembers the length before its own name, so that nested guards build "waves: 0: count" and cut
// it back from the end. They must end in the reverse order of their start, as locals do.
Loading::Place::Place(Loading& in, std::string_view name) : in_(in), length_(in.place_.size()) {
	if (length_) in_.place_ += ": ";
	in_.place_ += name;
}
Loading::Place::~Place() { in_.place_.resize(length_); }

static std::string Choices(const std::string& wrong, const auto& named) {
	std::vector<std::string> names;
	for (auto& choice : named) names.push_back(choice.name);
	return ChoicesFor(wrong, names);
}

// Goes by the keys of the data, not by the fields: a field without a key keeps the value that the
// object came with, which is how defaults work. After an unknown key the others are still read.
void ReadFields(const FieldList& fields, void* object, const Json& from, Loading& in) {
	if (!from.is_object()) return in.Fault("expected an object, found " + from.dump().substr(0, 40));
	for (auto& [key, value] : from.items()) {
		if (key == "//") continue; // a remark
		const FieldInfo* field = FindField(fields, key);
		if (!field) {
			in.Fault("there is no field '" + key + "'" + Choices(key, fields));
			continue;
		}
		Loading::Place place(in, key);
		field->type->read(field->In(object), value, in);
	}
}
// Each member is filled before the next is added, since adding one may move the others in memory.
void WriteFields(const FieldList& fields, const void* object, Json& to) {
	to = Json::object();
	for (auto& f : fields) f.type->write(f.In(object), to[f.name]);
}

namespace JsonOf {
size_t Count(const Json& list) { return list.size(); }
const Json& Item(const Json& list, size_t i) { return list[i]; }
bool IsList(const Json& j) { return j.is_array(); }
bool IsObject(const Json& j) { return j.is_object(); }
bool IsNull(const Json& j) { return j.is_null(); }
// A null value becomes a list with the first push. Fill the result before the next Append to the
// same list, which may move it.
Json& Append(Json& list) {
	list.push_back(nullptr);
	return list.back();
}
Json& Member(Json& object, const std::string& key) { return object[key]; }
void EmptyList(Json& j) { j = Json::array(); }
void EmptyObject(Json& j) { j = Json::object(); }
void Each(const Json& object, const std::function<void(const std::string&, const Json&)>& visit) {
	for (auto& [key, value] : object.items()) visit(key, value);
}
void SetInt(Json& j, long long v) { j = v; }
void SetText(Json& j, const std::string& v) { j = v; }

/// Whoever walks through a value goes as deep as it does, so nobody gets one without an end.
static bool IsTooDeep(std::string_view text) {
	int depth = 0;
	bool quoted = false;
	// Counts the brackets outside of quotes; 199 open ones pass, the 200th ends the loop. A
	// backslash within quotes skips the next character, so an escaped quote doesn't end the text.
	for (size_t i = 0; i < text.size() && depth < 200; i++) {
		char c = text[i];
		if (c == '"')
			quoted = !quoted;
		else if (quoted)
			i += c == '\\';
		else
			depth += (c == '[' || c == '{') - (c == ']' || c == '}');
	}
	return depth >= 200;
}
/// Whatever stands there between blanks, brackets and signs.
static std::string WordAt(std::string_view text, size_t at) {
	constexpr const char* Ends = " \t\r\n,:{}[]\"";
	// The parser may have stopped at the sign after the word, as at the bracket in tru}, so this
	// first steps back onto the word. For {"a": yes} with `at` at the y, `last` and `first` are 6
	// and the end is 9: "yes".
	size_t last = text.find_last_not_of(Ends, at);
	if (last == text.npos) return "";
	size_t first = text.find_last_of(Ends, last) + 1; // none is -1
	return std::string(text.substr(first, std::min(text.find_first_of(Ends, last), text.size()) - first));
}
/// What is wrong with something that isn't in quotes.
static std::string BareWord(const std::string& word) {
	std::string small = LowerCase(word);
	bool isValue = small == "true" || small == "false" || small == "null";
	return "'" + word + (isValue ? "' is written " + small : "' is no number, and a text stands in quotes");
}
/// The library's "[json.exception.parse_error.101] parse error at line 3, column 9: syntax error while parsing object -
/// unexpected string literal; expected '}'" in our words.
static std::string Explained(const std::string& fault, std::string_view text, size_t at) {
	auto has = [&](const char* words) { return fault.find(words) != fault.npos; };
	std::string place = "the text";
	if (size_t line = fault.find("line "); line != fault.npos) place = fault.substr(line, fault.find(':', line) - line);
	place += ": ";
	bool isClosing = has("unexpected '}'") || has("unexpected ']'");
	// With `at` 0 there is nothing before, and at - 1 would wrap round and search from the end of
	// the text.
	size_t before = at ? text.find_last_not_of(" \t\r\n", at - 1) : text.npos;
	// The order of these tests counts: "unexpected end of input" also contains "expected end of
	// input", which is tested further down and means the opposite mistake.
	if (has("unexpected end of input")) return place + "the file ends too early: a quote or a closing bracket is missing";
	if (has("control character")) return place + "a quote is missing before this";
	if (has("expected ':'")) return place + "a colon is missing before this";
	if (has("invalid literal")) return place + BareWord(WordAt(text, at));
	if (has("UTF-8")) return place + "this is not UTF-8: save the file in that encoding";
	if (has("after backslash")) return place + "a backslash has a meaning of its own: paths are written with /";
	if (has("expected end of input")) return place + "the file should end before this: a bracket closes too early";
	// The semicolon keeps "unexpected '}'" from matching. [1} closes the wrong bracket, while [1
	// 2] lacks a comma.
	if (has("; expected '}'") || has("; expected ']'"))
		return place +
		    (isClosing ? "this closes another bracket than the last one that was opened" : "a comma is missing before this");
	// {"a": } lacks a value after its colon; what remains is a surplus comma, as in [1, ].
	if (isClosing && before != text.npos && text[before] == ':') return place + "a value is missing before this";
	if (isClosing) return place + "there is a comma too many before this";
	return place + fault.substr(std::min(fault.find(':', fault.find("line ")) + 2, fault.size()));
}
bool Parse(std::string_view text, const std::string& source, const std::function<void(const Json&)>& use) {
	Loading in(source);
	return Parse(text, in, use);
}
// True means that the text was parsed and handed on, not that its values fit: those faults are
// counted in `in`. On false, `use` was not called.
bool Parse(std::string_view text, Loading& in, const std::function<void(const Json&)>& use) {
	if (IsTooDeep(text)) {
		in.Fault("nested too deeply");
		return false;
	}
	if (IsUtf16(text)) {
		in.Fault("this is not UTF-8: save the file in that encoding");
		return false;
	}
	Json j;
	try {
		j = Json::parse(text, nullptr, true, true);
	} catch (const Json::parse_error& e) {
		in.Fault(Explained(e.what(), text, e.byte ? e.byte - 1 : 0));
		return false;
	} catch (const std::exception& e) {
		in.Fault(e.what());
		return false;
	}
	// Stands outside the try block, so that an exception from `use` isn't reported as broken JSON.
	use(j);
	return true;
}
std::string Write(const std::function<void(Json&)>& fill) {
	Json j;
	fill(j);
	// Bytes that aren't valid UTF-8 are replaced; by default the library throws on them.
	return j.dump(-1, ' ', true, Json::error_handler_t::replace);
}
// Takes numbers as well as names, since enumerations are written as numbers. Comparing with
// get<int>() refuses what doesn't fit: 4294967297 would become 1, which is not equal to it. `out`
// is set only when the result is true.
bool ReadEnum(const EnumInfo& info, const Json& j, Loading& in, int& out) {
	if (j.is_string()) {
		if (auto v = info.ValueOf(j.get_ref<const std::string&>())) {
			out = *v;
			return true;
		}
	} else if (j.is_number_integer() && j == j.get<int>() && info.Has(j.get<int>())) {
		out = j.get<int>();
		return true;
	}
	in.Fault(
	    j.dump().substr(0, 60) + " is no " + info.Name() + Choices(j.is_string() ? j.get<std::string>() : "", info.Members()));
	return false;
}
} // namespace JsonOf

// Escaping to ASCII before the cut keeps it from splitting a character of several bytes.
static void Expected(Loading& in, const char* what, const Json& j) {
	in.Fault(std::string("expected ") + what + ", found " + j.dump(-1, ' ', true, Json::error_handler_t::replace).substr(0, 40));
}

void Value<bool>::Read(bool& v, const Json& j, Loading& in) {
	if (!j.is_boolean()) return Expected(in, "true or false", j);
	v = j.get<bool>();
}
void Value<bool>::Write(const bool& v, Json& j) { j = v; }

// A number without a fraction counts as whole, however it is written: 3.0 reads as 3, 3.5 is
// refused. The range is checked before the conversion, so -1 for an unsigned is reported and `v`
// keeps its value.
template <class T>
static void ReadWhole(T& v, const Json& j, Loading& in) {
	bool whole = j.is_number_integer() || (j.is_number_float() && j.get<double>() == std::floor(j.get<double>()));
	if (!whole) return Expected(in, "a whole number", j);
	double d = j.get<double>();
	if (d < double(std::numeric_limits<T>::min()) || d > double(std::numeric_limits<T>::max()))
		return Expected(in, "a smaller number", j);
	v = j.is_number_integer() ? j.get<T>() : T(d);
}
#define WHOLE(T) \
	void Value<T>::Read(T& v, const Json& j, Loading& in) { ReadWhole(v, j, in); } \
	void Value<T>::Write(const T& v, Json& j) { j = v; }
WHOLE(int)
WHOLE(unsigned)
WHOLE(long)
WHOLE(long long)
WHOLE(unsigned long)
#undef WHOLE

void Value<double>::Read(double& v, const Json& j, Loading& in) {
	if (!j.is_number()) return Expected(in, "a number", j);
	v = j.get<double>();
}
void Value<double>::Write(const double& v, Json& j) { j = v; }
void Value<float>::Read(float& v, const Json& j, Loading& in) {
	if (!j.is_number()) return Expected(in, "a number", j);
	v = float(j.get<double>());
}
/// The shortest number that reads back as the same float: 0.1 instead of 0.10000000149.
void Value<float>::Write(const float& v, Json& j) {
	char text[32];
	// Goes by way of text, because widening the float directly would keep its rounding error as
	// digits of the double.
	auto end = std::to_chars(text, text + sizeof text, v).ptr;
	j = NumberIn<double>({text, end}).value_or(double(v));
}
void Value<std::string>::Read(std::string& v, const Json& j, Loading& in) {
	if (!j.is_string()) return Expected(in, "a text", j);
	v = j.get<std::string>();
}
void Value<std::string>::Write(const std::string& v, Json& j) { j = v; }

template <class V, int N>
static void ReadVector(V& v, const Json& j, Loading& in) {
	if (j.is_number() && N == 3) { // one number stands for all three
		v = V(j.get<float>());
		return;
	}
	if (!j.is_array() || j.size() != N) return Expected(in, ("a list of " + std::to_string(N) + " numbers").c_str(), j);
	for (int i = 0; i < N; i++) {
		if (!j[size_t(i)].is_number()) return Expected(in, "a number", j[size_t(i)]);
		v[i] = j[size_t(i)].get<typename V::value_type>();
	}
}
template <class V, int N>
static void WriteVector(const V& v, Json& j) {
	j = Json::array();
	for (int i = 0; i < N; i++) Value<typename V::value_type>::Write(v[i], JsonOf::Append(j));
}
#define VECTOR(T, N) \
	void Value<T>::Read(T& v, const Json& j, Loading& in) { ReadVector<T, N>(v, j, in); } \
	void Value<T>::Write(const T& v, Json& j) { WriteVector<T, N>(v, j); }
VECTOR(Vec2, 2)
VECTOR(Vec3, 3)
VECTOR(Vec4, 4)
VECTOR(Int2, 2)
#undef VECTOR

void Value<Quat>::Read(Quat& v, const Json& j, Loading& in) {
	// Starts from the present rotation, so that a failed read, which leaves `degrees` alone or in
	// part, still has angles to convert back.
	Vec3 degrees = EulerOf(v);
	Value<Vec3>::Read(degrees, j, in);
	v = Euler(degrees);
}
void Value<Quat>::Write(const Quat& v, Json& j) { Value<Vec3>::Write(EulerOf(v), j); }

void Value<Color>::Read(Color& v, const Json& j, Loading& in) {
	// A text that Color::Parse refuses is no list either, so the next line reports it.
	if (j.is_string() && Color::Parse(j.get_ref<const std::string&>(), v)) return;
	if (!j.is_array() || (j.size() != 3 && j.size() != 4)) return Expected(in, "a colour like \"#ffcc00\"", j);
	Vec4 c(0, 0, 0, 1);
	for (size_t i = 0; i < j.size(); i++) {
		if (!j[i].is_number()) return Expected(in, "a number", j[i]);
		c[int(i)] = j[i].get<float>();
	}
	v = {c.r, c.g, c.b, c.a};
}
void Value<Color>::Write(const Color& v, Json& j) { Value<Vec4>::Write(Vec4(v.r, v.g, v.b, v.a), j); }

// A key is [time, value], with slopes worked out below, or [time, value, slopeIn, slopeOut], the
// form that Write produces. `points` gets every key and `keys` just those with slopes, so
// different sizes reveal a mixture. A fault leaves `v` as it was; an empty list gives a curve
// without keys.
void Value<Curve>::Read(Curve& v, const Json& j, Loading& in) {
	if (!j.is_array()) return Expected(in, "a list of [time, value]", j);
	std::vector<Vec2> points;
	std::vector<Curve::Key> keys;
	for (auto& k : j) {
		if (!k.is_array() || (k.size() != 2 && k.size() != 4) ||
		    !std::all_of(k.begin(), k.end(), [](auto& n) { return n.is_number(); }))
			return Expected(in, "[time, value]", k);
		points.emplace_back(k[0].get<float>(), k[1].get<float>());
		if (k.size() == 4) keys.push_back({points.back().x, points.back().y, k[2].get<float>(), k[3].get<float>()});
		// Equal times are refused too, as the slopes below divide by their difference.
		if (points.size() > 1 && points.back().x <= points[points.size() - 2].x) return in.Fault("times must rise");
	}
	if (!keys.empty() && keys.size() != points.size()) return in.Fault("either all keys have slopes or none");
	if (!keys.empty()) {
		v = Curve(std::move(keys));
		return;
	}
	for (size_t i = 0; i < points.size(); i++) { // smooth through the points, flat at both ends' outside
		// The slope is that of the line between both neighbours: for (0, 0), (1, 2), (2, 6) the
		// middle point gets 6 / 2 = 3. An end stands in for its missing neighbour, so the first
		// gets 2 and the last 4. A lone point has a == b and slope 0.
		size_t a = i ? i - 1 : i, b = std::min(i + 1, points.size() - 1);
		float slope = a == b ? 0 : (points[b].y - points[a].y) / (points[b].x - points[a].x);
		// A peak, a dip or the edge of a level stretch gets slope 0, so that the curve doesn't
		// swing past the point: for (0, 0), (1, 2), (2, 0) the product is 2 * -2.
		if (i && i + 1 < points.size() && (points[i].y - points[a].y) * (points[b].y - points[i].y) <= 0) slope = 0;
		keys.push_back({points[i].x, points[i].y, slope, slope});
	}
	v = Curve(std::move(keys));
}
void Value<Curve>::Write(const Curve& v, Json& j) {
	j = Json::array();
	for (auto& k : v.Keys()) WriteVector<Vec4, 4>(Vec4(k.time, k.value, k.slopeIn, k.slopeOut), JsonOf::Append(j));
}
// A bad colour is reported by its own reader and the loop goes on; a key of the wrong shape ends
// the read and leaves `v` as it was.
void Value<Gradient>::Read(Gradient& v, const Json& j, Loading& in) {
	if (!j.is_array()) return Expected(in, "a list of [time, colour]", j);
	std::vector<Gradient::Key> keys;
	for (auto& k : j) {
		if (!k.is_array() || k.size() != 2 || !k[0].is_number()) return Expected(in, "[time, colour]", k);
		keys.push_back({k[0].get<float>(), {}});
		Value<Color>::Read(keys.back().color, k[1], in);
	}
	v = Gradient(std::move(keys));
}
void Value<Gradient>::Write(const Gradient& v, Json& j) {
	j = Json::array();
	for (auto& k : v.Keys()) {
		// Points into the storage of `j`, so both parts are added before the next turn appends to
		// `j` again.
		Json& key = JsonOf::Append(j);
		Value<float>::Write(k.time, JsonOf::Append(key));
		Value<Color>::Write(k.color, JsonOf::Append(key));
	}
}
