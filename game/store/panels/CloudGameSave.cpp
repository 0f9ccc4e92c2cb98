/*
 * Shows the local save beside its cloud copy and asks the device to move either one. Each request
 * starts an AwaitedAnswer and then calls the bridge; the reply comes back as an event and counts
 * for the panel only if End says it was still awaited. Uploading and loading belong to the panel
 * and end with it, whereas a download is handed to CloudDownload, which also accepts replies after
 * the wait is over.
 */
#include "game/store/panels/CloudGameSave.h"

#include "engine/app/App.h"
#include "engine/core/JsonValue.h"
#include "engine/ui/Widgets.h"
#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/util/ClockText.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/ui/widgets/DialogPanel.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(CloudDownload)
REGISTER_COMPONENT(CloudGameSave)
REGISTER_COMPONENT(CloudSaveBtn)

namespace {
// What goes to the cloud beside the save; LoadedCloudGameData reads the same two names back.
struct CloudDescriptor {
	int playedTime = 0; // ms
	std::string summary;
	FIELDS(playedTime, summary)
};

std::string CloudText(const std::string& name) { return StringTemplate::TextOf("Cloud:" + name); }
void TellCloudFailure(const char* title) { DialogPanel::ShowDialogOK(CloudText(title), CloudText("TryAgain"), {}, false); }

/// The answer to a dialog, which does nothing once the panel is closed.
DialogPanel::Action WhileOpen(Ref<CloudGameSave> panel, void (CloudGameSave::*action)()) {
	// The panel is checked when the player answers, not when the dialog opens, as it may have
	// closed in between.
	return [=] {
		if (panel && panel->IsOpen()) (panel.Get()->*action)();
	};
}
} // namespace

std::string CloudGameSave::GetCurrentGameSummary() {
	const GameData& data = *GameData::Instance();
	// The values fill the numbered places of the text in this order, so the list and the table's
	// text must change together.
	return FillText(CloudText("Summary"),
	    {data.GetMergeTopLevel(), EndlessGameData::Instance().GetFinishAllCount(),
	        DifficultGameData::Instance().GetEffectiveQuestPoint(), data.GetPotatoMaxWave(), AppVersion});
}

void CloudGameSave::OnCreate() {
	GameApplication& bridge = *GameApplication::Instance();
	bridge.onCloudFileLoaded.Add(this, [this](const std::string& json) {
		if (loading_.End()) LoadedCloudGameData(json);
	});
	bridge.onUploadFileFinished.Add(this, [this](const std::string& result) {
		if (uploading_.End()) OnUploadFileFinished(result == "1");
	});
}
// Ending both waits lowers the overlay and stops their timers, so no late answer or failure dialog
// turns up for a closed panel.
void CloudGameSave::OnDisable() {
	loading_.End();
	uploading_.End();
}

// ---- What is there

void CloudGameSave::LoadCloudGameData() {
	currentPlayTime->SetText(HoursText(GameManager::Instance()->GetGamePlayTime()));
	currentSummary->SetText(GetCurrentGameSummary());
	// Clears the cloud side before asking, so figures from an earlier load can't be taken for the
	// present copy and the download button stays off meanwhile.
	ShowCloudCopy(false, 0, CloudText("None"));
	loading_.Begin(this, [] { TellCloudFailure("LoadFailed"); });
	GameApplication::Instance()->LoadCloudGameFile();
}
void CloudGameSave::LoadedCloudGameData(const std::string& json) {
	// An empty answer means there is no copy, which the panel already shows; it isn't a failure.
	if (json.empty()) return;
	JsonValue descriptor = JsonValue::Parse(json);
	auto playedTime = descriptor["playedTime"].WholeNumber();
	auto summary = descriptor["summary"].String();
	// A missing or mistyped field is refused like a negative time, before anything is shown.
	if (!playedTime || *playedTime < 0 || !summary) return TellCloudFailure("LoadFailed");
	ShowCloudCopy(true, *playedTime / 1000, *summary);
}
void CloudGameSave::ShowCloudCopy(bool exists, int64_t seconds, const std::string& summary) {
	hasCloudCopy_ = exists;
	cloudGamePlayTime->SetText(HoursText(seconds));
	cloudSummary->SetText(summary);
	downloadButton->SetInteractable(exists);
	noCloudFileGo->SetActive(!exists);
}

// ---- Up

void CloudGameSave::UploadGameData() {
	DialogPanel::ShowDialog(CloudText("Upload"), CloudText("UploadQuestion"), WhileOpen(this, &CloudGameSave::Upload), false);
}
void CloudGameSave::Upload() {
	// The wait begins before the request, so even an answer that came at once would find it open.
	uploading_.Begin(this, [this] { OnUploadFileFinished(false); });
	// Keeps the milliseconds within an int: the limit is 2147483 s, which gives 2147483000, just
	// below INT32_MAX.
	int seconds = std::clamp(GameManager::Instance()->GetGamePlayTime(), 0, INT32_MAX / 1000);
	GameApplication::Instance()->UploadGameFileToCloud(ToJsonText(CloudDescriptor{seconds * 1000, GetCurrentGameSummary()}));
}
void CloudGameSave::OnUploadFileFinished(bool success) {
	if (!success) return TellCloudFailure("UploadFailed");
	// Confirming loads the cloud's side again, so the panel then shows the copy just sent.
	DialogPanel::ShowDialogOK(
	    CloudText("Uploaded"), CloudText("UploadedText"), WhileOpen(this, &CloudGameSave::LoadCloudGameData), false);
}

// ---- Down

void CloudGameSave::DownloadGameData() {
	if (!hasCloudCopy_) return DialogPanel::ShowDialogOK(CloudText("Error"), CloudText("NothingToDownload"), {}, false);
	DialogPanel::ShowDialog(
	    CloudText("Download"), CloudText("DownloadQuestion"), WhileOpen(this, &CloudGameSave::Download), false);
}

void CloudDownload::OnCreate() {
	GameApplication::Instance()->onCloudFileDownloaded.Add(this, [this](const std::string& result) {
		// Other code can raise the same event; an answer to a download that wasn't begun here is
		// ignored.
		if (unanswered_ == 0) return;
		unanswered_--;
		// The wait ends on either result. Success counts even after the time ran out, but a late
		// failure stays silent, since the player was already told that it is slow.
		bool isAwaited = answer_.End();
		if (result == "1")
			Run(TellToRestart());
		else if (isAwaited)
			TellCloudFailure("LoadFailed");
	});
}
void CloudDownload::Begin() {
	// The timeout doesn't lower this number. After two requests, two answers are still accepted,
	// however late they come.
	unanswered_++;
	answer_.Begin(this, [] { DialogPanel::ShowDialogOK(CloudText("Download"), CloudText("Slow"), {}, false); });
	GameApplication::Instance()->DownloadCloudGameFile();
}
Task CloudDownload::TellToRestart() {
	// Holds the dialog back until no scene is loading, as the answer may come in the middle of a
	// change of scene.
	co_await Until([] { return !LoadingScene::Loading(); });
	DialogPanel::ShowDialogOK(CloudText("Loaded"), CloudText("Restart"), [] { GameApplication::Instance()->QuitApp(); }, true);
}

void CloudSaveBtn::OnCreate() {
	if (!GameApplication::Instance()->EnableCloudGameSave()) return object->SetActive(false);
	Ui::OnClick(GetComponent<Button>(), this, [] {
		if (auto* panel = Ui::Panel<CloudGameSave>("UI/Prefabs/Setting/CloudPanel")) panel->Show();
	});
}
