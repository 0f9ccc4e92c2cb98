#pragma once
#include "game/store/panels/AwaitedAnswer.h"
#include "game/ui/widgets/PanelBase.h"

class Image;
class JsonValue;
class Text;

/// One player on the leaderboard.
class RankItem : public Component {
	COMPONENT(RankItem, Component)

public:
	/// False, and the row hides, for an entry without a place.
	bool InitByRankData(const JsonValue& entry);
	void Hide() { object->SetActive(false); }

private:
	std::vector<Ref<SceneObject>> rankGoList; // the badges of the first, the second, the third and all others
	Needed<Text> rankNumberText, playerNameText, scoreText;
	Needed<Image> avatarRawImage; // shows the template's picture until the player's own has arrived
	FIELDS(rankGoList, rankNumberText, playerNameText, scoreText, avatarRawImage)

	void OnEnable() override;
	Task DownloadImage(std::string address);

	std::string avatarAddress_;
};

/// The best players of the wave-survival mode, and the player's own place.
class RankPanel : public ModalPanel {
	COMPONENT(RankPanel, ModalPanel)

public:
	/// It is made on the top canvas of a scene that has none.
	static void ShowRankPanel();

private:
	std::vector<Ref<RankItem>> leaderboardRankList;
	Needed<RankItem> myRankItem;
	Needed<SceneObject> loadingLayerGo, loadedLayerGo;
	Needed<Text> noticeText; // why the list is empty
	FIELDS(leaderboardRankList, myRankItem, loadingLayerGo, loadedLayerGo, noticeText)

	void OnCreate() override;
	void OnOpen() override { LoadingRankData(); }
	void OnDisable() override;
	void LoadingRankData();
	/// Without a text: no answer came.
	void LeaderBoardLoaded(std::optional<std::string> json);
	void MyScoreLoaded(const std::string& json);
	void CheckLoaded();

	AwaitedAnswer leaderBoard_{false}, myScore_{false};
};

/// The button beside it opens the leaderboard; it hides where the device has none.
class RankBtn : public Component {
	COMPONENT(RankBtn, Component)
	void OnCreate() override;
	void OnEnable() override;
};
