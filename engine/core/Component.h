#pragma once
#include <cassert>
#include <string>

#include "engine/core/Event.h"
#include "engine/core/Reflect.h"
#include "engine/core/Task.h"

class World;
class SceneObject;
class Collider;
struct Collision;
struct PointerEvent;
struct MoveEvent;

/// What the engine knows about one class of components.
struct TypeInfo {
	const char* name;
	const TypeInfo* base; // null for Component itself
	Component* (*make)(); // null for abstract classes
	unsigned hooks; // which callbacks the class answers, a bit each
	const FieldList& (*fields)(); // null for abstract classes
	std::vector<OperationInfo> operations; // with those of the bases
	int index = 0; // dense, for tables by type
	int depth = 0;
	std::array<const TypeInfo*, 12> line{}; // all bases from Component down to the class itself
	mutable std::vector<size_t> family = {}; // its index and those of all that derive from it

	bool Is(const TypeInfo& other) const { return other.depth < int(line.size()) && line[size_t(other.depth)] == &other; }
	const OperationInfo* FindOperation(std::string_view name) const;
};

/// Something a scene object does. A class overrides the callbacks it wants; only those cost anything.
/// No callback runs before OnCreate, no update, contact or physics step before OnStart.
class Component : public Object {
public:
	using Self_ = Component;
	void HasFields_() {}
	void HasOperations_() {}

	SceneObject* object = nullptr; // always set from OnCreate on
	World* world = nullptr;

	static const TypeInfo& StaticType();
	virtual const TypeInfo& Type() const { return StaticType(); }

	/// Switched on itself; it acts only while its object is active too.
	bool IsEnabled() const { return enabled_; }
	void SetEnabled(bool enabled);
	/// Created, switched on, and on an active object.
	bool IsActive() const { return running_; }

	template <class T>
	T* GetComponent() const;
	/// Starts a routine that ends when this component is switched off or destroyed.
	TaskHandle Run(Task task);
	void Stop(TaskHandle task);
	void StopAllTasks();

	/// For --check: what is wrong with its settings taken together, or with what stands beside it; empty when nothing is.
	virtual std::string Flaw() const { return {}; }

protected:
	/// For engine parts that others rely on in their creation: runs before all creations of the same scene or
	/// template. A component that joins a living object is spared it.
	virtual void OnPrepare() {}
	virtual void OnCreate() {}
	virtual void OnEnable() {}
	virtual void OnStart() {}
	virtual void OnUpdate(float dt) { (void)dt; }
	virtual void OnLateUpdate(float dt) { (void)dt; }
	virtual void OnPhysicsStep(float dt) { (void)dt; }
	virtual void OnDisable() {}
	virtual void OnDestroy() {}

	virtual void OnTriggerEnter(Collider& other) { (void)other; }
	virtual void OnTriggerStay(Collider& other) { (void)other; }
	virtual void OnTriggerExit(Collider& other) { (void)other; }
	virtual void OnCollisionEnter(const Collision& hit) { (void)hit; }
	virtual void OnCollisionExit(const Collision& hit) { (void)hit; }

	virtual void OnPointerDown(const PointerEvent& e) { (void)e; }
	virtual void OnPointerUp(const PointerEvent& e) { (void)e; }
	virtual void OnPointerClick(const PointerEvent& e) { (void)e; }
	virtual void OnPointerEnter(const PointerEvent& e) { (void)e; }
	virtual void OnPointerExit(const PointerEvent& e) { (void)e; }
	virtual void OnBeginDrag(const PointerEvent& e) { (void)e; }
	virtual void OnDrag(const PointerEvent& e) { (void)e; }
	virtual void OnEndDrag(const PointerEvent& e) { (void)e; }
	virtual void OnSelect() {}
	virtual void OnDeselect() {}
	virtual void OnSubmit() {}
	virtual void OnMove(const MoveEvent& e) { (void)e; }

	/// The application gained or lost the focus, or was paused by the system.
	virtual void OnFocus(bool focused) { (void)focused; }
	virtual void OnPause(bool paused) { (void)paused; }

private:
	friend class World;
	friend class SceneObject;
	friend class Physics;
	friend class UiSystem;
	friend class TreeBuilder;
	friend class TreeCopier;
	bool enabled_ = true, created_ = false, running_ = false, started_ = false, hasTasks_ = false;
	int typeSlot_ = -1, updateSlot_ = -1, lateSlot_ = -1, physicsSlot_ = -1;
};

#define ENGINE_HOOKS(X) \
	X(OnPrepare, ()) \
	X(OnStart, ()) \
	X(OnUpdate, (float)) \
	X(OnLateUpdate, (float)) \
	X(OnPhysicsStep, (float)) \
	X(OnTriggerEnter, (Collider&)) \
	X(OnTriggerStay, (Collider&)) \
	X(OnTriggerExit, (Collider&)) \
	X(OnCollisionEnter, (const Collision&)) \
	X(OnCollisionExit, (const Collision&)) \
	X(OnPointerDown, (const PointerEvent&)) \
	X(OnPointerUp, (const PointerEvent&)) \
	X(OnPointerClick, (const PointerEvent&)) \
	X(OnPointerEnter, (const PointerEvent&)) \
	X(OnPointerExit, (const PointerEvent&)) \
	X(OnBeginDrag, (const PointerEvent&)) \
	X(OnDrag, (const PointerEvent&)) \
	X(OnEndDrag, (const PointerEvent&)) \
	X(OnSelect, ()) \
	X(OnDeselect, ()) \
	X(OnSubmit, ()) \
	X(OnMove, (const MoveEvent&)) \
	X(OnFocus, (bool)) \
	X(OnPause, (bool))

/// One bit for each callback: `type.hooks & Hook::OnUpdate`.
struct Hook {
	enum Index : unsigned {
#define X(name, args) name##Index,
		ENGINE_HOOKS(X)
#undef X
	};
#define X(name, args) static constexpr unsigned name = 1u << name##Index;
	ENGINE_HOOKS(X)
#undef X
};

#define ENGINE_HOOK_BIT(name, args) \
	if constexpr (!std::is_same_v<decltype(&T_::name), void(Component::*) args>) bits |= Hook::name;

/// Opens every component class: its own name and its base.
#define COMPONENT(Self, Base) \
public: \
	using Self_ = Self; \
	using Base_ = Base; \
	static const TypeInfo& StaticType(); \
	const TypeInfo& Type() const override { return StaticType(); } \
	template <class T_> \
	static constexpr unsigned Hooks_() { \
		unsigned bits = 0; \
		ENGINE_HOOKS(ENGINE_HOOK_BIT) \
		return bits; \
	} \
\
private:

/// Stands in the .cpp of every component class: only there its fields and operations are looked at, so that
/// headers can do with forward declarations.
#define REGISTER_COMPONENT(T) \
	const TypeInfo& T::StaticType() { \
		static const TypeInfo& type = RegisterType<T>(#T, &T::Base_::StaticType()); \
		return type; \
	} \
	static const TypeInfo& registered_##T = T::StaticType();

const TypeInfo& AddType(TypeInfo type);
/// The class with that name, or null.
const TypeInfo* FindType(std::string_view name);
const std::vector<const TypeInfo*>& AllTypes();

/// A text as it is, a number or a truth as data writes it; empty for all else.
std::string TextOf(const Argument& argument);

// How operations take their argument from data.
template <class A, class V = std::decay_t<A>>
V ArgumentAs(const Argument& arg) {
	if constexpr (std::is_same_v<V, bool>) {
		if (auto b = std::get_if<bool>(&arg)) return *b;
		auto n = std::get_if<double>(&arg);
		return n && *n != 0;
	} else if constexpr (std::is_arithmetic_v<V> || std::is_enum_v<V>) {
		if constexpr (std::is_enum_v<V>)
			if (auto s = std::get_if<std::string>(&arg)) return FromText<V>(*s).value_or(V{});
		if (auto b = std::get_if<bool>(&arg)) return V(int(*b));
		auto n = std::get_if<double>(&arg);
		return n ? V(*n) : V{};
	} else if constexpr (std::is_same_v<V, Vec2>) {
		auto v = std::get_if<Vec2>(&arg);
		return v ? *v : Vec2(0);
	} else if constexpr (std::is_pointer_v<V>) {
		auto o = std::get_if<Ref<SceneObject>>(&arg);
		return o ? o->Get() : nullptr;
	} else {
		return TextOf(arg);
	}
}
/// What such an operation takes, when that is no argument like this one.
template <class A, class V = std::decay_t<A>>
std::string WantedInPlaceOf(const Argument& arg) {
	auto number = std::get_if<double>(&arg);
	if constexpr (std::is_enum_v<V>) {
		auto name = std::get_if<std::string>(&arg);
		bool isMember = name ? FromText<V>(*name).has_value() : number && EnumOf(V{}).Has(int(*number));
		return isMember ? "" : "a " + EnumOf(V{}).Name();
	} else if constexpr (std::is_arithmetic_v<V>) {
		bool isWhole = number && double((long long)(*number)) == *number;
		if constexpr (std::is_same_v<V, bool>) return number || std::get_if<bool>(&arg) ? "" : "true or false";
		if constexpr (std::is_integral_v<V>) return isWhole ? "" : "a whole number";
		return number ? "" : "a number";
	} else {
		return std::is_convertible_v<std::string, V> ? "" : "nothing that data could name";
	}
}

template <class T>
const TypeInfo& RegisterType(const char* name, const TypeInfo* base) {
	TypeInfo type{name, base, nullptr, T::template Hooks_<T>(), nullptr, {}};
	if constexpr (!std::is_abstract_v<T>) {
		type.make = []() -> Component* {
			T* made = new T();
			assert(static_cast<void*>(made) == static_cast<void*>(static_cast<Component*>(made)) &&
			    "a component's first base is Component or derives from it; interfaces follow");
			return made;
		};
		type.fields = &FieldsOf<T>;
	}
	auto add = [&](const char* opName, auto method) {
		auto describe = [&]<class C, class... A>(void (C::*m)(A...)) {
			static_assert(sizeof...(A) <= 1, "an operation takes one argument at most");
			auto call = [m](Component& c, const Argument& arg) {
				(void)arg;
				(static_cast<T&>(c).*m)(ArgumentAs<A>(arg)...);
			};
			auto wants = [](const Argument& arg) {
				(void)arg;
				return sizeof...(A) ? (std::string() + ... + WantedInPlaceOf<A>(arg)) : "no argument";
			};
			type.operations.push_back({opName, call, wants});
		};
		describe(method);
	};
	Reflect::Operations<T>(add);
	return AddType(std::move(type));
}

/// Cuts the argument off a call in data: "Open(2)" becomes "Open". False when it names none.
bool SplitCall(std::string& call, Argument& argument);

/// Calls that data binds to something that happens: a button, a trigger volume, a clip's event. In data a
/// list of texts: "Panel/Body:Show", ":Hide" on the own object, with an argument "Door:Open(2)", with the
/// class where several answer "Door:LevelDoor.Open".
class Calls {
public:
	struct Call {
		Ref<Component> target;
		std::string type, operation;
		Argument argument;
		bool given = false; // the data names an argument
	};

	/// Calls all of them; `with` reaches the ones to which data gives no argument.
	void Invoke(const Argument& with = {}) const;
	bool Empty() const { return calls.empty(); }

	std::vector<Call> calls;
};
template <>
struct Value<Calls> {
	static void Read(Calls& v, const Json& j, Loading& in);
	static void Write(const Calls& v, Json& j);
	static void Remap(Calls& v, const CloneMap& map);
};

/// Something that happens, to which both data and code can listen: `"onClick": "Door:Open"` in a template,
/// `button->onClick.Add(this, &Panel::Close)` in code. Copying an object copies what the data bound.
template <class... Args>
class BoundEvent : public Event<Args...> {
	static_assert(sizeof...(Args) <= 1, "a call from data takes one argument at most");

public:
	BoundEvent() = default;
	BoundEvent(const BoundEvent& o) : Event<Args...>(), calls(o.calls) {}
	BoundEvent& operator=(const BoundEvent& o) {
		calls = o.calls;
		return *this;
	}

	void Raise(Args... args) const {
		Event<Args...>::Raise(args...);
		if (!calls.Empty()) calls.Invoke(AsArgument(args...));
	}
	void operator()(Args... args) const { Raise(args...); }

	Calls calls;

private:
	static Argument AsArgument() { return {}; }
	template <class A>
	static Argument AsArgument(const A& a) {
		if constexpr (std::is_same_v<A, bool> || std::is_same_v<A, std::string>)
			return a;
		else if constexpr (std::is_arithmetic_v<A> || std::is_enum_v<A>)
			return double(a);
		else
			return {};
	}
};
template <class... Args>
struct Value<BoundEvent<Args...>> {
	static void Read(BoundEvent<Args...>& v, const Json& j, Loading& in) { Value<Calls>::Read(v.calls, j, in); }
	static void Write(const BoundEvent<Args...>& v, Json& j) { Value<Calls>::Write(v.calls, j); }
	static void Remap(BoundEvent<Args...>& v, const CloneMap& map) { Value<Calls>::Remap(v.calls, map); }
};
