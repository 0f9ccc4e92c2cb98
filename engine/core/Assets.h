#pragma once
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Reflect.h"
#include "engine/core/Task.h"

class World;

/// Anything that is loaded by path: pictures, sounds, templates, tuning. A class that is loaded from files
/// has `static std::unique_ptr<T> LoadFile(AssetFile&)`, which answers null after a fault.
class AssetBase {
public:
	virtual ~AssetBase() = default;
	const std::string& Path() const { return path_; }

private:
	friend class Assets;
	friend class DataAsset;
	std::string path_;
};

/// One file that is being loaded.
struct AssetFile {
	World& world;
	std::string path; // without ending, as it is spelled on disk
	std::string file; // on disk
	std::string Text() const;
	/// Says what is wrong with it.
	void Fault(const std::string& text) const;
};

/// Tuning that designers edit: `{"type": "GameConfig", ...fields}`. The class opens with DATA_ASSET,
/// lists its FIELDS, and its .cpp says REGISTER_DATA_ASSET.
class DataAsset : public AssetBase {
public:
	void HasFields_() {}
	/// Called once all fields are read; the path is known by then.
	virtual void OnLoad() {}
	static std::unique_ptr<DataAsset> LoadFile(AssetFile& file);
	virtual const FieldList& Fields() const = 0;

protected:
	/// Says that what it holds makes no sense.
	void Fault(const std::string& text) const;
};
struct DataAssetType {
	std::string name;
	std::unique_ptr<DataAsset> (*make)();
};
bool AddDataAssetType(DataAssetType type);
#define DATA_ASSET(Self, Base) \
public: \
	using Self_ = Self; \
	using Base_ = Base; \
	const FieldList& Fields() const override { return FieldsOf<Self>(); } \
\
private:
#define REGISTER_DATA_ASSET(T) \
	static const bool registered_##T = \
	    AddDataAssetType({#T, []() -> std::unique_ptr<DataAsset> { return std::make_unique<T>(); }});

/// All content, by path. A file's place under assets/, without its ending, is its path, in any case.
class Assets {
public:
	Assets(World& world, std::vector<std::string> folders);
	~Assets();
	/// Forgets everything that is loaded.
	void Clear();

	bool Exists(std::string_view path) const;
	/// The file on disk, or an empty text. An ending in `path` chooses among files that differ in it only.
	std::string FileOf(std::string_view path) const;
	/// All files with that path; they differ in their endings.
	const std::vector<std::string>& FilesOf(std::string_view path) const;
	/// How messages call a file that is given by its place on disk or by its path: "assets/Config/Mill.json".
	std::string NameOf(std::string_view file) const;
	/// Its path in small letters, likewise; what is no file of the content stays as it is.
	std::string PathOf(std::string_view file) const;
	/// For the end of a message about a path that leads nowhere: "; did you mean 'Prefabs/Crate'?", by its spelling or its name.
	std::string MeantPath(const std::string& path) const;
	/// All paths that begin like this, sorted, as they are spelled on disk.
	std::vector<std::string> List(std::string_view prefix) const;

	/// Loads at once; null, with one message, when that fails.
	template <class T>
	T* Load(std::string_view path) {
		AssetBase* a = Load(path, KeyOf<T>(), &Make<T>);
		return dynamic_cast<T*>(a);
	}
	/// Calls back before it returns when the asset is there already, else on a later frame; with null when
	/// there is none.
	template <class T>
	void LoadLater(std::string_view path, std::function<void(T*)> done) {
		LoadLater(path, KeyOf<T>(), &Make<T>, [done = std::move(done)](AssetBase* a) { done(dynamic_cast<T*>(a)); });
	}
	template <class T>
	bool IsLoaded(std::string_view path) const {
		return Loaded(path, KeyOf<T>()) != nullptr;
	}

	/// What asks for it then would include itself.
	bool IsBeingLoaded(std::string_view path) const;

	/// Called by the world once a frame: finishes what was asked for later.
	void Pump();

	// --- For checks: which file asked for which
	/// Whoever asks from now on does it for this path; empty: for none, and nobody takes notes.
	std::string ReadFor(std::string path) { return std::exchange(reader_, std::move(path)); }
	const std::string& Reader() const { return reader_; }
	void NoteUse(std::string_view path) const {
		if (!reader_.empty()) AddUse(path);
	}
	/// Who asked for it, directly or by way of others, without itself.
	std::set<std::string> UsersOf(const std::string& path) const;

private:
	using Maker = std::unique_ptr<AssetBase> (*)(AssetFile&);
	template <class T>
	static const void* KeyOf() {
		static const char key = 0;
		if constexpr (std::is_base_of_v<DataAsset, T>)
			return Assets::KeyOf<AssetBase>(); // whatever class the file names
		else
			return &key;
	}
	template <class T>
	static std::unique_ptr<AssetBase> Make(AssetFile& file) {
		if constexpr (std::is_base_of_v<DataAsset, T>)
			return DataAsset::LoadFile(file);
		else
			return T::LoadFile(file);
	}
	AssetBase* Load(std::string_view path, const void* key, Maker make);
	AssetBase* Loaded(std::string_view path, const void* key) const;
	void LoadLater(std::string_view path, const void* key, Maker make, std::function<void(AssetBase*)> done);

	struct Later {
		std::string path;
		const void* key;
		Maker make;
		std::function<void(AssetBase*)> done;
	};
	void AddUse(std::string_view path) const;

	World& world_;
	std::vector<std::string> folders_;
	std::map<std::string, std::vector<std::string>, std::less<>> files_; // lower-case path -> files
	std::map<std::pair<const void*, std::string>, std::unique_ptr<AssetBase>> loaded_;
	std::vector<Later> later_;
	std::vector<std::string> loading_; // from the outermost file to the innermost
	std::string reader_;
	mutable std::map<std::string, std::set<std::string>> users_;
};

/// A field that names an asset. It is loaded when it is first used; --check knows when there is none.
template <class T>
class Asset {
public:
	Asset() = default;
	Asset(std::string path) : path_(std::move(path)) {}
	Asset(const char* path) : path_(path) {}

	const std::string& Path() const { return path_; }
	bool Named() const { return !path_.empty(); }
	/// Null when no path is set or nothing loads from it.
	T* Get() const;
	T* operator->() const { return Get(); }
	T& operator*() const { return *Get(); }
	explicit operator bool() const { return Get() != nullptr; }
	bool operator==(const Asset& o) const { return path_ == o.path_; }

private:
	std::string path_;
	mutable T* asset_ = nullptr;
	mutable bool asked_ = false;
};
/// The assets of the current world.
Assets& CurrentAssets();

template <class T>
T* Asset<T>::Get() const {
	if (!asked_ && !path_.empty()) {
		asked_ = true;
		asset_ = CurrentAssets().Load<T>(path_);
	}
	return asset_;
}
/// Loads an asset while the others play on: `co_await AssetReady<Template>("Prefabs/Boss");`
template <class T>
Wait AssetReady(std::string_view path) {
	auto ready = std::make_shared<bool>(false);
	CurrentAssets().LoadLater<T>(path, [ready](T*) { *ready = true; });
	return Until([ready] { return *ready; });
}
void ReadAssetPath(std::string& path, const Json& j, Loading& in);

/// A field that names an asset which code asks for by its path. `--check` knows when there is none.
struct AssetPath : std::string {
	using std::string::string;
	AssetPath(std::string path) : std::string(std::move(path)) {}
};
template <>
struct Value<AssetPath> {
	static void Read(AssetPath& v, const Json& j, Loading& in) { ReadAssetPath(v, j, in); }
	static void Write(const AssetPath& v, Json& j) { JsonOf::SetText(j, v); }
	static bool IsUnbound(const AssetPath& v) { return v.empty(); }
};

template <class T>
struct Value<Asset<T>> {
	static void Read(Asset<T>& v, const Json& j, Loading& in) {
		std::string path;
		ReadAssetPath(path, j, in);
		v = Asset<T>(std::move(path));
	}
	static void Write(const Asset<T>& v, Json& j) { JsonOf::SetText(j, v.Path()); }
	static bool IsUnbound(const Asset<T>& v) { return !v.Named(); }
};
