// What --check asks of the visible texts: some place shows each, one thing has one name, and numbers are written alike.
#include <algorithm>
#include <cctype>
#include <filesystem>
#include <regex>
#include <string>
#include <string_view>
#include <unordered_set>
#include <utility>
#include <vector>

#include "engine/app/Check.h"
#include "game/core/app/Findings.h"

namespace fs = std::filesystem;

namespace {
/// Agreed with the services behind them, or for developers.
bool IsSettled(std::string_view key) {
	return key.starts_with("Cloud:") || key.starts_with("Gift:") || key.starts_with("Developer:");
}

/// A Chinese character beside a number, its sign or its place.
bool IsCrowded(std::string_view text) {
	auto isNumber = [](char c) { return (c >= '0' && c <= '9') || c == '+' || c == '%' || c == '{' || c == '}'; };
	bool wasNumber = false, wasCharacter = false;
	for (size_t at = 0; at < text.size(); at++) {
		auto lead = static_cast<unsigned char>(text[at]);
		bool isCharacter = lead >= 0xE4 && lead <= 0xE9; // of three bytes; signs begin otherwise
		if ((isCharacter && wasNumber) || (isNumber(text[at]) && wasCharacter)) return true;
		wasNumber = isNumber(text[at]), wasCharacter = isCharacter;
		if (isCharacter) at += 2;
	}
	return false;
}

/// A pronoun at the start, where nothing before it says what it stands for.
bool BeginsLoosely(const std::string& text) {
	static const std::regex pronoun("^((It|Its|They|Their) [a-z]|它|他们|其(?!他|中|余))", std::regex::optimize);
	return std::regex_search(text, pronoun);
}

/// Whether a place shows a text: a catalogue asks for it, or a file names it, be it only as "Stages:" + name.
class Places {
public:
	bool Show(const std::string& key) {
		if (!std::exchange(isRead_, true)) Read();
		const ShownTexts& shown = World::Current()->Get<ShownTexts>();
		auto isNamed = [&](const std::string& kind) { return words_.contains(kind) && !shown.kinds.contains(kind); };
		return !knowsAll_ || words_.contains(key) || shown.keys.contains(key) || std::ranges::any_of(KindsOf(key), isNamed);
	}

private:
	/// The beginnings by which code may name it: "slimeName" of "slimeName7", "Race:" and "Race:Swallow:" of "Race:Swallow:Pad".
	static std::vector<std::string> KindsOf(const std::string& key) {
		std::vector<std::string> kinds;
		for (size_t colon = 0; (colon = key.find(':', colon)) != key.npos;) kinds.push_back(key.substr(0, ++colon));
		if (key.ends_with("Desc")) kinds.push_back(key.substr(0, key.size() - 4)); // beside its name
		if (size_t number = key.find_last_not_of("0123456789") + 1; number < key.size()) kinds.push_back(key.substr(0, number));
		return kinds;
	}

	void Read() {
		World& world = *World::Current();
		fs::path content = world.options.assets.empty() ? "" : world.options.assets[0];
		knowsAll_ = content.filename() == "assets" && fs::exists(content.parent_path() / "game");
		if (!knowsAll_) return; // without the code nobody can tell
		for (auto& row : StringTemplate::Dic()) {
			asked_.insert(row->key);
			for (const std::string& kind : KindsOf(row->key)) asked_.insert(kind);
		}
		for (const std::string& path : world.assets.List(""))
			if (!path.starts_with("texts/"))
				for (const std::string& file : world.assets.FilesOf(path)) ReadFile(file);
		for (const char* top : {"game", "samples"})
			for (auto& entry : fs::recursive_directory_iterator(content.parent_path() / top)) ReadFile(entry.path());
	}
	void ReadFile(const fs::path& file) {
		constexpr std::string_view Kinds[] = {".json", ".txt", ".cpp", ".h"};
		if (!std::ranges::count(Kinds, file.extension().string())) return;
		std::string text = AssetFile{*World::Current(), "", file.string()}.Text();
		auto isOfAWord = [](unsigned char c) { return std::isalnum(c) || c == ':' || c == '@' || c == '_' || c == '-'; };
		for (auto begin = text.begin(); (begin = std::find_if(begin, text.end(), isOfAWord)) != text.end();) {
			auto end = std::find_if_not(begin, text.end(), isOfAWord);
			if (std::string word(begin, end); asked_.contains(word)) words_.insert(std::move(word));
			begin = end;
		}
	}

	std::unordered_set<std::string> asked_, words_; // of the latter only those that are asked for
	bool isRead_ = false, knowsAll_ = false;
};

/// What is called otherwise everywhere else.
struct Synonym {
	std::regex banned;
	const char* instead;
	Synonym(const char* pattern, const char* name) : banned(pattern, std::regex::icase | std::regex::optimize), instead(name) {}
};

void CheckNames(const auto& expect, const std::vector<Synonym>& synonyms, std::string_view said) {
	std::cmatch found;
	for (const Synonym& s : synonyms)
		if (std::regex_search(said.data(), said.data() + said.size(), found, s.banned))
			expect(false, "'" + found.str() + "' is written '" + s.instead + "' everywhere else");
}

void CheckTexts(World& world, const std::string& path) {
	static const std::vector<Synonym> English = {{R"(\bendless(ly)?\b)", "run"}, {R"(\bcompanions?\b)", "partner"},
	    {R"(\bhypnoti\w*|\bunder your spell\b)", "charmed"}, {R"(\bbase\b)", "home"}, {R"(\bfortune\b)", "flip shop"},
	    {R"(\b(gatling|cannon|flame|missile|second|third|fourth) towers?\b)", "turret"},
	    {R"(\bshrugs? off\b|\btakes? \{\d\} less\b)", "defence +{0}"},
	    {R"((%|\{\d\}) (faster|quicker|harder|stronger|weaker)\b)", "attack speed +{0}, move speed +{0} or damage +{0}"},
	    {R"(\d( %|s\b))", "10% and 5 s"}};
	static const std::vector<Synonym> Chinese = {{"无尽|闯关", "冒险"}, {"催眠", "魅惑"}, {"基地", "家园"}, {"占卜", "翻牌商店"},
	    {"减伤", "防御"}, {"攻速|射速", "攻击速度"}, {"移速", "移动速度"}};
	ConfigManager::Initialize(); // it names the lines that can't be read
	TableField::NameDoubts();
	std::string text = AssetFile{world, path, world.assets.FileOf(path)}.Text();
	int number = 0;
	for (std::string_view line : TableField::Cut(text, "\n")) {
		number++;
		auto pieces = TableField::Cut(line, " | ");
		if (line.starts_with('#') || pieces.size() != 3) continue;
		std::string key(TableField::Trim(pieces[0]));
		std::string place = "line " + std::to_string(number) + ": ";
		if (!world.Get<Places>().Show(key))
			LogFault({.file = path, .text = place + "no place shows '" + key + "'", .isIdle = true});
		auto expect = [&](bool right, const std::string& otherwise) {
			if (!right) LogFault({.file = path, .text = place + otherwise});
		};
		if (IsSettled(key)) continue;
		CheckNames(expect, English, pieces[1]);
		CheckNames(expect, Chinese, pieces[2]);
		for (std::string_view said : {pieces[1], pieces[2]})
			expect(!BeginsLoosely(std::string(said)), "'" + std::string(said) + "' begins with a word for something unnamed");
		expect(!IsCrowded(pieces[2]), "a number stands clear of Chinese characters, as in '伤害 +10%'");
	}
}
const bool checksTexts = AddContentCheck("texts/", CheckTexts);
} // namespace
