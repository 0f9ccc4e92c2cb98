#pragma once
#include "game/store/panels/AwaitedAnswer.h"
#include "game/ui/widgets/PanelBase.h"

class Button;
class Text;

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
	void Download();
	void OnUploadFileFinished(bool success);
	void OnFileDownloaded(bool success);

	AwaitedAnswer loading_, uploading_, downloading_;
	bool hasCloudCopy_ = false;
};

/// The button beside it opens the cloud panel; it hides where the device has no cloud.
class CloudSaveBtn : public Component {
	COMPONENT(CloudSaveBtn, Component)
	void OnCreate() override;
};
