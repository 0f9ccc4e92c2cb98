#pragma once
#include <array>
#include <cstddef>
#include <functional>
#include <map>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "engine/core/Enum.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"

// Fields and operations are declared once, by FIELDS and OPERATIONS in the class, and that one list
// serves templates, tuning assets, table rows and saved records.
//
//	struct Wave {
//		int count = 3;
//		float pause = 1.5f; // s
//		FIELDS(count, pause)
//	};

using Json = nlohmann::ordered_json;
class SceneObject;
class Component;
class Loading;
struct TypeInfo;
struct Fault;

/// What copying an object tree needs to know: which object stands for which.
class CloneMap {
public:
	virtual ~CloneMap() = default;
	/// The copy that stands for an object or component of the original tree; null for one outside of it.
	virtual Object* CopyOf(const Object* original) const = 0;
};

/// How values of one C++ type are read, written and copied.
struct ValueType {
	void (*read)(void* value, const Json& from, Loading& in);
	void (*write)(const void* value, Json& to);
	void (*copy)(void* to, const void* from);
	void (*remap)(void* value, const CloneMap& map); // null for types that hold no references
	const EnumInfo* names; // null but for enumerations
	bool (*isUnbound)(const void* value); // null for types that refer to nothing
	bool isNeeded; // a component whose field is unbound is left out
};

struct FieldInfo {
	std::string name;
	size_t offset; // from the start of the object
	const ValueType* type;
	void* In(void* object) const { return static_cast<char*>(object) + offset; }
	const void* In(const void* object) const { return static_cast<const char*>(object) + offset; }
};
using FieldList = std::vector<FieldInfo>;

/// The one argument that data can give to an operation.
using Argument = std::variant<std::monostate, bool, double, std::string, Ref<SceneObject>, Vec2>;

struct OperationInfo {
	std::string name;
	std::function<void(Component&, const Argument&)> call;
	/// What it takes, when that is anything but this argument; else an empty text.
	std::string (*wants)(const Argument&);
};

/// Reads and writes one C++ type; each specialisation has Read and Write.
template <class T, class = void>
struct Value;

/// Reaches into classes that keep their fields private.
struct Reflect {
	/// Visits the fields of an object, those of its bases first.
	template <class T, class V>
	static void Fields(T& object, V& visit) {
		if constexpr (requires { typename T::Base_; }) Fields(static_cast<typename T::Base_&>(object), visit);
		if constexpr (requires { object.VisitFields_(visit); })
			if constexpr (OwnFields<T>()) object.VisitFields_(visit);
	}
	template <class T, class V>
	static void Operations(V& visit) {
		if constexpr (requires { typename T::Base_; }) Operations<typename T::Base_>(visit);
		if constexpr (requires { T::template VisitOperations_<T>(visit); })
			if constexpr (OwnOperations<T>()) T::template VisitOperations_<T>(visit);
	}
	template <class T>
	static constexpr bool HasFields = requires(T& t) { t.HasFields_(); };
	template <class T>
	static constexpr bool HasOperations = requires(T& t) { t.HasOperations_(); };

private:
	// An inherited list is the base's, not the class's own.
	template <class T>
	static constexpr bool OwnFields() {
		if constexpr (requires {
			              typename T::Base_;
			              requires HasFields<typename T::Base_>;
		              })
			return !std::is_same_v<decltype(&T::HasFields_), decltype(&T::Base_::HasFields_)>;
		else
			return true;
	}
	template <class T>
	static constexpr bool OwnOperations() {
		if constexpr (requires {
			              typename T::Base_;
			              requires HasOperations<typename T::Base_>;
		              })
			return !std::is_same_v<decltype(&T::HasOperations_), decltype(&T::Base_::HasOperations_)>;
		else
			return true;
	}
};

#define ENGINE_PARENS ()
#define ENGINE_EXPAND(...) ENGINE_EXPAND4(ENGINE_EXPAND4(ENGINE_EXPAND4(ENGINE_EXPAND4(__VA_ARGS__))))
#define ENGINE_EXPAND4(...) ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(__VA_ARGS__))))
#define ENGINE_EXPAND3(...) ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(__VA_ARGS__))))
#define ENGINE_EXPAND2(...) ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(__VA_ARGS__))))
#define ENGINE_EXPAND1(...) __VA_ARGS__
#define ENGINE_EACH(macro, ...) __VA_OPT__(ENGINE_EXPAND(ENGINE_EACH_STEP(macro, __VA_ARGS__)))
#define ENGINE_EACH_STEP(macro, first, ...) macro(first) __VA_OPT__(ENGINE_EACH_AGAIN ENGINE_PARENS(macro, __VA_ARGS__))
#define ENGINE_EACH_AGAIN() ENGINE_EACH_STEP
#define ENGINE_VISIT_FIELD(name) \
	static_assert(!std::is_pointer_v<decltype(name)>, #name " is a raw pointer: use Ref, and for an asset Asset"); \
	if constexpr (!std::is_pointer_v<decltype(name)>) visit_(#name, name);
#define ENGINE_VISIT_OPERATION(name) visit_(#name, &S_::name);

/// Lists the members that data sets; the member's name is the key in the data.
#define FIELDS(...) \
	friend ::Reflect; \
	void HasFields_() {} \
	template <class V_> \
	void VisitFields_(V_&& visit_) { \
		ENGINE_EACH(ENGINE_VISIT_FIELD, __VA_ARGS__) \
	}

/// Lists the member functions that data may call: no argument, or one of bool, int, float, string, Vec2,
/// SceneObject*.
#define OPERATIONS(...) \
	friend ::Reflect; \
	void HasOperations_() {} \
	template <class S_, class V_> \
	static void VisitOperations_(V_&& visit_) { \
		ENGINE_EACH(ENGINE_VISIT_OPERATION, __VA_ARGS__) \
	}

/// For a record that builds on another one: its fields follow those of its base.
#define RECORD(Self, Base) \
public: \
	using Self_ = Self; \
	using Base_ = Base; \
\
private:

template <class T>
const ValueType& ValueTypeOf();

/// The fields of a type with those of its bases first.
template <class T>
const FieldList& FieldsOf() {
	static const FieldList list = [] {
		FieldList fields;
		alignas(T) std::byte place[sizeof(T)];
		T* sample = ::new (static_cast<void*>(place)) T();
		auto add = [&]<class M>(const char* name, M& member) {
			size_t offset = size_t(reinterpret_cast<std::byte*>(&member) - place);
			fields.push_back({name, offset, &ValueTypeOf<M>()});
		};
		Reflect::Fields(*sample, add);
		sample->~T();
		return fields;
	}();
	return list;
}
const FieldInfo* FindField(const FieldList& fields, std::string_view name);

/// Where a value comes from while data is read: collects messages, finds references once all objects exist.
class Loading {
public:
	enum class Origin { Content, Player }; // the flaws of a player's data are no fault of the game, and only worth a warning
	/// `file` is what messages name.
	explicit Loading(std::string file, Origin origin = Origin::Content) : file_(std::move(file)), origin_(origin) {}
	virtual ~Loading() = default;

	/// Reports a fault at the current place: "file: object: field: text".
	void Fault(const std::string& text);
	/// Likewise, for what the file builds on or refers to, which may be what is wrong.
	void Misfit(const std::string& text);
	/// Likewise, for an asset that isn't there.
	void Missing(const std::string& asset, const std::string& text);
	int Faults() const { return faults_; }
	const std::string& PlaceText() const { return place_; }
	const std::string& File() const { return file_; }
	/// Narrows the place that messages name, for as long as the returned guard lives.
	class Place {
	public:
		Place(Loading& in, std::string_view name);
		~Place();
		Place(const Place&) = delete;

	private:
		Loading& in_;
		size_t length_;
	};

	/// Asks for an object or component by its path in the data. `accept` gets it once the whole file is
	/// built, or is left out with a message when there is none. `type` may be null: then any component
	/// for which `accept` answers true.
	virtual void Find(const std::string& path, std::function<bool(Object*)> accept);

protected:
	void Report(::Fault fault);

private:
	std::string file_, place_;
	Origin origin_;
	int faults_ = 0;
};

/// Reads the given keys into an object's fields; an unknown key is a fault.
void ReadFields(const FieldList& fields, void* object, const Json& from, Loading& in);
void WriteFields(const FieldList& fields, const void* object, Json& to);

/// Reads any declared value from JSON text; false, with one message naming `source`, when it is broken.
template <class T>
bool FromJsonText(T& value, std::string_view text, const std::string& source, Loading::Origin origin = Loading::Origin::Content);
/// Writes any declared value as JSON: fields in their order, ASCII only, floats with a decimal point.
template <class T>
std::string ToJsonText(const T& value);

// ---- How the usual types are read and written -------------------------------------------------------

namespace JsonOf { // so that headers need no JSON library
size_t Count(const Json& list);
const Json& Item(const Json& list, size_t i);
bool IsList(const Json& j);
bool IsObject(const Json& j);
bool IsNull(const Json& j);
Json& Append(Json& list); // makes it a list
Json& Member(Json& object, const std::string& key); // makes it an object
void EmptyList(Json& j);
void EmptyObject(Json& j);
void Each(const Json& object, const std::function<void(const std::string& key, const Json& value)>& visit);
void SetInt(Json& j, long long v);
void SetText(Json& j, const std::string& v);
bool Parse(std::string_view text, Loading& in, const std::function<void(const Json&)>& use);
bool Parse(std::string_view text, const std::string& source, const std::function<void(const Json&)>& use);
std::string Write(const std::function<void(Json&)>& fill);
/// Reads a member name or a number; false with a fault when it is neither.
bool ReadEnum(const EnumInfo& info, const Json& j, Loading& in, int& out);
} // namespace JsonOf

#define ENGINE_VALUE(T) \
	template <> \
	struct Value<T> { \
		static void Read(T& v, const Json& j, Loading& in); \
		static void Write(const T& v, Json& j); \
	};
ENGINE_VALUE(bool)
ENGINE_VALUE(int)
ENGINE_VALUE(unsigned)
ENGINE_VALUE(long)
ENGINE_VALUE(long long)
ENGINE_VALUE(unsigned long)
ENGINE_VALUE(float)
ENGINE_VALUE(double)
ENGINE_VALUE(std::string)
ENGINE_VALUE(Vec2)
ENGINE_VALUE(Vec3)
ENGINE_VALUE(Vec4)
ENGINE_VALUE(Int2)
ENGINE_VALUE(Quat) // in data: Euler degrees
ENGINE_VALUE(Color)
ENGINE_VALUE(Curve)
ENGINE_VALUE(Gradient)

template <class E>
struct Value<E, std::enable_if_t<std::is_enum_v<E>>> {
	static void Read(E& v, const Json& j, Loading& in) {
		int n;
		if (JsonOf::ReadEnum(EnumOf(E{}), j, in, n)) v = E(n);
	}
	static void Write(const E& v, Json& j) { JsonOf::SetInt(j, int(v)); } // saves outlive a member's name
};

template <class T>
struct Value<T, std::enable_if_t<Reflect::HasFields<T>>> {
	static void Read(T& v, const Json& j, Loading& in) { ReadFields(FieldsOf<T>(), &v, j, in); }
	static void Write(const T& v, Json& j) { WriteFields(FieldsOf<T>(), &v, j); }
	static void Remap(T& v, const CloneMap& map) {
		for (auto& f : FieldsOf<T>())
			if (f.type->remap) f.type->remap(f.In(&v), map);
	}
};

template <class T>
struct Value<std::vector<T>> {
	static void Read(std::vector<T>& v, const Json& j, Loading& in) {
		if (!JsonOf::IsList(j)) return in.Fault("expected a list");
		v = std::vector<T>(JsonOf::Count(j)); // sized at once: references are filled in later, in place
		for (size_t i = 0; i < v.size(); i++) {
			Loading::Place place(in, std::to_string(i));
			if constexpr (std::is_same_v<T, bool>) {
				bool b = false;
				Value<bool>::Read(b, JsonOf::Item(j, i), in);
				v[i] = b;
			} else {
				Value<T>::Read(v[i], JsonOf::Item(j, i), in);
			}
		}
	}
	static void Write(const std::vector<T>& v, Json& j) {
		JsonOf::EmptyList(j);
		for (const T& item : v) Value<T>::Write(item, JsonOf::Append(j));
	}
	static void Remap(std::vector<T>& v, const CloneMap& map) {
		if constexpr (!std::is_same_v<T, bool>)
			if (auto remap = ValueTypeOf<T>().remap)
				for (T& item : v) remap(&item, map);
	}
	static bool IsUnbound(const std::vector<T>& v)
	    requires requires(const T& item) { Value<T>::IsUnbound(item); }
	{
		for (const T& item : v)
			if (!Value<T>::IsUnbound(item)) return false;
		return true;
	}
};

template <class T, size_t N>
struct Value<std::array<T, N>> {
	static void Read(std::array<T, N>& v, const Json& j, Loading& in) {
		if (!JsonOf::IsList(j) || JsonOf::Count(j) > N) return in.Fault("expected a list of at most " + std::to_string(N));
		for (size_t i = 0; i < JsonOf::Count(j); i++) Value<T>::Read(v[i], JsonOf::Item(j, i), in);
	}
	static void Write(const std::array<T, N>& v, Json& j) {
		JsonOf::EmptyList(j);
		for (const T& item : v) Value<T>::Write(item, JsonOf::Append(j));
	}
	static void Remap(std::array<T, N>& v, const CloneMap& map) {
		if (auto remap = ValueTypeOf<T>().remap)
			for (T& item : v) remap(&item, map);
	}
};

template <class K>
std::string KeyText(const K& key) {
	if constexpr (std::is_enum_v<K>)
		return ToText(key);
	else if constexpr (std::is_arithmetic_v<K>)
		return std::to_string(key);
	else
		return key;
}
template <class K>
std::optional<K> KeyFrom(const std::string& text) {
	if constexpr (std::is_enum_v<K>) {
		return FromText<K>(text);
	} else if constexpr (std::is_arithmetic_v<K>) {
		char* end = nullptr;
		long long n = std::strtoll(text.c_str(), &end, 10);
		return end && end != text.c_str() && !*end ? std::optional<K>(K(n)) : std::nullopt;
	} else {
		return text;
	}
}

/// Dictionaries are JSON objects; their keys may be texts, numbers or enumeration members.
template <class K, class T, class C>
struct Value<std::map<K, T, C>> {
	static void Read(std::map<K, T, C>& v, const Json& j, Loading& in) {
		if (!JsonOf::IsObject(j)) return in.Fault("expected an object");
		v.clear();
		JsonOf::Each(j, [&](const std::string& key, const Json& item) {
			Loading::Place place(in, key);
			if (auto k = KeyFrom<K>(key))
				Value<T>::Read(v[*k], item, in);
			else
				in.Fault("unknown key");
		});
	}
	static void Write(const std::map<K, T, C>& v, Json& j) {
		JsonOf::EmptyObject(j);
		for (auto& [key, item] : v) Value<T>::Write(item, JsonOf::Member(j, KeyText(key)));
	}
	static void Remap(std::map<K, T, C>& v, const CloneMap& map) {
		if (auto remap = ValueTypeOf<T>().remap)
			for (auto& [key, item] : v) remap(&item, map);
	}
};

template <class A, class B>
struct Value<std::pair<A, B>> {
	static void Read(std::pair<A, B>& v, const Json& j, Loading& in) {
		if (!JsonOf::IsList(j) || JsonOf::Count(j) != 2) return in.Fault("expected a list of two");
		Value<A>::Read(v.first, JsonOf::Item(j, 0), in);
		Value<B>::Read(v.second, JsonOf::Item(j, 1), in);
	}
	static void Write(const std::pair<A, B>& v, Json& j) {
		Value<A>::Write(v.first, JsonOf::Append(j));
		Value<B>::Write(v.second, JsonOf::Append(j));
	}
	static void Remap(std::pair<A, B>& v, const CloneMap& map) {
		if (auto remap = ValueTypeOf<A>().remap) remap(&v.first, map);
		if (auto remap = ValueTypeOf<B>().remap) remap(&v.second, map);
	}
};

/// In data: a path. "." is the own object, "./Muzzle" lies below it, "Body/Muzzle" is looked up from the
/// top of the file.
template <class T>
struct Value<Ref<T>> {
	static void Read(Ref<T>& v, const Json& j, Loading& in) {
		v = {};
		if (JsonOf::IsNull(j)) return;
		std::string path;
		Value<std::string>::Read(path, j, in);
		if (path.empty()) return;
		Ref<T>* place = &v;
		in.Find(path, [place](Object* found) {
			T* t = dynamic_cast<T*>(found);
			if (t) *place = t;
			return t != nullptr;
		});
	}
	static void Write(const Ref<T>&, Json&) {} // references live in templates only; records hold none
	static void Remap(Ref<T>& v, const CloneMap& map) {
		if (T* t = v.Get())
			if (Object* copy = map.CopyOf(dynamic_cast<Object*>(t))) v = dynamic_cast<T*>(copy);
	}
	static bool IsUnbound(const Ref<T>& v) { return !v; }
};

template <class T>
struct Value<Needed<T>> : Value<Ref<T>> {
	static constexpr bool IsNeeded = true;
};

template <class T>
struct Value<Optional<T>> : Value<Ref<T>> {
	static void IsUnbound() = delete;
};

template <class T>
const ValueType& ValueTypeOf() {
	static const ValueType type = [] {
		ValueType t{};
		t.read = [](void* v, const Json& j, Loading& in) { Value<T>::Read(*static_cast<T*>(v), j, in); };
		t.write = [](const void* v, Json& j) { Value<T>::Write(*static_cast<const T*>(v), j); };
		t.copy = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
		if constexpr (requires(T& v, const CloneMap& m) { Value<T>::Remap(v, m); })
			t.remap = [](void* v, const CloneMap& m) { Value<T>::Remap(*static_cast<T*>(v), m); };
		if constexpr (requires(T& v) { Value<T>::IsUnbound(v); })
			t.isUnbound = [](const void* v) { return Value<T>::IsUnbound(*static_cast<const T*>(v)); };
		t.isNeeded = requires { Value<T>::IsNeeded; };
		if constexpr (std::is_enum_v<T>) t.names = &EnumOf(T{});
		return t;
	}();
	return type;
}

template <class T>
bool FromJsonText(T& value, std::string_view text, const std::string& source, Loading::Origin origin) {
	Loading in(source, origin);
	JsonOf::Parse(text, in, [&](const Json& j) { Value<T>::Read(value, j, in); });
	return !in.Faults();
}
template <class T>
std::string ToJsonText(const T& value) {
	return JsonOf::Write([&](Json& j) { Value<T>::Write(value, j); });
}
