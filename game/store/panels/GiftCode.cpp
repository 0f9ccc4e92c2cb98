#include "game/store/panels/GiftCode.h"

#include "engine/core/JsonValue.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Widgets.h"
#include "game/core/GameApplication.h"
#include "game/core/SceneInstance.h"
#include "game/core/bridge/OpenGiftCodes.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/ResCounters.h"
#include "game/ui/widgets/ResLook.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(GiftCodePanel)
REGISTER_COMPONENT(GiftCodeDesk)
REGISTER_COMPONENT(GiftCodeBtn)
REGISTER_COMPONENT(GiftCodeReminder)

using GameConstant::ResType;

// ---- The rewards

static std::optional<SkinType> SkinTypeOf(ResType type) {
	if (type == ResType::Skin) return SkinType::Slime;
	if (type == ResType::Wing) return SkinType::Wing;
	return {};
}

void GiftCodePanel::ShowGiftCode(const std::vector<GiftReward>& rewards) {
	Ui::Spawn<GiftCodePanel>("UI/Prefabs/Setting/GiftCodePanel", Ui::CanvasTop(),
	    [rewards](GiftCodePanel& panel) { panel.ShowGiftCodePanel(rewards); });
}
void GiftCodePanel::ShowGiftCodePanel(const std::vector<GiftReward>& rewards) {
	Show();
	if (!resItemPrefab) return;
	for (const GiftReward& reward : rewards) {
		auto* line = world->Instantiate(*resItemPrefab, {.parent = resItemRootTrans})->GetComponent<ResItem>();
		line->InitByRes(reward.resType, reward.resCount);
		if (auto skin = SkinTypeOf(reward.resType)) { // it has a name in place of an amount
			Ui::Show(line->object->Find("Number"), true);
			line->object->Find("Number")->GetComponent<Text>()->SetText(SkinDataConfigSO::NameOf(*skin, reward.resCount));
		}
		if (ResLook::Of(reward.resType).fliesToCounter) line->SetResPanel(world->Find<ResPanel>());
		resItems_.push_back(line);
	}
}
/// A reward's line gives a skin's gift look, but the skin itself only if it is one of the prize machine's.
static void UnlockGiftedSkin(const GiftCodePanel::GiftReward& reward) {
	auto type = SkinTypeOf(reward.resType);
	if (!type) return;
	auto skin = SkinDataConfigSO::Instance()->GetSkinData(*type, reward.resCount);
	if (skin.skinId != 0) SkinDataConfigSO::GiveUnlessOwned(skin);
}
void GiftCodePanel::OnGetBtnClick() {
	for (ResItem* line : std::exchange(resItems_, {})) line->Fly(1);
	Close();
}

// ---- The code

/// By its name or its number.
static std::optional<ResType> GiftTypeOf(const std::string& name) {
	auto number = TableField::WholeNumberOf(name);
	for (ResType type : AllOf<ResType>())
		if (type != ResType::None && (ToText(type) == name || number == int(type))) return type;
	return {};
}
/// Nothing for what the game has not got, and for an amount that is none.
static std::optional<GiftCodePanel::GiftReward> GiftOf(const JsonValue& element) {
	auto type = GiftTypeOf(element["name"].Text());
	auto number = element["number"].WholeNumber();
	if (!type || !number || *number <= 0 || *number > INT32_MAX) return {};
	if (auto skin = SkinTypeOf(*type); skin && !CurrentAssets().Exists(SkinDataConfigSO::IconOf(*skin, int(*number)))) return {};
	return GiftCodePanel::GiftReward{*type, int(*number)};
}
static void TellAboutCode(const char* key, const std::string& more = "") {
	FlyTipPanel::ShowFlyTipSmall(StringTemplate::TextOf(key) + more);
}

static bool IsPlaceForCodes() {
	const std::string& scene = World::Current()->ActiveScene();
	return scene == GameConstant::SCENE_MAINBASE || scene == GameConstant::SCENE_Title;
}
/// What comes during a fight is the player's at once, but he reads of it when he is back.
static Task TellWhenBack(std::function<void()> tell) {
	co_await Until([] { return IsPlaceForCodes() && !LoadingScene::Loading(); });
	tell();
}

/// Whoever hasn't typed the code since the start wants to hear of a gift only. True when there was one.
static bool TakeReply(const std::string& code, const std::string& resultJson, bool isTyped) {
	JsonValue reply = JsonValue::Parse(resultJson);
	auto error = reply["error"].WholeNumber();
	if (error) OpenGiftCodes::Instance().Remove(code); // the save gets it together with the gift
	if (!isTyped && error != 0) return false;
	if (error.value_or(0) != 0) {
		std::string refusal = std::to_string(*error) + reply["message"].Text();
		World::Current()->Run(TellWhenBack([refusal] { FlyTipPanel::ShowFlyTipSmall(refusal); }));
		return false;
	}
	std::vector<JsonValue> elements = reply["content_obj"].Items();
	if (!error || elements.empty()) return TellAboutCode("Gift:Failed"), false;
	std::vector<GiftCodePanel::GiftReward> rewards;
	for (const JsonValue& element : elements) {
		auto reward = GiftOf(element);
		if (!reward) {
			TellAboutCode("Gift:Unreadable", " " + element["name"].Text() + " " + element["number"].Text());
			break;
		}
		rewards.push_back(*reward);
	}
	if (rewards.empty()) return false;
	auto runGains = GameData::Instance()->runGains; // a gift is none of them, also when it comes during a run
	for (const GiftCodePanel::GiftReward& reward : rewards) {
		ResItem::Grant(reward.resType, reward.resCount);
		UnlockGiftedSkin(reward);
	}
	GameData::Instance()->runGains = std::move(runGains);
	GamePlayerPrefs::SaveImmediate(); // the code is spent
	World::Current()->Run(TellWhenBack([rewards] { GiftCodePanel::ShowGiftCode(rewards); }));
	return true;
}

void GiftCodeDesk::OnCreate() { GameApplication::Instance()->onGiftCodeCallback.Add(this, &GiftCodeDesk::OnAnswer); }

void GiftCodeDesk::Redeem(const std::string& code) {
	if (reply_.IsAwaited()) return;
	if (IsAsking()) return TellAboutCode("Gift:Open");
	reply_.Begin(this, [] { TellAboutCode("Gift:Open"); });
	Send(code);
	isTyped_ = true;
}
void GiftCodeDesk::Send(const std::string& code) {
	asked_ = code;
	isTyped_ = false;
	OpenGiftCodes::Instance().Add(code);
	GamePlayerPrefs::SaveImmediate(); // the code may be spent before the answer comes
	GameApplication::Instance()->SendGiftCode(code);
}
void GiftCodeDesk::OnAnswer(const std::string& resultJson) {
	std::string code = std::exchange(asked_, "");
	reply_.End();
	if (!code.empty() && TakeReply(code, resultJson, isTyped_)) onGift(code);
}

void GiftCodeBtn::OnCreate() {
	if (!IsPlaceForCodes() || !GameApplication::Instance()->EnableGiftCode()) return object->SetActive(false);
	submitBtn->onClick.Add(this, &GiftCodeBtn::OnBtnClick);
	giftCodeInput->onFinish.Add(this, [this](const std::string&) {
		if (giftCodeInput->IsEditing()) OnBtnClick(); // by Enter, not by leaving the box
	});
	GiftCodeDesk::Instance()->onGift.Add(this, [this](const std::string& code) {
		if (giftCodeInput->text == code) giftCodeInput->SetText("");
	});
}
void GiftCodeBtn::OnBtnClick() {
	if (giftCodeInput->text.empty()) return TellAboutCode("Gift:Empty");
	GiftCodeDesk::Instance()->Redeem(giftCodeInput->text);
}

Task GiftCodeReminder::AskAgain() {
	GiftCodeDesk& desk = *GiftCodeDesk::Instance();
	for (const std::string& code : std::vector(OpenGiftCodes::Instance().codes)) {
		co_await Until([&desk] { return !LoadingScene::Loading() && !desk.IsAsking(); });
		if (OpenGiftCodes::Instance().Has(code)) desk.Send(code);
	}
}
