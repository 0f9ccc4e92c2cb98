#include "game/core/save/GamePlayerPrefs.h"

#include "engine/core/File.h"
#include "engine/core/JsonValue.h"
#include "engine/core/KeyValues.h"
#include "engine/core/World.h"
#include "game/core/save/SaveFile.h"
#include "game/core/save/SaveTrouble.h"

using GamePlayerPrefs::Trouble;

static constexpr double AutoSaveInterval = 5; // s of real time
static constexpr const char* OfferedSaveKey = "OfferedSave"; // the file that the player was asked about

namespace {
class SaveStore : public WorldPart {
public:
	explicit SaveStore(World& world)
	    : isWatched_(!world.options.headless), file_(world.options.dataDir, "PlayerData.dat"),
	      earlier_(world.options.dataDir, "PlayerData.dat.earlier") {
		bool isThere = Load(file_);
		if (file_.IsOutOfReach()) {
			Load(earlier_);
			holdsBack_ = true;
			trouble_ = Trouble::OutOfReach;
			return;
		}
		if (!isThere && file_.IsKeptAside()) {
			trouble_ = Trouble::Damaged;
			isDirty_ = Load(earlier_);
			Write(); // without the file the next start would be a new player's
		}
		keptAside_ = file_.FindKeptAside();
		if (!keptAside_.name.empty() && keptAside_.name != values.GetString(OfferedSaveKey)) trouble_ = Trouble::FoundAgain;
		if (!file_.MayWrite()) Note(false); // before he plays for nothing
	}
	~SaveStore() override { Leave(); }

	bool Serialize(std::string_view json) { return values.ReadJson(json, "SerializationException occurred: save store"); }
	/// The values, for who changes one.
	KeyValues& Change(bool needSave) {
		isChanged_ = true;
		isDirty_ |= needSave;
		return values;
	}
	void Write(bool waits = true) {
		if (holdsBack_ || !IsDirty()) return;
		if (!found_.empty()) earlier_.Write(std::exchange(found_, ""), waits);
		bool isKept = file_.Write(values.ToJson(), waits);
		if (isKept) isDirty_ = isChanged_ = false;
		if (waits) Note(isKept);
	}
	void WriteSoon() { sinceWrite_ = AutoSaveInterval; }
	bool IsDirty() {
		if (file_.IsWriting()) Note(file_.EndWrite());
		return isDirty_;
	}

	Trouble TakeTrouble() {
		if (trouble_ == Trouble::FoundAgain) Change(true).SetString(OfferedSaveKey, keptAside_.name);
		return std::exchange(trouble_, Trouble::None);
	}
	void GoOnWithoutFile() {
		if (!std::exchange(holdsBack_, false)) return;
		file_.KeepAside();
		isDirty_ = true;
		Write();
	}
	bool TakeFoundSave() {
		Write();
		holdsBack_ = !keptAside_.name.empty() && file_.TakeBack(keptAside_);
		isDirty_ |= !holdsBack_;
		return holdsBack_;
	}
	const std::string& FoundSave() const { return keptAside_.text; }

	KeyValues values;

private:
	bool Load(SaveFile& file) {
		auto json = file.Read();
		if (!json) return false;
		if (!Serialize(*json)) return file.KeepAside(), false;
		found_ = *json;
		return true;
	}
	void Note(bool isKept) {
		isDirty_ |= !isKept;
		if (!isKept && !hasFailed_) trouble_ = Trouble::NotSaved;
		hasFailed_ = !isKept;
	}
	void Animate(float, float realDt) override {
		if (file_.HasWritten()) IsDirty(); // whether it did is known by now
		sinceWrite_ += realDt;
		if (sinceWrite_ < AutoSaveInterval) return;
		sinceWrite_ = 0;
		Write(!isWatched_); // a test finds the file at once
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
	SaveFile file_, earlier_; // what the last start found, in case the file is damaged
	std::string found_; // what this one found; it goes there with the first write
	SaveFile::KeptAside keptAside_;
	Trouble trouble_ = Trouble::None;
	bool hasFailed_ = false; // the last write
	bool holdsBack_ = false; // nothing may be written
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
void SaveSoon() { Store().WriteSoon(); }
bool IsSaved() { return !Store().IsDirty(); }
std::string ToJson() { return Store().values.ToJson(); }
bool Serialize(std::string_view json) { return Store().Serialize(json); }

Trouble TakeTrouble() { return Store().TakeTrouble(); }
std::string SavesFolder() { return ShortPath(World::Current()->options.dataDir); }
void GoOnWithoutFile() { Store().GoOnWithoutFile(); }
bool TakeFoundSave() { return Store().TakeFoundSave(); }
int FoundPlayTime() { return int(JsonValue::Parse(Store().FoundSave())["GamePlayTime"].WholeNumber().value_or(0)); }
} // namespace GamePlayerPrefs
