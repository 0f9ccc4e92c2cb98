#pragma once
#include "game/data/tables/EconomyTables.h"
#include "game/ui/widgets/PanelBase.h"

class Animator;
class Button;
class Image;
class Text;

/// One talent's cell. A tap on one that is learned explains it.
class TalentItem : public Component {
	COMPONENT(TalentItem, Component)

public:
	void LoadData(TalentUnlockTemplate::Row row);
	void UpdateData();
	/// It has grown, and hops.
	void TweenUpdateData();
	/// The roulette's light.
	void SetLight(bool on) { go_Light->SetActive(on); }
	const TalentUnlockTemplate::Row& Talent() const { return talent_; }
	/// What the talent gives now.
	std::string Description() const;

private:
	Needed<Button> btn_self;
	Needed<Text> tx_level, tx_name;
	Needed<Image> img_Icon, img_Bg, img_Lock;
	Needed<SceneObject> go_lock, go_unlock, go_Light;
	Needed<Animator> an_self;
	FIELDS(btn_self, tx_level, tx_name, img_Icon, img_Bg, img_Lock, go_lock, go_unlock, go_Light, an_self)

	void OnCreate() override;
	void OnClickSelf();

	TalentUnlockTemplate::Row talent_;
};

/// Presents the talent that has grown.
class TalentChoose : public ModalPanel {
	COMPONENT(TalentChoose, ModalPanel)

public:
	void UpdateShow(TalentUnlockTemplate::Row row);

private:
	Needed<TalentItem> talentItem;
	Needed<Text> tx_data;
	FIELDS(talentItem, tx_data)

	void OnClose() override;
};

/// Sells talent levels for cards. A level is drawn and kept at the click; the roulette only reveals it.
class TalentPanel : public ModalPanel {
	COMPONENT(TalentPanel, ModalPanel)

	Needed<Button> btn_levelUp, btn_back;
	Needed<Text> tx_count, tx_price;
	Needed<TalentItem> talentItem; // copied for each talent
	Needed<TalentChoose> talentChoose;
	Needed<SceneObject> go_MaxLevel; // in the button's place when all are learned in full
	FIELDS(btn_levelUp, btn_back, tx_count, tx_price, talentItem, talentChoose, go_MaxLevel)

	void OnCreate() override;
	void OnEnable() override;
	void UpdateData();
	void OnClickLevelUp();
	Task LevelUpTween(TalentType drawn);
	void Light(const TalentItem* cell);

	std::vector<Ref<TalentItem>> cells_;
	bool isRolling_ = false;
};

/// The dot that says a talent level can be paid for.
class TalentBtn : public Component {
	COMPONENT(TalentBtn, Component)

	Needed<SceneObject> go_RedDot;
	FIELDS(go_RedDot)

	void OnStart() override;
	void OnResUpdate();
};

/// Hides the way to the talents until enough main stages are unlocked.
class TalentBtnUnlock : public Component {
	COMPONENT(TalentBtnUnlock, Component)
	void OnStart() override;
};
