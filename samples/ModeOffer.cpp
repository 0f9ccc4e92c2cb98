#include "game/core/EventManager.h"
#include "game/core/SceneInstance.h"
#include "game/homebase/TriggerUI.h"
#include "game/homebase/rules/BuilderDataControl.h"

/// A circle of "samples/popups": it brings up the village's pop-up in a state in which no building shows it.
class ModeOffer : public Component {
	COMPONENT(ModeOffer, Component)
	using GameStatus = GameData::GameStatus;

	BuilderItemType building = BuilderItemType::None; // that the card tells of
	GameConstant::GameType gameType = GameConstant::GameType::None;
	GameStatus gameStatus = GameStatus::Unlocked;
	int cardNumber = 0; // its price, while it is locked
	float waitTime = 6; // s until one that waits is ready
	Ref<SceneObject> extraButton; // that the pop-up never shows by itself
	FIELDS(building, gameType, gameStatus, cardNumber, waitTime, extraButton)

	void Show() {
		TriggerUI& popup = *SceneInstance<TriggerUI>();
		const auto& item = BuilderDataControl::GetItemByKey(building);
		popup.GetComponent<PlaceCard>()->Tell(item.GetIconPath(), item.GetItemName(), item.GetItemDesc());
		bool isBought = gameStatus == GameStatus::Locked && GameData::Instance()->IsGameTypeUnlock(gameType);
		popup.Show(gameType, isBought ? GameStatus::Unlocked : gameStatus, cardNumber);
		if (extraButton) extraButton->SetActive(true);
		if (gameStatus == GameStatus::Wait) world->After(this, waitTime, [this] { EndWait(); });
	}
	void Hide() {
		world->tweens.Kill(this);
		SceneInstance<TriggerUI>()->Hide();
	}
	void EndWait() {
		GameData::Instance()->SetGameStatus(gameType, GameStatus::Unlocked);
		EventManager::TriggerEvent(GameConstant::EVENT_GAMESTATUS_CHANGE);
	}
	OPERATIONS(Show, Hide)
};
REGISTER_COMPONENT(ModeOffer)

/// Hands out cards, where a sample sells something.
class CardGift : public Component {
	COMPONENT(CardGift, Component)

	void Give(int cards) { GameData::Instance()->AddResourceByType(GameConstant::ResType::Card, cards); }
	OPERATIONS(Give)
};
REGISTER_COMPONENT(CardGift)
