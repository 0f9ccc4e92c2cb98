#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Math.h"
#include "engine/core/Prefetch.h"

/// A thing in a scene: a name, a place, children, and the components that make it act.
class alignas(CacheLine) SceneObject : public Object {
public:
	World* const world;

	const std::string& Name() const { return name_; }
	void SetName(std::string name) { name_ = std::move(name); }
	int Layer() const { return layer_; }
	void SetLayer(int layer, bool withChildren = false);

	/// Its own switch; it is active only while all its parents are too.
	bool IsActiveSelf() const { return activeSelf_; }
	bool IsActive() const { return active_; }
	/// Runs the callbacks of the whole subtree inside the call.
	void SetActive(bool active);

	// --- Family
	SceneObject* Parent() const { return parent_; }
	const std::vector<SceneObject*>& Children() const { return children_; }
	void SetParent(SceneObject* parent, bool keepPlace = true);
	/// Its place among its siblings; the last child is drawn on top in an interface.
	void SetSiblingIndex(int index);
	int SiblingIndex() const;
	bool IsChildOf(const SceneObject* other) const; // also true for itself
	SceneObject* Root();
	/// A descendant by path: "Body/Muzzle". Null when there is none.
	SceneObject* Find(std::string_view path) const;
	/// A descendant by name at any depth; a child comes before the children of another.
	SceneObject* FindDeep(std::string_view name) const;
	std::string Path() const;

	// --- Place. Setting the world place of a child changes its local one.
	Vec3 LocalPosition() const { return localPosition_; }
	Quat LocalRotation() const { return localRotation_; }
	Vec3 LocalScale() const { return localScale_; }
	void SetLocalPosition(Vec3 p);
	void SetLocalRotation(Quat r);
	void SetLocalScale(Vec3 s);
	/// All three at once.
	void SetLocalPlace(Vec3 position, Quat rotation, Vec3 scale);
	Vec3 Position() const;
	Quat Rotation() const;
	Vec3 WorldScale() const;
	void SetPosition(Vec3 p);
	void SetRotation(Quat r);
	void SetPose(const Pose& pose);
	Vec3 Forward() const { return Rotation() * ::Forward; }
	Vec3 Right() const { return Rotation() * ::Right; }
	Vec3 Up() const { return Rotation() * ::Up; }
	void LookAt(Vec3 point);
	const Mat4& Matrix() const;
	Vec3 ToWorld(Vec3 localPoint) const;
	Vec3 ToLocal(Vec3 worldPoint) const;
	/// Changes whenever its world place does.
	unsigned PlaceVersion() const {
		if (!matrixFresh_) Matrix();
		return placeVersion_;
	}
	/// While somebody watches, the object is entered in `World::EachMovedObject`'s list at each change of its place or layer.
	void WatchPlace(bool on);

	// --- Components. T may be a component class or an interface.
	template <class T>
	T* GetComponent() const {
		for (Component* c : components_)
			if (T* t = As<T>(c)) return t;
		return nullptr;
	}
	/// The first on this object or below it.
	template <class T>
	T* GetInChildren(bool withInactive = false) const {
		if (!active_ && !withInactive) return nullptr;
		if (T* t = GetComponent<T>()) return t;
		for (SceneObject* child : children_)
			if (T* t = child->GetInChildren<T>(withInactive)) return t;
		return nullptr;
	}
	template <class T>
	std::vector<T*> GetAllInChildren(bool withInactive = false) const {
		std::vector<T*> all;
		CollectInChildren(all, withInactive);
		return all;
	}
	/// The first on this object or above it.
	template <class T>
	T* GetInParents() const {
		for (const SceneObject* o = this; o; o = o->parent_)
			if (T* t = o->GetComponent<T>()) return t;
		return nullptr;
	}
	/// Creation and enabling run inside the call when the object is active, else at its first activation.
	template <class T>
	T* AddComponent() {
		return static_cast<T*>(AddComponent(T::StaticType()));
	}
	Component* AddComponent(const TypeInfo& type);
	const std::vector<Component*>& Components() const { return components_; }

	template <class T>
	static T* As(Component* c) {
		if constexpr (std::is_base_of_v<Component, T>)
			return c->Type().Is(T::StaticType()) ? static_cast<T*>(c) : nullptr;
		else
			return dynamic_cast<T*>(c);
	}

private:
	friend class World;
	friend class Component;
	friend class TreeBuilder;
	friend class TreeCopier;
	explicit SceneObject(World* w) : world(w) {}
	template <class T>
	void CollectInChildren(std::vector<T*>& all, bool withInactive) const {
		if (!active_ && !withInactive) return;
		for (Component* c : components_)
			if (T* t = As<T>(c)) all.push_back(t);
		for (SceneObject* child : children_) child->CollectInChildren(all, withInactive);
	}
	void PlaceChanged();
	void NotePlace();
	void Detach();
	std::vector<SceneObject*>& Siblings() const;

	// In the order of need: a walk up the tree reads the first 64 bytes, a walk down the next 64 too.
	SceneObject* parent_ = nullptr;
	Quat localRotation_ = NoRotation;
	unsigned placeVersion_ = 0;
	mutable bool matrixFresh_ = true;
	bool activeSelf_ = true, active_ = false;
	bool isPrototype_ = false, ending_ = false;
	int8_t layer_ = 0, placeWatchers_ = 0;
	bool placeNoted_ = false;
	std::vector<SceneObject*> children_;
	std::vector<Component*> components_;
	Vec3 localPosition_{0, 0, 0};
	Vec3 localScale_{1, 1, 1};
	mutable Mat4 matrix_{1};
	std::string name_;
	int rootSlot_ = -1; // its place among the world's roots
	int scene_ = 0; // which loaded scene it belongs to; -1 outlives them all
};

template <class T>
T* Component::GetComponent() const {
	return object->GetComponent<T>();
}
