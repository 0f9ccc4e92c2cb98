/*
 * Damages saved data at random, yet keeps it readable as JSON. SpoilSave reads each file, lets one
 * Spoiler change the parsed text and writes it back; files that can't be read are skipped. The
 * Spoiler goes through the store's entries and the records kept as text inside them, replaces
 * values or removes members by chance, and collects a line for each change over all the files.
 */
#include "tests/play/SpoiledSave.h"

#include <climits>
#include <nlohmann/json.hpp>

#include "engine/core/File.h"
#include "engine/core/Random.h"
#include "engine/core/Reflect.h"
#include "game/core/save/SaveFile.h"

namespace {
class Spoiler {
public:
	// Keeps a reference to the generator, which must outlive the Spoiler, and draws every choice
	// from it.
	Spoiler(Random& random, float share) : random_(random), share_(share) {}

	std::string SpoilStore(const std::string& text) {
		Json store = Json::parse(text);
		for (auto& [key, value] : store.items())
			if (key.find(".unread") == key.npos) SpoilEntry(value, key);
		// After the loop, because erasing a member would disturb the iteration. An ".unread" entry
		// isn't altered, but it can still be the one that is lost.
		LoseOne(store, "");
		return store.dump();
	}

	std::vector<std::string> changes;

private:
	static constexpr float OtherTypeChance = 0.25f;
	static constexpr size_t LongList = 40;

	/// A record is a text of JSON inside the store.
	void SpoilEntry(Json& value, const std::string& key) {
		// Parsing without exceptions gives a discarded value for ordinary text. That isn't
		// structured, so it is spoiled as a plain string, and so is text such as "7".
		Json record = value.is_string() ? Json::parse(value.get<std::string>(), nullptr, false) : Json();
		if (!record.is_structured()) return Spoil(value, key);
		SpoilMembers(record, key);
		value = record.dump();
		// With a share of 0.2 this is a chance of 0.05 that the whole record gives way to a value
		// that isn't a string.
		if (random_.Chance(share_ * OtherTypeChance)) Change(value, OfOtherType(value), key);
	}
	void SpoilMembers(Json& value, const std::string& path) {
		for (auto& [key, member] : value.items()) Spoil(member, path + "." + key);
		LoseOne(value, path + ".");
	}
	/// As an older version may have written it.
	void LoseOne(Json& object, const std::string& path) {
		if (!object.is_object() || object.empty() || !random_.Chance(share_)) return;
		// Both ends count, so the last offset is size - 1 and never reaches end().
		auto lost = std::next(object.begin(), random_.Inclusive(0, int(object.size()) - 1));
		// Noted before the erase, which makes the iterator invalid.
		changes.push_back(path + lost.key() + " is gone");
		object.erase(lost);
	}
	void Spoil(Json& value, const std::string& path) {
		// Members come first, so the list of changes can name some that vanish when their parent
		// is replaced next.
		if (value.is_structured()) SpoilMembers(value, path);
		if (random_.Chance(share_)) Change(value, random_.Chance(OtherTypeChance) ? OfOtherType(value) : Extreme(value), path);
	}
	void Change(Json& value, Json to, const std::string& path) {
		value = std::move(to);
		// Non-ASCII characters are written as escapes, so cutting at 40 can't split one in the
		// middle of its bytes.
		changes.push_back(path + " = " + value.dump(-1, ' ', true).substr(0, 40));
	}

	Json OneOf(std::vector<Json> values) { return random_.Pick(values); }
	Json OfOtherType(const Json& value) {
		// At most one of the seven candidates shares the value's type, so another draw soon
		// succeeds.
		for (;;)
			if (Json other = OneOf({nullptr, true, 7, 0.5, "seven", Json::array({1, "x"}), Json::object({{"x", 1}})});
			    other.type() != value.type())
				return other;
	}
	Json Extreme(const Json& value) {
		if (value.is_boolean()) return !value.get<bool>();
		// Must come before is_number, which is true for integers too. INT_MAX is listed twice and
		// so comes up twice as often.
		if (value.is_number_integer())
			return OneOf({0, -1, 99, 1000, 1'000'000, INT_MAX, INT_MAX, INT_MIN, LLONG_MAX, LLONG_MIN});
		// 3e38 still fits into a float, 1e300 only into a double.
		if (value.is_number()) return OneOf({0.0, -1.0, 1e-30, 3e38, -3e38, 1e300});
		if (value.is_string()) return OneOf({"", "-1", "99999999999999999999", "../{0}<b>%s", std::string(2000, 'W')});
		// Null and objects become an empty object; an array that is empty or has 40 elements or
		// more becomes an empty one.
		if (!value.is_array() || value.empty() || value.size() >= LongList)
			return value.is_array() ? Json::array() : Json::object();
		// The list is emptied, cut to its last element, or filled with 40 copies of it.
		return OneOf({Json::array(), Json::array({value.back()}), std::vector<Json>(LongList, value.back())});
	}

	Random& random_;
	float share_;
};
} // namespace

std::vector<std::string> SpoilSave(const std::string& folder, Random& random, float share) {
	Spoiler spoiler(random, share);
	SaveFile save(folder, "PlayerData.dat");
	if (auto text = save.Read()) save.Write(spoiler.SpoilStore(*text));
	for (const char* name : {"/preferences.json", "/Device/state.json", "/ChannelProfile/productInfo.json"})
		if (auto text = TryReadFile(folder + name)) ReplaceFile(folder + name, spoiler.SpoilStore(*text));
	return spoiler.changes;
}
