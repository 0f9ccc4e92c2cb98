/*
 * Spawns the popups that tell of gains and fills their labels and icons. FirstKillResTipPanel also
 * pays its reward; the others just announce. The callers pass keys or amounts, and the texts come
 * from StringTemplate or the built item when the popup is spawned.
 */
#include "game/ui/widgets/GainPopups.h"

#include "engine/ui/Graphic.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/TokenConfig.h"
#include "game/data/tables/StageTables.h"
#include "game/data/tables/StringTemplate.h"
#include "game/ui/widgets/ResFlyTip.h"
#include "game/ui/widgets/ResLook.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(FirstKillResTipPanel)
REGISTER_COMPONENT(GiftResTipPanel)
REGISTER_COMPONENT(SoulSingerTipPanel)
REGISTER_COMPONENT(TokenResTipPanel)

/// A key without a text leaves what the template says.
static void Write(Text* label, const std::string& key, const std::vector<TextValue>& values = {}) {
	// Placeholders such as {0} are filled from the values in their order.
	if (auto row = StringTemplate::Tem(key)) Ui::SetText(label, FillText(row->text, values));
}

void FirstKillResTipPanel::ShowFirstKillPanel(int difficultPoint, int zone) {
	// The table's key joins both numbers: difficulty 3 in zone 2 looks up "3:2". Without such a
	// row nothing is paid and nothing is shown.
	auto reward = PressureRewardsTemplate::Tem(FillText("{0}:{1}", {difficultPoint, zone}));
	if (!reward) return;
	GameConstant::ResType type = reward->resType;
	int amount = reward->ResNumber;
	// Paid before the popup is spawned, so the payment doesn't hang on the popup's template.
	GameData::Instance()->AddResourceByType(type, amount);
	ResFlyTip::AddResTip(type, amount);
	Ui::Spawn<FirstKillResTipPanel>("UI/Prefabs/FirstKillResTipPanel", Ui::CanvasTop(), [=](auto& popup) {
		Ui::SetIcon(popup.resIconImg, ResLook::Of(type).Icon());
		// The sentence depends on the kind of resource; in it {0} is the amount and {1} the
		// difficulty.
		Ui::SetText(popup.descText, FillText(StringTemplate::TextOf("FirstKillTip:" + ToText(type)), {amount, difficultPoint}));
		Ui::SetText(popup.difficultPointText, std::to_string(difficultPoint));
	});
}

// The item type supplies name, icon and sentence; the value goes into the sentence about its use.
void GiftResTipPanel::ShowGift(BuilderItemType type, const std::string& value) {
	Ui::Spawn<GiftResTipPanel>("UI/Prefabs/GiftResTipPanel", Ui::CanvasTop(), [=](auto& popup) {
		auto& built = BuilderDataControl::GetItemByKey(type);
		Ui::SetText(popup.nameText, built.GetItemName());
		Ui::SetText(popup.descText, built.GetUseTip(value));
		Ui::SetIcon(popup.iconImg, built.GetIconPath(), "UI/Icons/Home");
	});
}

// One key gives two texts: "SoulSingerName:" plus the key for the name, "SoulSinger:" plus the key
// for the description.
void SoulSingerTipPanel::ShowSoulBuff(const std::string& buffKey) {
	Ui::Spawn<SoulSingerTipPanel>("UI/Prefabs/SoulSingerTipPanel", Ui::CanvasTop(), [=](auto& popup) {
		Write(popup.nameText, "SoulSingerName:" + buffKey);
		Write(popup.descText, "SoulSinger:" + buffKey);
	});
}

void TokenResTipPanel::ShowBattleToken(int tokens) { Show(true, "@TokenTipsPanel:BattleLayerDesc", tokens); }
/// As many as were paid; the day's limit may have cut the usual number.
static int TokenBonus(int usual) { return GamePlayerPrefs::GetInt("TokenBonus", usual); }
// The configured drop counts just when no "TokenBonus" is saved. With 20 configured and 12 saved,
// the popup says 12. So the bonus must be saved before this is called.
void TokenResTipPanel::ShowMainTaskReward() {
	Show(false, "@TokenTipsPanel:MainTaskDesc", TokenBonus(TokenConfig::Instance()->FirstMainStagePassDrop));
}
void TokenResTipPanel::ShowPotatoTaskReward() {
	Show(false, "@TokenTipsPanel:EndlessTaskDesc", TokenBonus(TokenConfig::Instance()->FirstPotatoStagePassDrop));
}
// One template serves both occasions: it has a layer for battle and one for tasks. Just the chosen
// layer is switched on, and the text goes to that layer's label.
void TokenResTipPanel::Show(bool inBattle, const char* textKey, int tokens) {
	Ui::Spawn<TokenResTipPanel>("UI/Prefabs/TokenTipsPanel", Ui::CanvasTop(), [=](auto& popup) {
		if (popup.battleLayerGo) popup.battleLayerGo->SetActive(inBattle);
		if (popup.taskLayerGo) popup.taskLayerGo->SetActive(!inBattle);
		Write(inBattle ? popup.battleDescText : popup.taskDescText, textKey, {tokens});
	});
}
