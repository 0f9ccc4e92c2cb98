#pragma once
#include <functional>
#include <string>

#include "game/core/ResMgr.h"
#include "game/core/SceneInstance.h"

class Button;
class Image;
class Text;

/// What all panels do, done in one way. Widgets that a template lacks may be passed as null.
namespace Ui {

/// Where dialogs, toasts and tips open; null in a scene without one.
SceneObject* CanvasTop();

/// Puts a copy of a template below `parent` and hands its T to `fill`, once the template is loaded. Nothing happens
/// without a parent.
template <class T>
void Spawn(std::string_view path, SceneObject* parent, std::function<void(T&)> fill) {
	if (!parent) return;
	ResMgr::InstantiatePrefab(path, parent, [fill = std::move(fill)](SceneObject* made) {
		if (T* part = made ? made->GetInChildren<T>(true) : nullptr) fill(*part);
	});
}

/// The scene's panel of that class. Where the scene has none it is made from its template, switched off, on the top canvas.
template <class T>
T* Panel(std::string_view path) {
	if (T* there = SceneInstance<T>()) return there;
	SceneObject* made = World::Current()->Instantiate(path, {.parent = CanvasTop(), .inactive = true});
	return made ? made->GetComponent<T>() : nullptr;
}

/// Switches a part on or off.
inline void Show(SceneObject* part, bool on) {
	if (part) part->SetActive(on);
}
inline void ShowAll(const std::vector<Ref<SceneObject>>& parts, bool on) {
	for (auto& part : parts) Show(part, on);
}

/// Of the two buttons for an extra reward it shows the advert's, or the free one to who owns the Master Pack.
void OfferReward(SceneObject* forAdvert, SceneObject* forVip, bool isOffered = true);

/// Shows `count` rows as the children of `list` and returns them. Its first child is the template that further ones
/// are copied from; rows are kept from one filling to the next, and those that are left over are switched off.
std::vector<SceneObject*> ShowRows(SceneObject& list, size_t count);
/// A row for each item: `fill(row, item)`.
template <class Items, class Fill>
void FillList(SceneObject& list, const Items& items, Fill fill) {
	auto rows = ShowRows(list, std::size(items));
	auto item = std::begin(items);
	for (SceneObject* row : rows) fill(*row, *item++);
}

/// Shows the picture once it is loaded; the latest request wins. `otherwise` is for things of which only some have a picture.
void SetIcon(Image* image, const std::string& path, const char* otherwise = nullptr);
void SetText(Text* label, std::string text);
/// Writes what `text` says now, and again after each change of language. For all that can be seen beside the settings,
/// or is written once and shown for long.
void SetText(Text* label, std::function<std::string()> text);

/// What a button does for `owner`, in place of what it did for it before, so that rows can be filled again. A second
/// click within `throttle` real seconds is dropped.
void OnClick(Button* button, Object* owner, std::function<void()> action, float throttle = 0.3f);

} // namespace Ui
