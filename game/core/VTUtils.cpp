/*
 * Finds the language in which the game speaks, and wraps click limits and the reading of asset
 * text. A language stored by SetLanguage comes first; without one, GetLanguage derives a code from
 * the device's language. The choice is kept in the World, so these functions need a current World.
 */
#include "game/core/VTUtils.h"

#include "engine/core/World.h"
#include "game/core/TavroUtils.h"

SystemLanguage VTUtils::DeviceLanguage() {
	// The first prefix that fits wins, so the three longer Chinese codes must stand before "zh":
	// "zh_TW" gives ChineseTraditional, while "zh_CN" passes them and gives ChineseSimplified.
	static constexpr std::pair<std::string_view, SystemLanguage> languages[] = {
	    {"zh_TW", SystemLanguage::ChineseTraditional},
	    {"zh_HK", SystemLanguage::ChineseTraditional},
	    {"zh_MO", SystemLanguage::ChineseTraditional},
	    {"zh", SystemLanguage::ChineseSimplified},
	    {"en", SystemLanguage::English},
	    {"ja", SystemLanguage::Japanese},
	    {"ko", SystemLanguage::Korean},
	    {"fr", SystemLanguage::French},
	    {"de", SystemLanguage::German},
	    {"es", SystemLanguage::Spanish},
	    {"pt", SystemLanguage::Portuguese},
	    {"ru", SystemLanguage::Russian},
	};
	for (auto& [code, language] : languages)
		if (World::Current()->options.language.starts_with(code)) return language;
	return SystemLanguage::Unknown;
}

namespace {
struct ChosenLanguage {
	std::string code;
};
} // namespace

static std::string LowerCase(std::string_view text) {
	std::string lower(text);
	// tolower is undefined for negative values other than EOF, and char may be signed, hence the
	// cast.
	for (char& c : lower) c = char(std::tolower(static_cast<unsigned char>(c)));
	return lower;
}

std::string VTUtils::GetLanguage() {
	const std::string& chosen = World::Current()->Get<ChosenLanguage>().code;
	if (!chosen.empty()) return chosen;
	SystemLanguage device = DeviceLanguage();
	// Simplified Chinese is called "chinese" and not "chinesesimplified". The others are their
	// enum names in lower case: Japanese gives "japanese", and a device language outside the table
	// gives "unknown".
	return device == SystemLanguage::ChineseSimplified ? "chinese" : LowerCase(ToText(device));
}
// Stored in lower case, to match what GetLanguage derives from the device.
void VTUtils::SetLanguage(std::string_view language) { World::Current()->Get<ChosenLanguage>().code = LowerCase(language); }

bool VTUtils::CanClick(std::string_view key, float t) { return TavroUtils::CanClick("online " + std::string(key), t); }

std::optional<std::string> VTUtils::ReadStreamingAssets(std::string_view path) {
	World& world = *World::Current();
	std::string file = world.assets.FileOf(path);
	std::string text = file.empty() ? "" : AssetFile{world, std::string(path), file}.Text();
	return text.empty() ? std::nullopt : std::optional(text);
}
