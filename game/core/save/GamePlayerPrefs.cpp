#include "game/core/save/GamePlayerPrefs.h"

#include "engine/core/KeyValues.h"
#include "engine/core/World.h"
#include "game/core/save/SaveFile.h"

static constexpr double AutoSaveInterval = 5; // s of real time

namespace {
class SaveStore : public WorldPart {
public:
	explicit SaveStore(World& world) : isWatched_(!world.options.headless), file_(world.options.dataDir, "PlayerData.dat") {
		auto json = file_.Read();
		if (json && !Serialize(*json)) file_.KeepAside();
	}
	~SaveStore() override { Leave(); }

	bool Serialize(std::string_view json) { return values.ReadJson(json, "SerializationException occurred: save store"); }
	/// The values, for who changes one.
	KeyValues& Change(bool needSave) {
		isChanged_ = true;
		isDirty_ |= needSave;
		return values;
	}
	void Write() {
		if (IsDirty() && file_.Write(values.ToJson())) isDirty_ = isChanged_ = false;
	}
	bool IsDirty() { return isDirty_ |= !file_.EndWrite(); }

	KeyValues values;

private:
	void Animate(float, float realDt) override {
		sinceWrite_ += realDt;
		if (sinceWrite_ < AutoSaveInterval) return;
		sinceWrite_ = 0;
		if (!isWatched_) return Write(); // a test finds the file at once
		if (IsDirty() && file_.BeginWrite(values.ToJson())) isDirty_ = isChanged_ = false;
	}
	void OnFocus(bool focused) override {
		if (!focused) Leave();
	}
	void OnPause(bool paused) override {
		if (paused) Leave();
	}
	/// There may be no later write for what was waiting for one.
	void Leave() {
		isDirty_ |= isChanged_;
		Write();
	}

	const bool isWatched_; // somebody would see the game halt for the disk
	SaveFile file_;
	double sinceWrite_ = 0; // s
	bool isChanged_ = false, isDirty_ = false; // it differs from the file; that is worth a write
};
} // namespace

static SaveStore& Store() { return World::Current()->Get<SaveStore>(); }

namespace GamePlayerPrefs {
int GetInt(std::string_view key, int otherwise) { return Store().values.GetInt(key, otherwise); }
float GetFloat(std::string_view key, float otherwise) { return Store().values.GetFloat(key, otherwise); }
std::string GetString(std::string_view key, std::string_view otherwise) { return Store().values.GetString(key, otherwise); }
bool HasKey(std::string_view key) { return Store().values.HasKey(key); }

void SetInt(std::string_view key, int value, bool needSave) { Store().Change(needSave).SetInt(key, value); }
void SetFloat(std::string_view key, float value, bool needSave) { Store().Change(needSave).SetFloat(key, value); }
void SetString(std::string_view key, std::string_view value, bool needSave) { Store().Change(needSave).SetString(key, value); }
void Clear() { Store().values.Clear(); }
void SaveImmediate() { Store().Write(); }
bool IsSaved() { return !Store().IsDirty(); }
std::string ToJson() { return Store().values.ToJson(); }
bool Serialize(std::string_view json) { return Store().Serialize(json); }
} // namespace GamePlayerPrefs
