#pragma once
#include <cstddef>
#include <cstdint>
#include <type_traits>

/// A number that no other object ever gets; 0 before and after its life. The memory of objects stays
/// readable after their end, so that a Ref can ask for it.
struct Life {
	uint64_t id = 0;
};

/// What scene objects and components have in common.
class Object : private Life {
public:
	Object() = default;
	Object(const Object&) = delete;
	Object& operator=(const Object&) = delete;
	virtual ~Object() = default;

	uint64_t Id() const { return id; }

	static void* operator new(size_t size);
	static void* operator new(size_t, void* place) { return place; }
	static void operator delete(void* block, size_t size);

private:
	friend class World;
	friend class ObjectHeap;
	template <class T>
	friend class Ref;
};

/// Points to a scene object, a component or an interface of one, and reads as null once that is gone.
/// Everything that is kept longer than one call is kept in a Ref.
template <class T>
class Ref {
public:
	Ref() = default;
	Ref(std::nullptr_t) {}
	template <class U>
	    requires std::is_convertible_v<U*, T*>
	Ref(U* p) : p_(p) {
		if (!p) return;
		const Object* object;
		if constexpr (std::is_base_of_v<Object, std::remove_const_t<U>>)
			object = p;
		else
			object = dynamic_cast<const Object*>(p);
		life_ = object;
		id_ = life_ ? life_->id : 0;
	}
	template <class U>
	    requires std::is_convertible_v<U*, T*>
	Ref(const Ref<U>& o) : p_(o.Get()), life_(o.life_), id_(o.id_) {}

	T* Get() const { return id_ && life_->id == id_ ? p_ : nullptr; }
	T* operator->() const { return Get(); }
	T& operator*() const { return *Get(); }
	explicit operator bool() const { return Get() != nullptr; }
	operator T*() const { return Get(); }

	/// The target's number, also after its end; 0 for none. A key for maps that outlive their objects.
	uint64_t Id() const { return id_; }

private:
	template <class U>
	friend class Ref;
	T* p_ = nullptr;
	const Life* life_ = nullptr;
	uint64_t id_ = 0;
};
template <class T>
Ref(T*) -> Ref<T>;

/// A field that data has to bind, so that its class may use it unasked. A component that lacks one is left out, with a message.
template <class T>
class Needed : public Ref<T> {
public:
	using Ref<T>::Ref;
};

/// A field that may stay unbound in all content, since its class does without or finds one itself. `--check` names any other
/// reference that nothing binds.
template <class T>
class Optional : public Ref<T> {
public:
	using Ref<T>::Ref;
};
