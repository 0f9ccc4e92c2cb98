#pragma once
#include "engine/core/World.h"

class Button;
class Image;
class Text;

/// The packs of resources. Names are keys of their table.
ENUM(ResIapType, card0, card1, card2, card3, card4, card5, diamond1, diamond2, diamond3, coin1, coin2, coin3, screw1, screw2,
    screw3)

/// One pack of resources: bought, exchanged for cards, or free once a day and then for an advert every five minutes.
/// The save has one counter and one timer, so only one pack can be of the last kind.
class IapResBtn : public Component {
	COMPONENT(IapResBtn, Component)

public:
	void OnIapBuyClick();
	void OnExchangeClick();
	void OnFreeClick();
	void OnRewardClick();
	OPERATIONS(OnIapBuyClick, OnExchangeClick, OnFreeClick, OnRewardClick)

private:
	ResIapType resIapType = ResIapType::card0;
	int needWaitTime = 300; // s between two adverts
	Needed<Image> resIcon;
	Needed<Text> resNumberText, iapPriceText, exchangePriceText, waitTimeText;
	Needed<SceneObject> iapBtnGo, exchangeBtnGo, freeBtnGo, rewardBtnGo, waitGo;
	FIELDS(resIapType, needWaitTime, resIcon, resNumberText, iapPriceText, exchangePriceText, waitTimeText, iapBtnGo,
	    exchangeBtnGo, freeBtnGo, rewardBtnGo, waitGo)

	void OnCreate() override;
	void OnEnable() override;
	/// The price in money, as the store gives it by now.
	void UpdateText();
	void UpdateExchangePrice();
	/// Shows which of the free button, the advert and the wait has its turn.
	void InitRewardBtn();
	Task UpdateWaitTime();
	double LeftWaitTime() const; // s
};
