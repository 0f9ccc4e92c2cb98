#pragma once
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/ui/widgets/FlyTipPanel.h"

class Image;

/// Pays and announces what the first defeat of a zone's boss at a difficulty brings.
class FirstKillResTipPanel : public PassingTip {
	COMPONENT(FirstKillResTipPanel, PassingTip)

public:
	/// The reward is the player's when this returns, whether or not it can be shown.
	static void ShowFirstKillPanel(int difficultPoint, int zone);

private:
	Ref<Text> descText, difficultPointText;
	Ref<Image> resIconImg;
	FIELDS(descText, difficultPointText, resIconImg)
};

/// Tells that something that was built at home has just paid off.
class GiftResTipPanel : public PassingTip {
	COMPONENT(GiftResTipPanel, PassingTip)

public:
	static void ShowGift(BuilderItemType type, const std::string& value);

private:
	Ref<Text> nameText, descText;
	Ref<Image> iconImg;
	FIELDS(nameText, descText, iconImg)
};

/// Names the song that the soul singer has begun.
class SoulSingerTipPanel : public PassingTip {
	COMPONENT(SoulSingerTipPanel, PassingTip)

public:
	static void ShowSoulBuff(const std::string& buffKey);

private:
	Ref<Text> nameText, descText;
	FIELDS(nameText, descText)
};

/// Tells of tokens of the limited event: found in a fight, or earned by the day's first run.
class TokenResTipPanel : public PassingTip {
	COMPONENT(TokenResTipPanel, PassingTip)

public:
	static void ShowBattleToken(int tokens);
	static void ShowMainTaskReward();
	static void ShowPotatoTaskReward();

private:
	static void Show(bool inBattle, const char* textKey, int tokens);

	Needed<SceneObject> battleLayerGo, taskLayerGo;
	Ref<Text> battleDescText, taskDescText;
	FIELDS(battleLayerGo, taskLayerGo, battleDescText, taskDescText)
};
