/*
 * Keeps the tree of scene objects and works out where they stand in the world. Local position,
 * rotation and scale are stored; the world matrix is made from them on demand, parents first, and
 * cached. A change of place goes through PlaceChanged, which marks the cached matrices of the
 * subtree as out of date and enters watched objects in the world's list. A change of family starts
 * with Detach, which finds the old siblings by parent_ and so has to run before that is set anew.
 */
#include "engine/core/SceneObject.h"

#include <algorithm>

#include "engine/core/World.h"

void SceneObject::SetLayer(int layer, bool withChildren) {
	layer_ = int8_t(layer);
	NotePlace();
	if (withChildren)
		for (SceneObject* c : children_) c->SetLayer(layer, true);
}

void SceneObject::SetActive(bool active) {
	if (activeSelf_ == active) return;
	activeSelf_ = active;
	world->ActiveChanged(*this);
}

std::vector<SceneObject*>& SceneObject::Siblings() const { return parent_ ? parent_->children_ : world->TidyRoots(); }

void SceneObject::Detach() {
	if (!parent_) return world->RemoveRoot(*this);
	auto& siblings = parent_->children_;
	// From both ends: mostly the youngest goes, or, among shots and what waits in a pool, one of the oldest.
	for (auto first = siblings.begin(), last = siblings.end(); first < last; ++first) {
		if (*--last == this) return void(siblings.erase(last));
		if (*first == this) return void(siblings.erase(first));
	}
}

void SceneObject::SetParent(SceneObject* parent, bool keepPlace) {
	if (parent == parent_) return;
	if (parent && parent->IsChildOf(this)) return LogError(Path() + " can't become a child of its own child");
	// Pose and scene are read while the old parent is still set. The scale isn't part of the pose,
	// so leaving a scaled parent changes the object's size even with keepPlace.
	Pose pose{Position(), Rotation()};
	if (!parent) scene_ = Root()->scene_ < 0 ? world->currentScene_ : Root()->scene_; // only the family outlives scenes
	Detach();
	parent_ = parent;
	if (parent)
		parent->children_.push_back(this);
	else
		world->AddRoot(*this);
	if (active_) world->familyVersion_++; // what comes from a pool or goes there is switched off
	if (keepPlace) SetPose(pose);
	PlaceChanged();
	world->ActiveChanged(*this);
}

int SceneObject::SiblingIndex() const {
	auto& siblings = Siblings();
	return int(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}
void SceneObject::SetSiblingIndex(int index) {
	Detach();
	auto& siblings = Siblings();
	// The index counts among the others, as the object has been taken out already: moving A to 2
	// in A B C gives B C A. Anything beyond the ends is clamped.
	siblings.insert(siblings.begin() + std::clamp(index, 0, int(siblings.size())), this);
	if (!parent_) world->NumberRoots();
}
bool SceneObject::IsChildOf(const SceneObject* other) const {
	for (const SceneObject* o = this; o; o = o->parent_)
		if (o == other) return true;
	return false;
}
SceneObject* SceneObject::Root() {
	SceneObject* o = this;
	while (o->parent_) o = o->parent_;
	return o;
}

SceneObject* SceneObject::Find(std::string_view path) const {
	// For "Body/Muzzle" slash is 4, and "Muzzle" is then sought below "Body". If the first "Body"
	// has none, the next child of that name is tried.
	size_t slash = std::min(path.find('/'), path.size());
	for (SceneObject* c : children_)
		if (c->name_ == path.substr(0, slash)) {
			if (slash == path.size()) return c;
			if (SceneObject* found = c->Find(path.substr(slash + 1))) return found;
		}
	return nullptr;
}
SceneObject* SceneObject::FindDeep(std::string_view name) const {
	for (SceneObject* c : children_)
		if (c->name_ == name) return c;
	for (SceneObject* c : children_)
		if (SceneObject* found = c->FindDeep(name)) return found;
	return nullptr;
}
std::string SceneObject::Path() const { return parent_ ? parent_->Path() + "/" + name_ : name_; }

// ---- Place

void SceneObject::NotePlace() {
	placeVersion_++;
	// placeNoted_ keeps an object from being entered again while it is still marked as listed.
	if (!placeWatchers_ || placeNoted_) return;
	placeNoted_ = true;
	world->movedObjects_.push_back(this);
}
void SceneObject::WatchPlace(bool on) {
	placeWatchers_ = int8_t(placeWatchers_ + (on ? 1 : -1));
	// PlaceChanged stops at a matrix that is out of date, so without a fresh one the next move
	// would go unheard.
	if (on) Matrix();
}
/// Whoever wants to hear of changes has asked for the matrix. So where that is still out of date, this object
/// and all below it have been told already.
void SceneObject::PlaceChanged() {
	if (!matrixFresh_) return;
	NotePlace();
	matrixFresh_ = false;
	// Matrix() refreshes the parents before the child, so stopping at an object that is out of
	// date misses no fresh one below it.
	for (SceneObject* c : children_) c->PlaceChanged();
}
void SceneObject::SetLocalPosition(Vec3 p) {
	localPosition_ = p;
	PlaceChanged();
}
void SceneObject::SetLocalRotation(Quat r) {
	localRotation_ = r;
	PlaceChanged();
}
void SceneObject::SetLocalScale(Vec3 s) {
	localScale_ = s;
	PlaceChanged();
}
void SceneObject::SetLocalPlace(Vec3 position, Quat rotation, Vec3 scale) {
	localPosition_ = position;
	localRotation_ = rotation;
	localScale_ = scale;
	PlaceChanged();
}
const Mat4& SceneObject::Matrix() const {
	if (matrixFresh_) return matrix_;
	Mat4 m = glm::mat4_cast(localRotation_);
	m[0] *= localScale_.x;
	m[1] *= localScale_.y;
	m[2] *= localScale_.z;
	m[3] = Vec4(localPosition_, 1);
	// The local matrix scales first, then turns, then moves. With an unturned, unscaled parent at
	// (1, 0, 0) and a local position of (0, 2, 0), the last column becomes (1, 2, 0, 1).
	matrix_ = parent_ ? parent_->Matrix() * m : m;
	matrixFresh_ = true;
	return matrix_;
}
Vec3 SceneObject::Position() const { return parent_ ? Vec3(Matrix()[3]) : localPosition_; }
Quat SceneObject::Rotation() const { return parent_ ? parent_->Rotation() * localRotation_ : localRotation_; }
Vec3 SceneObject::WorldScale() const { return parent_ ? parent_->WorldScale() * localScale_ : localScale_; }
void SceneObject::SetPosition(Vec3 p) { SetLocalPosition(parent_ ? parent_->ToLocal(p) : p); }
// The conjugate undoes the parent's rotation only for quaternions of unit length.
void SceneObject::SetRotation(Quat r) { SetLocalRotation(parent_ ? glm::conjugate(parent_->Rotation()) * r : r); }
void SceneObject::SetPose(const Pose& pose) {
	localPosition_ = parent_ ? parent_->ToLocal(pose.position) : pose.position;
	localRotation_ = parent_ ? glm::conjugate(parent_->Rotation()) * pose.rotation : pose.rotation;
	PlaceChanged();
}
void SceneObject::LookAt(Vec3 point) {
	if (point != Position()) SetRotation(LookRotation(point - Position()));
}
Vec3 SceneObject::ToWorld(Vec3 p) const { return Vec3(Matrix() * Vec4(p, 1)); }
Vec3 SceneObject::ToLocal(Vec3 p) const {
	// Every move of a child comes here: solving for the one point is much cheaper than inverting the matrix.
	const Mat4& m = Matrix();
	// Cramer's rule on the three axes of the matrix. With scale 2 and origin (1, 0, 0), the point
	// (5, 0, 0) gives way (4, 0, 0) and yz (4, 0, 0), so x is 16 / 8 = 2. The divisor is the
	// determinant, so no axis may be scaled to zero.
	Vec3 x(m[0]), y(m[1]), z(m[2]), way = p - Vec3(m[3]), yz = glm::cross(y, z), across = glm::cross(x, way);
	return Vec3(glm::dot(way, yz), glm::dot(z, across), -glm::dot(y, across)) / glm::dot(x, yz);
}

Component* SceneObject::AddComponent(const TypeInfo& type) {
	if (!type.make) {
		LogError(name_ + ": " + type.name + " can't be added: it is only a base");
		return nullptr;
	}
	Component* c = world->NewComponent(*this, type);
	if (active_) {
		world->Create(*c);
		world->SwitchOn(*c);
	}
	return c;
}
