#pragma once
#include <string>
#include <string_view>

/// Everything that the game remembers from one start to the next, as numbers and texts under keys. It is read
/// from "PlayerData.dat" at the first use. Changes are written by themselves: every 5 seconds, when the player
/// turns to something else, and at the end. A damaged file costs no more than what was played since the last start.
namespace GamePlayerPrefs {

// A key that holds another type, or none, gives `otherwise`.
int GetInt(std::string_view key, int otherwise = 0);
float GetFloat(std::string_view key, float otherwise = 0);
std::string GetString(std::string_view key, std::string_view otherwise = {});
bool HasKey(std::string_view key);

// Without `needSave` the value reaches the file only with the next change that has it.
void SetInt(std::string_view key, int value, bool needSave = true);
void SetFloat(std::string_view key, float value, bool needSave = true);
void SetString(std::string_view key, std::string_view value, bool needSave = true);
/// Forgets all keys; the file follows with the next change.
void Clear();

/// Writes now, when something has changed.
void SaveImmediate();
/// Likewise at the end of the frame, which doesn't wait for the disk: for what is earned in mid-fight.
void SaveSoon();
/// Waits for a write under way. No change is left for the next one; after `SaveImmediate`, that the write succeeded.
bool IsSaved();

/// The whole store as JSON text, and back; a text that is no JSON object is refused with a message.
std::string ToJson();
bool Serialize(std::string_view json);

} // namespace GamePlayerPrefs
