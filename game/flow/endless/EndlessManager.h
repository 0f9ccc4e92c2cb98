#pragma once
#include "game/core/Singleton.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/flow/rules/EndlessStageControl.h"

class EndlessFinishLogic;
class LevelPart;

/// Leads the endless run from room to room and from zone to zone, and books it at its end.
class EndlessManager : public Singleton<EndlessManager> {
	COMPONENT(EndlessManager, Singleton<EndlessManager>)

public:
	static constexpr int Zones = EndlessGameData::Zones, RoomsOfAWholeRun = 50;

	int CurrentStageNo = 1; // the tower
	int maxMainLevel = 1; // towers that can be unlocked
	int TotalPartCount = 0; // normal rooms of this run
	float stageTime = 0; // s
	Ref<LevelPart> CurrentLevelPart;
	EndlessPartType CurrentPartType = EndlessPartType::Empty;

	/// Begins a run whose rooms will stand below `rootGo`.
	void CreateStage(SceneObject* rootGo);
	/// Goes on with the saved one. False when that can't be played: it is dropped then.
	bool LoadSavedStage(SceneObject* rootGo);
	void LoadNextPart(EndlessPartType kind);
	/// The reward of the room is taken. What of its loot is still on the way is the player's, and the run is saved.
	void FinishRoom();
	/// The room has healed or paid the player. Where no fight and no reward is ahead of him, that is saved at once.
	void KeepGift(bool byItsHeart);
	/// On to the next zone; after the last the run is won.
	void NextZone();
	/// Books the run and forgets its save; only the first call counts.
	void StageFinish();
	/// It isn't booked yet.
	bool IsRunning() const { return isRunning_; }
	/// Nothing is left to do but to go home: however the player does that, the run ends in success.
	static bool IsWon();
	/// Null between two rooms.
	EndlessFinishLogic* CurrentFinish() const;

	void ChooseStage() { CurrentStageNo = 1; }
	int GetMaxUnlockStageLevel() const;
	/// Opens the tower after this one, if this is the highest open one.
	void AddStageLevel();

private:
	void OnUpdate(float dt) override { stageTime += dt; }
	void Begin(SceneObject* rootGo);
	void CreateZoneList();
	static EndlessPartType FirstRoomKind(bool withScrews);
	/// `saved` is the record of a room that is built again.
	Task Travel(std::string path, EndlessPartType kind, std::optional<EndlessStageControl::LevelPartData> saved);
	void SaveGameData();

	Ref<SceneObject> root_;
	bool isRunning_ = false;
};

/// Begins or resumes the run of its scene, whose rooms stand below it.
class EndlessStageGenerator : public Component {
	COMPONENT(EndlessStageGenerator, Component)
	void OnStart() override;
};
