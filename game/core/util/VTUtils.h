#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Enum.h"
#include "engine/core/Math.h"

/// Languages that a device can be set to. The game is written in English and simplified Chinese.
ENUM(SystemLanguage, Afrikaans, Arabic, Basque, Belarusian, Bulgarian, Catalan, Chinese, Czech, Danish, Dutch, English, Estonian,
    Faroese, Finnish, French, German, Greek, Hebrew, Hungarian, Icelandic, Indonesian, Italian, Japanese, Korean, Latvian,
    Lithuanian, Norwegian, Polish, Portuguese, Romanian, Russian, SerboCroatian, Slovak, Slovenian, Spanish, Swedish, Thai,
    Turkish, Ukrainian, Vietnamese, ChineseSimplified, ChineseTraditional, Unknown)

class SceneObject;

/// Helpers for what the device decides: language, switches, shipped files. Those for the screen are in TavroScreen.h.
namespace VTUtils {

SystemLanguage DeviceLanguage();
/// Its name in lower case; both kinds of simplified Chinese are "chinese".
std::string CodeOf(SystemLanguage language);
/// The code of the language in which the game speaks: "chinese", "english"... The player's choice, else the
/// device's language.
std::string GetLanguage();
void SetLanguage(std::string_view language);

/// TavroUtils::CanClick with keys of its own, for the buttons of the online services.
bool CanClick(std::string_view key, float t);
inline bool CanClick(float t) { return CanClick("_default_", t); }

// The first two are true while there is silence, which a button offers to open; the third while the device may vibrate.
bool IsOpenMusicEffect();
bool IsOpenSoundEffect();
bool IsOpenVibrateEffect();
void FlipMusicEffect();
void FlipSoundEffect();
void FlipVibrateEffect();

/// A place below a parent.
struct LocalPlace {
	Vec3 position{0, 0, 0};
	Quat rotation = NoRotation;
	Vec3 scale{1, 1, 1};
};
SceneObject* AddChild(SceneObject& child, SceneObject* parent, const LocalPlace& place = {});
/// An empty one.
SceneObject* CreateGameObject(std::string name, SceneObject* parent, const LocalPlace& place = {});
/// From a template, at the place that this gives or at another; null, with a message, when there is none.
SceneObject* Instantiate(std::string_view path, SceneObject* parent = nullptr, std::optional<LocalPlace> place = {});
/// The same, with the texts for its labels whose names begin with "@", where there are such.
SceneObject* InstantiateDump(std::string_view path, SceneObject* parent);

std::vector<Vec2> V3sToV2s(const std::vector<Vec3>& points);
std::vector<Vec3> V2sToV3s(const std::vector<Vec2>& points);

/// The text of a file among the assets, named with its ending; nothing for a missing or empty one.
std::optional<std::string> ReadStreamingAssets(std::string_view path);

} // namespace VTUtils
