/*
 * Keeps the choices in a part of the current World, so each call needs one. Setters go through
 * Change, which marks the values as changed, and EndFrame writes them all at once, however many
 * were set. Without a data folder they live in memory only.
 */
#include "engine/core/Preferences.h"

#include "engine/core/File.h"
#include "engine/core/KeptJson.h"
#include "engine/core/KeyValues.h"
#include "engine/core/World.h"

static constexpr double RetryInterval = 5; // s of real time

namespace {
class PreferenceFile : public WorldPart {
public:
	explicit PreferenceFile(World& world) : world_(world) {
		if (world.options.dataDir.empty()) return;
		world.Get<DiskTrouble>(); // who writes at the very end still knows what has been told
		path_ = world.options.dataDir + "/preferences.json";
		std::vector<std::string> found = ReadKeptJson(path_);
		for (const std::string& json : found) {
			KeyValues chosen;
			// The earlier file comes first, so under a shared key the one written later wins.
			if (chosen.ReadJson(json, path_)) values.Add(chosen);
		}
		// Two files were joined only in memory, so the result must be written even if nothing is
		// set.
		changed = found.size() > 1;
	}
	// The last try for changes that EndFrame hasn't got onto the disk.
	~PreferenceFile() override { Write(); }
	void EndFrame() override {
		if (world_.time.realNow >= nextTry_) Write();
	}

	KeyValues values;
	bool changed = false;

private:
	void Write() {
		if (!changed || path_.empty()) return;
		// After a failure the mark stays, and EndFrame waits 5 s before it tries again.
		changed = !TryReplaceFile(path_, values.ToJson());
		if (changed) nextTry_ = world_.time.realNow + RetryInterval;
	}
	World& world_;
	std::string path_;
	double nextTry_ = 0; // s of real time
};
PreferenceFile& Kept() { return World::Current()->Get<PreferenceFile>(); }
// Marks a change even when the same value is set again.
KeyValues& Change() {
	Kept().changed = true;
	return Kept().values;
}
} // namespace

int Preferences::GetInt(std::string_view key, int otherwise) { return Kept().values.GetInt(key, otherwise); }
float Preferences::GetFloat(std::string_view key, float otherwise) { return Kept().values.GetFloat(key, otherwise); }
std::string Preferences::GetString(std::string_view key, std::string_view otherwise) {
	return Kept().values.GetString(key, otherwise);
}
bool Preferences::HasKey(std::string_view key) { return Kept().values.HasKey(key); }
void Preferences::SetInt(std::string_view key, int value) { Change().SetInt(key, value); }
void Preferences::SetFloat(std::string_view key, float value) { Change().SetFloat(key, value); }
void Preferences::SetString(std::string_view key, std::string_view value) { Change().SetString(key, value); }
