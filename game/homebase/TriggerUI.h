#pragma once
#include "engine/core/World.h"
#include "game/data/GameData.h"

class Animator;
class Button;
class Image;
class Text;

/// The card that comes up while the player stands before a building: what it is, and its buttons. Its clip switches it on
/// and off, so that no key reaches a button that is out of sight.
class PlaceCard : public Component {
	COMPONENT(PlaceCard, Component)

public:
	void Tell(const std::string& iconPath, std::string name, std::string desc);

private:
	Needed<SceneObject> card;
	Needed<Image> icon;
	Needed<Text> nameText, descText;
	FIELDS(card, icon, nameText, descText)
	void ShowCard(bool shown) { card->SetActive(shown); }
	OPERATIONS(ShowCard)

	void OnCreate() override;
};

/// The one pop-up of all buildings that open a mode. It offers what the mode allows as it stands: to play, to wait, to buy it.
class TriggerUI : public Component {
	COMPONENT(TriggerUI, Component)

public:
	/// `cardNumber`: what a locked mode costs.
	void Show(GameConstant::GameType gameType, GameData::GameStatus gameStatus, int cardNumber);
	void Hide();
	void CheckUpgradeStatus(GameConstant::GameType gameType);

private:
	Needed<Animator> animator;
	Needed<Button> fightBtn, easyFightBtn, waitBtn, rewardBtn, buyBtn, trainBtn, shopBtn, upgradeBtn, rankBtn;
	Needed<Text> diamondNumberText, upgradePriceText;
	Needed<SceneObject> diamondIconGo, freeUnlockTextGo, unlockTextGo;
	Ref<SceneObject> shopUIGO;
	int needCardNumber = 0; // for the farm building's next level
	FIELDS(animator, fightBtn, easyFightBtn, waitBtn, rewardBtn, buyBtn, trainBtn, shopBtn, upgradeBtn, rankBtn,
	    diamondNumberText, upgradePriceText, diamondIconGo, freeUnlockTextGo, unlockTextGo, shopUIGO, needCardNumber)

	void OnCreate() override;
	void ShowButtons();
	void PlayModeSound();
	void OnFightClick();
	void OnEasyFightClick();
	void OnWaitClick();
	void OnRewardClick();
	void OnBuyClick();
	void OnTrainClick();
	void OnShopClick();
	void OnUpgradeClick();
	void OnStatusChange();

	GameConstant::GameType gameType_ = GameConstant::GameType::None;
	GameData::GameStatus gameStatus_ = GameData::GameStatus::None;
	int cardNumber_ = 0;
	bool isShow_ = false;
	double soundTriggerTime_ = -1; // real s
};
