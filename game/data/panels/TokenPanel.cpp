/*
 * Shows the tokens won today against the day's limit, in a collapsed, an expanded or an offline
 * look. OnStart decides whether the panel stays at all, RefreshState picks the look from the saved
 * day, and RefreshNumber alone follows token changes and purchases. Reconnecting fetches the
 * network time, tries to begin the day again and then goes through RefreshState too.
 */
#include "game/data/panels/TokenPanel.h"

#include "engine/ui/Widgets.h"
#include "game/core/EventManager.h"
#include "game/core/util/DateUtils.h"
#include "game/data/TokenConfig.h"
#include "game/data/tables/StringTemplate.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/store/rules/IapManager.h"
#include "game/ui/widgets/FlyTipPanel.h"

using namespace GameConstant;

REGISTER_COMPONENT(TokenPanel)

void TokenPanel::OnCreate() {
	reconnectBtn->onClick.Add(this, [this] { Run(OnReconnectBtnClick()); });
	collapseBtn->onClick.Add(this, [this] { ShowLook(collapseLayerGo); });
	expandBtn->onClick.Add(this, [this] { ShowLook(expandLayerGo); });
	EventManager::StartListening(EVENT_RESOURCE_UPDATE_BYTYPE, this, [this](ResType changed) {
		if (changed == ResType::Token) RefreshNumber();
	});
	RefreshNumber(); // asks for the tuning, which so hears of a purchase before this panel does
	IapManager::Instance()->OnIapStatusChanged.Add(this, &TokenPanel::RefreshNumber);
}

void TokenPanel::OnStart() {
	bool isAtHome = world->ActiveScene() == SCENE_MAINBASE;
	// Must come before the checks below, which read the day that it begins. Away from home a day
	// is only continued.
	if (isAtHome) TokenGameData::InitTokenGameDataByDay();
	bool hasMachine = BuilderGameData::Instance().IsUnlocked(BuilderItemType::BuildingGotcha);
	if (!hasMachine || (!isAtHome && !TokenGameData::Instance().isInit)) return world->Destroy(object); // others show and hide it
	RefreshState();
}

void TokenPanel::RefreshState() {
	const TokenGameData& day = TokenGameData::Instance();
	// Not running has two meanings: with isEventClose the event is over and the panel goes;
	// without it the day couldn't begin, and the offline look offers a retry.
	if (!day.isInit && day.isEventClose) return world->Destroy(object);
	// A running day keeps the expanded look if it is open, so a refresh doesn't fold it up.
	if (!day.isInit || !expandLayerGo->IsActive()) ShowLook(day.isInit ? collapseLayerGo.Get() : noNetworkGo.Get());
	mainStageRewardGetGo->SetActive(day.isGetMainStageReward);
	RefreshNumber();
}

void TokenPanel::RefreshNumber() {
	const TokenConfig* config = TokenConfig::Instance();
	// Two texts each for the earned number and the limit, kept equal so that switching looks needs
	// no refresh.
	for (Text* earned : {getNumberText.Get(), getNumberText2.Get()})
		earned->SetText(std::to_string(TokenGameData::GetTotalDrops()));
	for (Text* limit : {totalNumberText.Get(), totalNumberText2.Get()}) limit->SetText(std::to_string(config->OneDayMaxLimit));
	mainStageRewardNumber->SetText(std::to_string(config->FirstMainStagePassDrop));
}

void TokenPanel::ShowLook(const SceneObject* look) {
	for (SceneObject* layer : {collapseLayerGo.Get(), expandLayerGo.Get(), noNetworkGo.Get()}) layer->SetActive(layer == look);
}

Task TokenPanel::OnReconnectBtnClick() {
	if (DateUtils::IsGettingTime()) FlyTipPanel::ShowFlyTipSmall(StringTemplate::TextOf("TokenPanel:Refreshing"));
	DateUtils::RefreshNetworkTime();
	// The day can begin only with a finished answer, so the retry waits for success or failure
	// alike.
	co_await Until([] { return !DateUtils::IsGettingTime(); });
	TokenGameData::InitTokenGameDataByDay();
	const TokenGameData& day = TokenGameData::Instance();
	if (!day.isInit && !day.isEventClose) FlyTipPanel::ShowFlyTipSmall(StringTemplate::TextOf("TokenPanel:Offline"));
	// Comes last, since it may destroy the panel when the event turns out to be over.
	RefreshState();
}
