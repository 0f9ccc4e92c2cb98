/*
 * Works out which language the game speaks, passes the sound and vibration switches on to their
 * owners, and makes scene objects and reads text assets. The player's choice of language lies in
 * the current world and goes before the device's setting, which is looked up afresh on each
 * question. New objects get their parent and local place in AddChild, and a template whose labels
 * need texts is first made by Instantiate and then filled in by name.
 */
#include "game/core/util/VTUtils.h"

#include "engine/core/Spelling.h"
#include "engine/ui/Graphic.h"
#include "game/core/GameApplication.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/tables/StringTemplate.h"

// ---- Language

SystemLanguage VTUtils::DeviceLanguage() {
	// The position of a code is the number of its language, so both lists must change together.
	// "-" holds the place of plain Chinese, since "zh" at the end stands for the simplified kind.
	static constexpr std::string_view codes[] = {"af", "ar", "eu", "be", "bg", "ca", "-", "cs", "da", "nl", "en", "et", "fo",
	    "fi", "fr", "de", "el", "he", "hu", "is", "id", "it", "ja", "ko", "lv", "lt", "nb", "pl", "pt", "ro", "ru", "sr", "sk",
	    "sl", "es", "sv", "th", "tr", "uk", "vi", "zh"}; // in the order of the languages
	std::string_view device = World::Current()->options.language;
	// Has to come before the cut at "_", which would leave "zh" and so give simplified Chinese.
	if (device == "zh_TW" || device == "zh_HK" || device == "zh_MO") return SystemLanguage::ChineseTraditional;
	// "pt_BR" is cut to "pt", found at 28, which is Portuguese. A text without "_" is compared
	// whole.
	auto code = std::find(std::begin(codes), std::end(codes), device.substr(0, device.find('_')));
	return code == std::end(codes) ? SystemLanguage::Unknown : SystemLanguage(code - codes);
}

namespace {
// Empty as long as nothing has been chosen; GetLanguage then falls back on the device.
struct ChosenLanguage {
	std::string code;
};
} // namespace

std::string VTUtils::CodeOf(SystemLanguage language) {
	return LowerCase(ToText(language == SystemLanguage::ChineseSimplified ? SystemLanguage::Chinese : language));
}
std::string VTUtils::GetLanguage() {
	const std::string& chosen = World::Current()->Get<ChosenLanguage>().code;
	return chosen.empty() ? CodeOf(DeviceLanguage()) : chosen;
}
// Lower case, so that a choice compares equal to what CodeOf gives. An empty text brings back the
// device's language.
void VTUtils::SetLanguage(std::string_view language) { World::Current()->Get<ChosenLanguage>().code = LowerCase(language); }

// ---- Switches

bool VTUtils::CanClick(std::string_view key, float t) { return TavroUtils::CanClick("online " + std::string(key), t); }

bool VTUtils::IsOpenMusicEffect() { return Sound2D::IsBackgroundMute(); }
bool VTUtils::IsOpenSoundEffect() { return Sound2D::IsSoundEffectMute(); }
bool VTUtils::IsOpenVibrateEffect() { return GameApplication::Instance()->CanTapticImpact(); }
// IsOpenMusicEffect reports the mute itself, so its opposite is the new mute. Were that answer
// turned round alone, this would set the old state again; the same holds for the sound effects.
void VTUtils::FlipMusicEffect() { Sound2D::SetBackgroundMute(!IsOpenMusicEffect()); }
void VTUtils::FlipSoundEffect() { Sound2D::SetSoundEffectMute(!IsOpenSoundEffect()); }
void VTUtils::FlipVibrateEffect() { GameApplication::Instance()->ChangeTapticImpact(!IsOpenVibrateEffect()); }

// ---- Objects and files

SceneObject* VTUtils::AddChild(SceneObject& child, SceneObject* parent, const LocalPlace& place) {
	child.SetParent(parent);
	child.SetLocalPlace(place.position, place.rotation, place.scale);
	return &child;
}
SceneObject* VTUtils::CreateGameObject(std::string name, SceneObject* parent, const LocalPlace& place) {
	return AddChild(*World::Current()->Create(std::move(name)), parent, place);
}
SceneObject* VTUtils::Instantiate(std::string_view path, SceneObject* parent, std::optional<LocalPlace> place) {
	SceneObject* made = TavroUtils::InstantiatePrefab(path, parent);
	// Without a place the template keeps its own. A given one replaces all three parts: with only
	// a position set, rotation and scale go back to their defaults.
	return made && place ? AddChild(*made, parent, *place) : made;
}
SceneObject* VTUtils::InstantiateDump(std::string_view path, SceneObject* parent) {
	SceneObject* made = Instantiate(path, parent);
	if (!made) return nullptr;
	for (Text* label : made->GetAllInChildren<Text>(true)) {
		const std::string& key = label->object->Name();
		// The object's name is the key of its text. Labels without "@" or without a row keep what
		// the template says.
		if (auto row = StringTemplate::Tem(key); row && key.starts_with('@')) label->SetText(row->text);
	}
	return made;
}

std::vector<Vec2> VTUtils::V3sToV2s(const std::vector<Vec3>& points) { return {points.begin(), points.end()}; }
std::vector<Vec3> VTUtils::V2sToV3s(const std::vector<Vec2>& points) {
	std::vector<Vec3> inSpace;
	for (Vec2 point : points) inSpace.emplace_back(point, 0);
	return inSpace;
}

std::optional<std::string> VTUtils::ReadStreamingAssets(std::string_view path) {
	World& world = *World::Current();
	std::string file = world.assets.FileOf(path);
	std::string text = file.empty() ? "" : AssetFile{world, std::string(path), file}.Text();
	// An unknown path has given "" above, so missing and empty files end alike in nullopt.
	return text.empty() ? std::nullopt : std::optional(text);
}
