#pragma once
#include "game/missions/rules/DailyBonusData.h"
#include "game/ui/widgets/PanelBase.h"

class DailyPanel;
class Image;
class ResPanel;
class Text;

/// One day's card of the login bonus.
class DailyItem : public Component {
	COMPONENT(DailyItem, Component)

public:
	void InitDailyItem(const DailyBonusData::DayBonusData& card, int dayInWeek);
	void InitDailyStatus(bool isToday, bool isGot);
	/// Pays only on its day, and once.
	void OnGetClick();
	OPERATIONS(OnGetClick)

private:
	Needed<SceneObject> canGetGo, cantGetGo, gotGo, vipGetGo;
	Needed<Image> itemIcon;
	Needed<Text> dayText, itemText;
	FIELDS(canGetGo, cantGetGo, gotGo, vipGetGo, itemIcon, dayText, itemText)

	int dayInWeek_ = 0;
};

/// The seven cards of the week. Owners of the master package get resources twice, and some on top of a skin.
class DailyPanel : public ModalPanel {
	COMPONENT(DailyPanel, ModalPanel)

public:
	static void OpenDailyPanel();
	/// Another day or purchase may have changed the cards.
	void Refresh() {
		if (IsOpen()) ShowCards();
	}
	/// Pays the card of that day if it is today's and not taken yet; its icons fly from `cardPlace`.
	void GetDailyBonus(int dayInWeek, Vec3 cardPlace);
	void OnVipClick();
	OPERATIONS(OnVipClick)

private:
	std::vector<Ref<DailyItem>> dailyItemList;
	Needed<Image> specialIcon; // the week's skin
	Needed<ResPanel> resPanel;
	FIELDS(dailyItemList, specialIcon, resPanel)

	void OnCreate() override;
	void OnOpen() override { ShowCards(); }
	void ShowCards();
};

/// Opens the login bonus, from the second main stage on. Its dot shows while today's card waits.
class DailyBtn : public Component {
	COMPONENT(DailyBtn, Component)

public:
	void RefreshRedDot();

private:
	Needed<SceneObject> redDotGo;
	FIELDS(redDotGo)

	void OnStart() override;
};
