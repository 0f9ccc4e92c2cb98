/*
 * Gives every table class its text and has all of them parsed, once per world and again after a
 * reset. A lookup in a table comes through Initialize, and the first one makes LoadTables hand out
 * all texts before it parses any. Visible texts are joined from the files under texts/ into the
 * same record format, unless a table file takes their place. During a check the assets also keep a
 * current reader, which is swapped around each load and then put back.
 */
#include <algorithm>
#include <map>
#include <optional>

#include "engine/app/Check.h"
#include "engine/core/Faults.h"
#include "engine/core/Spelling.h"
#include "game/core/util/VTUtils.h"
#include "game/data/tables/EconomyTables.h"
#include "game/data/tables/StageTables.h"

using TableField::Cut;
using TableField::Trim;

namespace {
// Kept in the World, so a second world loads its own tables.
struct Loader {
	bool initialized = false;
};
// The order follows the columns of a text line: JoinTexts takes piece language + 1, so English is
// piece 1 and Chinese piece 2.
enum Language { English, Chinese };
} // namespace

/// Which of "{0}" to "{9}" a text holds, a bit each; nothing when a bracket holds anything else.
static std::optional<unsigned> PlacesIn(std::string_view text) {
	// "{1} of {0}" and "{0}/{1}" both give 3, so a translation may change the order of its values
	// or repeat one.
	unsigned places = 0;
	for (size_t at = 0; (at = text.find('{', at)) != text.npos; at++) {
		// The length takes in the closing bracket: "{0}" gives "0}". Without a closing bracket the
		// rest of the text is taken, and the ends_with test refuses it.
		std::string_view place = text.substr(at + 1, text.find('}', at) - at);
		bool isPlace = place.size() > 1 && place[0] >= '0' && place[0] <= '9' && (place[1] == '}' || place[1] == ':');
		if (!isPlace || !place.ends_with('}')) return {};
		places |= 1u << (place[0] - '0');
	}
	return places;
}

/// All files of visible texts, joined to one table in the given language.
static std::string JoinTexts(Language language) {
	World& world = *World::Current();
	// Lives across all files, so a key that repeats in another file is found too.
	std::map<std::string, std::string, std::less<>> places;
	std::string table;
	for (const std::string& path : world.assets.List("texts/")) {
		std::string text = AssetFile{world, path, world.assets.FileOf(path)}.Text();
		if (IsUtf16(text)) continue; // --check says so
		int number = 0;
		for (std::string_view line : Cut(text, "\n")) {
			std::string place = "line " + std::to_string(++number);
			auto fault = [&](const std::string& what, std::string_view about = "") {
				LogFault({.file = path, .text = place + ": " + what, .about = std::string(about)});
			};
			if (Trim(line).empty() || line.starts_with('#')) continue;
			auto pieces = Cut(line, " | ");
			// The bar count catches what the cut misses: "a | b | c|d" also gives three pieces.
			bool isWhole = pieces.size() == 3 && std::ranges::count(line, '|') == 2 && line.find("%-%") == line.npos &&
			    line.find("%^%") == line.npos;
			if (!isWhole) {
				// The second try accepts bars without blanks. "a|b" becomes a, b, b, so both
				// languages show b; "a|b|c" becomes a, b, c, b, and Chinese still gets c.
				pieces = Cut(line, "|");
				bool isLost = pieces.size() < 2, hasKey = !isLost && Trim(pieces[0]).find(' ') == pieces[0].npos;
				std::string word(line.substr(0, line.find_first_of(" \t|")));
				fault("expected 'key | English | Chinese'", hasKey ? "" : StringTemplate::Subject(word));
				if (isLost) continue;
				pieces.push_back(pieces[1]); // better than no text at all
			}
			std::string key(Trim(pieces[0]));
			// The first one wins. A repeated key must not reach the table, because TableRows stops
			// at it and would lose all texts after it.
			if (auto [first, isNew] = places.emplace(key, path + ", " + place); !isNew) {
				fault("'" + key + "' stands in " + first->second + " already", StringTemplate::Subject(key));
				continue;
			}
			auto english = PlacesIn(pieces[1]), chinese = PlacesIn(pieces[2]);
			if (isWhole && Trim(pieces[2]).empty())
				fault("'" + key + "' has no Chinese text");
			else if (isWhole && (!english || !chinese))
				fault("'" + key + "' has brackets that hold no number: a value's place is {0}", Trim(pieces[1]));
			else if (isWhole && english != chinese)
				fault("the two languages ask for different values", Trim(pieces[1]));
			// The separator goes between records only; a leading one would make an empty first
			// record, which ends the table at once.
			table.append(table.empty() ? "" : "%-%").append(key).append("%^%").append(Trim(pieces[size_t(language) + 1]));
		}
	}
	return table;
}

std::string ConfigManager::GetConfigText(std::string_view name) {
	World& world = *World::Current();
	std::string path = "tables/" + std::string(name);
	if (std::string file = world.assets.FileOf(path); !file.empty()) return AssetFile{world, path, file}.Text();
	if (name == "StringTemplate") return JoinTexts(English);
	if (name == "StringTemplate_Chinese") return JoinTexts(Chinese);
	return {};
}

/// What a table reads during a check is read for all that look something up in it.
template <class T>
static void ForTable(const auto& read) {
	// The reader is empty outside a check, and then nothing is switched.
	std::string reader = CurrentAssets().Reader();
	if (!reader.empty()) CurrentAssets().ReadFor(CurrentAssets().PathOf(std::string("tables/") + T::TableName));
	read();
	CurrentAssets().ReadFor(std::move(reader));
}

/// Hands all tables their texts, then reads them, so that every fault shows at the start.
template <class... Tables>
static void LoadTables(const std::string& stringTable) {
	std::string missing;
	// The null pointer carries nothing but the table's type. All texts are handed over before the
	// first Serialize below, since StageTemplate is parsed before StringTemplate and already looks
	// up its chapter names there.
	auto load = [&]<class T>(T*) {
		std::string name = std::is_same_v<T, StringTemplate> ? stringTable : T::TableName;
		std::string text;
		ForTable<T>([&] { text = ConfigManager::GetConfigText(name); });
		if (text.empty()) missing += " " + name;
		// A cleared text leaves the table without rows. It was tested for being missing before, so
		// it isn't named as that too.
		if (IsUtf16(text)) text.clear(); // --check says so
		T::SetSerializeCsv(std::move(text));
	};
	(load(static_cast<Tables*>(nullptr)), ...);
	for (const std::string& path : CurrentAssets().List("tables/")) {
		std::string name = path.substr(path.rfind('/') + 1);
		if (!name.starts_with("StringTemplate") && ((name != Tables::TableName) && ...))
			LogFault({.file = path, .text = "there is no such table; texts lie in texts/", .breaks = true});
	}
	bool anyContent = !World::Current()->options.assets.empty(); // a bare world of a test has none
	if (!missing.empty() && anyContent)
		LogFault({.file = "tables", .text = "there is no" + missing, .about = "tables/" + missing.substr(1)});
	(ForTable<Tables>([] { Tables::Serialize(); }), ...);
}

void ConfigManager::Initialize(std::string_view table) {
	// Stands before the early return, so that later lookups are noted as well.
	if (!table.empty() && !CurrentAssets().Reader().empty()) CurrentAssets().NoteUse("tables/" + std::string(table));
	// The flag is set before loading, because Serialize calls Initialize again for each table;
	// without it the loading would never end.
	if (std::exchange(World::Current()->Get<Loader>().initialized, true)) return;
	bool isCheck = !CurrentAssets().Reader().empty(); // then it isn't the one who asked first that needs them all
	std::string reader = CurrentAssets().ReadFor(isCheck ? "tables" : "");
	LoadTables<CleanStageTemplate, CrazyStageOutTemplate, CrazyStageSimulateTemplate, CrazyStageTemplate, DailyTaskTemplate,
	    EnemyExpTemplate, GameUnlockTemplate, IapResTemplate, IapTemplate, MainEnemyUpgradeTemplate, PlayerLevelUpTemplate,
	    PlayerPropTemplate, PressureRewardsTemplate, RaceStageTemplate, ShopTemplate, SlimeLevelTemplate, SoundTemplate,
	    StageTemplate, StringTemplate, SurviveTemplate, TalentTemplate, TalentUnlockTemplate, TaskTemplate>(
	    VTUtils::GetLanguage() == "chinese" ? "StringTemplate_Chinese" : "StringTemplate");
	CurrentAssets().ReadFor(std::move(reader));
}

void ConfigManager::Reset() {
	// Clearing the flag is enough: each table gets a new text, which marks it as unparsed, and the
	// language is asked for again.
	World::Current()->Get<Loader>().initialized = false;
	Initialize();
}

static void CheckTables(World& world, const std::string& path) {
	// Loads on the first call for a world. NameDoubts empties its list, so calls for further paths
	// don't repeat those messages.
	ConfigManager::Initialize(); // it names all faults of the tables themselves
	TableField::NameDoubts();
	// Clips are compared on one path only, or each missing clip would be named again for every
	// table file.
	if (path != "tables/SoundTemplate") return;
	for (auto& sound : SoundTemplate::Dic())
		if (!world.assets.Exists(sound->ClipPath))
			TableField::Place{SoundTemplate::TableName, sound->key, "ClipPath"}.Fault("there is no '" + sound->ClipPath + "'");
}
// The variable exists so that the check is registered during static initialization.
static const bool checksTables = AddContentCheck("tables/", CheckTables);
