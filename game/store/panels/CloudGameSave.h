#pragma once
#include "game/core/Singleton.h"
#include "game/store/panels/AwaitedAnswer.h"
#include "game/ui/widgets/PanelBase.h"

class Button;
class Text;

/// Brings the cloud's copy here. Its answer counts in any scene, however late: the copy takes the save's place at the next start,
/// and what is played until then is lost.
class CloudDownload : public Singleton<CloudDownload> {
	COMPONENT(CloudDownload, Singleton<CloudDownload>)

public:
	void Begin();

private:
	void OnCreate() override;
	Task TellToRestart();

	int unanswered_ = 0;
	AwaitedAnswer answer_; // while the player waits for it
};

/// Compares the save with its copy in the cloud, and puts either in the other's place. The device moves the save itself:
/// the game only sends and reads its play time and a line that sums it up.
class CloudGameSave : public ModalPanel {
	COMPONENT(CloudGameSave, ModalPanel)

public:
	static std::string GetCurrentGameSummary();
	void LoadCloudGameData();
	void UploadGameData();
	void DownloadGameData();
	OPERATIONS(UploadGameData, DownloadGameData)

private:
	Needed<Text> cloudGamePlayTime, cloudSummary, currentPlayTime, currentSummary;
	Needed<Button> downloadButton;
	Needed<SceneObject> noCloudFileGo;
	FIELDS(cloudGamePlayTime, cloudSummary, currentPlayTime, currentSummary, downloadButton, noCloudFileGo)

	void OnCreate() override;
	void OnOpen() override { LoadCloudGameData(); }
	void OnDisable() override;
	void LoadedCloudGameData(const std::string& json);
	void ShowCloudCopy(bool exists, int64_t seconds, const std::string& summary);
	void Upload();
	void Download() { CloudDownload::Instance()->Begin(); }
	void OnUploadFileFinished(bool success);

	AwaitedAnswer loading_, uploading_;
	bool hasCloudCopy_ = false;
};

/// The button beside it opens the cloud panel; it hides where the device has no cloud.
class CloudSaveBtn : public Component {
	COMPONENT(CloudSaveBtn, Component)
	void OnCreate() override;
};
