#include "game/store/panels/RankPanel.h"

#include "engine/core/JsonValue.h"
#include "engine/render/WebPicture.h"
#include "engine/ui/Widgets.h"
#include "game/core/GameApplication.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/missions/rules/PlatformReports.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(RankItem)
REGISTER_COMPONENT(RankPanel)
REGISTER_COMPONENT(RankBtn)

constexpr size_t LargestAvatar = 1 << 20; // bytes
constexpr int LongestAvatarSide = 1024; // pixels
constexpr float LongestAvatarWait = 10; // s
constexpr int LongestRankText = 24; // letters

/// What a stranger wrote, on one line and no longer than a row can show.
static std::string FitForRow(std::string text) {
	// Line breaks, tabs and other control characters become spaces. The cast matters: where char
	// is signed, the bytes of non-Latin letters are negative and would be replaced as well.
	std::ranges::replace_if(text, [](char c) { return uint8_t(c) < ' '; }, ' ');
	int letters = 0;
	// In UTF-8 the bytes of the form 10xxxxxx continue a letter, so only the others are counted.
	// The cut falls on the first byte of the 25th letter, and no letter is split.
	text.erase(std::ranges::find_if(text, [&](char c) { return (c & 0xC0) != 0x80 && ++letters > LongestRankText; }), text.end());
	return text;
}

// ---- A row

bool RankItem::InitByRankData(const JsonValue& entry) {
	Hide(); // ends the download for whoever stood here before
	int place = TableField::WholeNumberOf(entry["rank"].Text()).value_or(0);
	// A missing, unreadable or non-positive rank leaves the row hidden, which is also how rows
	// without an entry are cleared.
	if (place < 1) return false;
	// Places 1 to 3 have a badge each and all others share the fourth: place 7 gives min(6, 3) =
	// 3.
	for (int badge = 0; badge < int(rankGoList.size()); badge++)
		Ui::Show(rankGoList[size_t(badge)], badge == std::min(place - 1, 3));
	rankNumberText->SetText(std::to_string(place));
	// Names and scores come from outside, so markup in them is shown as plain text.
	playerNameText->tags = scoreText->tags = false;
	playerNameText->SetText(FitForRow(entry["nickname"].Text()));
	std::string score = FitForRow(entry["score"].Text());
	auto wording = StringTemplate::Tem("RankPanel:Score");
	scoreText->SetText(wording ? FillText(wording->text, {score}) : score);
	avatarRawImage->SetTexture(nullptr);
	// Must be set before the row is activated, because OnEnable starts the download from it.
	avatarAddress_ = entry["avatar"].String().value_or("");
	object->SetActive(true);
	return true;
}
void RankItem::OnEnable() {
	// Taking the address out empties the field, so enabling the same row again doesn't download
	// twice.
	if (!avatarAddress_.empty()) Run(DownloadImage(std::exchange(avatarAddress_, "")));
}
// The address is taken by value because the task runs on after its caller has returned.
Task RankItem::DownloadImage(std::string address) {
	WebPicture avatar(address, {LargestAvatar, LongestAvatarWait, world->options.online}, LongestAvatarSide);
	while (!avatar.IsDone()) co_await NextFrame();
	if (avatar.Picture())
		avatarRawImage->SetTexture(avatar.Picture());
	else
		LogWarning("an avatar didn't arrive: " + avatar.Error());
}

// ---- The board

void RankPanel::ShowRankPanel() {
	if (auto* panel = Ui::Panel<RankPanel>("UI/Prefabs/Store/RankPanel")) panel->Show();
}

void RankPanel::OnCreate() {
	GameApplication& bridge = *GameApplication::Instance();
	bridge.onLeaderBoardCallback.Add(this, [this](const std::string& json) {
		// End() tells whether an answer was still awaited, so one that comes too late or unasked
		// is dropped.
		if (leaderBoard_.End()) LeaderBoardLoaded(json);
	});
	bridge.onMyScoreCallback.Add(this, [this](const std::string& json) {
		if (myScore_.End()) MyScoreLoaded(json);
	});
}
void RankPanel::OnDisable() {
	leaderBoard_.End();
	myScore_.End();
}

void RankPanel::LoadingRankData() {
	leaderBoard_.Begin(this, [this] { LeaderBoardLoaded({}); });
	myScore_.Begin(this, [this] { MyScoreLoaded(""); });
	// The waits are open and the loading layer is up before the bridge is asked, so an answer that
	// comes at once is still accepted.
	CheckLoaded();
	GameApplication::Instance()->ShowLeaderBoard(LeaderboardManager::LeaderboardName);
	GameApplication::Instance()->ShowMyScore(LeaderboardManager::LeaderboardName);
}

void RankPanel::LeaderBoardLoaded(std::optional<std::string> json) {
	JsonValue board = JsonValue::Parse(json.value_or(""));
	std::vector<JsonValue> entries = board.Items();
	// An empty text or an empty list means a board without entries. No answer at all, or anything
	// else that yields no row, is reported as a failure.
	bool isEmpty = json == "" || (board.IsList() && entries.empty()), showsAny = false;
	// Brings the entries to the number of rows: surplus ones are dropped, and missing ones become
	// empty values that hide their rows.
	entries.resize(leaderboardRankList.size());
	for (size_t i = 0; i < entries.size(); i++)
		if (leaderboardRankList[i]) showsAny |= leaderboardRankList[i]->InitByRankData(entries[i]);
	const GameData& own = *GameData::Instance();
	bool hasPlayed = own.GetPotatoMaxWave() > 0 || own.GetPotatoMaxWaveEasy() > 0;
	const char* notice = !isEmpty ? "RankPanel:Failed" : hasPlayed ? "RankPanel:NotCounted" : "RankPanel:Empty";
	noticeText->SetText(showsAny ? "" : FillText(StringTemplate::TextOf(notice), {own.GetPotatoMaxWave()}));
	CheckLoaded();
}
void RankPanel::MyScoreLoaded(const std::string& json) {
	std::vector<JsonValue> entries = JsonValue::Parse(json).Items();
	// Only the first entry counts; without one, an empty value hides the row.
	myRankItem->InitByRankData(entries.empty() ? JsonValue() : entries[0]);
	CheckLoaded();
}
void RankPanel::CheckLoaded() {
	// The two answers may come in either order, so each calls this and the last one reveals the
	// board.
	bool isLoading = leaderBoard_.IsAwaited() || myScore_.IsAwaited();
	loadingLayerGo->SetActive(isLoading);
	loadedLayerGo->SetActive(!isLoading);
}

void RankBtn::OnCreate() {
	if (auto* button = GetComponent<Button>())
		button->onClick.Add(this, [] {
			if (TavroUtils::CanClick("OnRankClick", 0.5f)) RankPanel::ShowRankPanel();
		});
}
void RankBtn::OnEnable() {
	// Where the platform offers no leaderboard, the button takes itself away.
	if (!GameApplication::Instance()->EnableLeaderBoard()) object->SetActive(false);
}
