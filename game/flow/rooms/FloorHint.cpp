#include "engine/anim/Animator.h"
#include "engine/core/World.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/ui/widgets/LanguageAdapters.h"

/// A hint on a room's floor. It goes when it was followed, or had time to be read, and doesn't come again.
class FloorHint : public Component {
	COMPONENT(FloorHint, Component)

	float readingTime = 7; // s of play
	bool untilSwallowed = false; // the player has shown that he can
	FIELDS(readingTime, untilSwallowed)

	void OnStart() override;
	void OnUpdate(float dt) override;
	bool IsDone() const;
	std::string SavedAs() const {
		auto* words = object->GetInChildren<TextLanguageAdapter>(true);
		return "FloorHint:" + (words ? words->key.name : object->Name());
	}

	float shownFor_ = 0; // s
	bool isGone_ = false;
};
REGISTER_COMPONENT(FloorHint)

void FloorHint::OnStart() {
	if (GamePlayerPrefs::GetInt(SavedAs(), 0)) object->SetActive(false);
}

bool FloorHint::IsDone() const {
	if (!untilSwallowed) return shownFor_ > readingTime;
	auto* party = PlayerContainer::Instance();
	return party && party->IsControlled();
}

void FloorHint::OnUpdate(float dt) {
	if (isGone_ || !GameManager::IsRunning()) return;
	shownFor_ += dt;
	if (!IsDone()) return;
	isGone_ = true;
	GamePlayerPrefs::SetInt(SavedAs(), 1);
	if (auto* animator = object->GetComponent<Animator>()) animator->SetTrigger("t_hide");
}
