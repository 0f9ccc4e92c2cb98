/*
 * Fills texts, icons, rows and buttons for widgets that may be filled again and again, so a
 * repeated call replaces what the one before set up. A text given as a function is also written
 * anew when the language changes.
 */
#include "game/ui/widgets/UiHelpers.h"

#include "engine/ui/Widgets.h"
#include "game/core/EventManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/store/rules/IapManager.h"

SceneObject* Ui::CanvasTop() { return World::Current()->FindObject("Common/CanvasTop"); }

void Ui::OfferReward(SceneObject* forAdvert, SceneObject* forVip, bool isOffered) {
	bool isVip = IapManager::Instance()->IsMasterUnlock();
	Show(forAdvert, isOffered && !isVip);
	Show(forVip, isOffered && isVip);
}

// Rows are added but never removed: a list of 2 asked for 5 gets 3 copies of its first row, and
// asked for 1 later it keeps all 5 with 4 switched off. Only the rows in use are returned.
std::vector<SceneObject*> Ui::ShowRows(SceneObject& list, size_t count) {
	if (list.Children().empty()) {
		LogError(list.Path() + ": a list needs a first row to copy");
		return {};
	}
	while (list.Children().size() < count) list.world->Instantiate(*list.Children().front(), {.parent = &list});
	std::vector<SceneObject*> rows = list.Children();
	for (size_t i = 0; i < rows.size(); i++) rows[i]->SetActive(i < count);
	rows.resize(count);
	return rows;
}

void Ui::SetIcon(Image* image, const std::string& path, const char* otherwise) {
	if (image) image->SetPicture(otherwise && !CurrentAssets().Exists(path) ? otherwise : path);
}
void Ui::SetText(Text* label, std::string text) {
	if (!label) return;
	// Without this, a function set earlier would write its old text over this one at the next
	// change of language.
	EventManager::StopListening(GameConstant::EVENT_SYSTEM_LANGUAGECHANGE, label);
	label->SetText(std::move(text));
}
void Ui::SetText(Text* label, std::function<std::string()> text) {
	if (!label) return;
	// This also ends the label's earlier listening, so just one function is left once the new one
	// is added.
	SetText(label, text());
	EventManager::StartListening(
	    GameConstant::EVENT_SYSTEM_LANGUAGECHANGE, label, [label, text = std::move(text)] { label->SetText(text()); });
}

void Ui::OnClick(Button* button, Object* owner, std::function<void()> action, float throttle) {
	if (!button) return;
	// The turn belongs to the button, not to the action: a click that refills its list doesn't open it again.
	std::string turn = "Button" + std::to_string(button->Id());
	// Removing the owner's earlier action first keeps one click from running two when a row is
	// filled again; other owners keep theirs.
	button->onClick.Remove(owner);
	button->onClick.Add(owner, [turn, throttle, action = std::move(action)] {
		if (TavroUtils::CanClick(turn, throttle)) action();
	});
}
