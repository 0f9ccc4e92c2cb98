#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "game/core/GameConstant.h"

struct DateTime;
struct MergeGameData;
struct TimeRange;

/// What the player owns, has unlocked and has reached. Everything but the run-only resources is in the save store
/// as soon as it changes, and the bus announces it.
class GameData {
public:
	using ResType = GameConstant::ResType;
	using GameType = GameConstant::GameType;
	using RoleType = GameConstant::RoleType;
	/// How a mode stands. Only Unlocked is ever stored; a mode without a status is hidden.
	CLASS_ENUM(GameStatus, None, Hide, Locked, Unlocked, Wait, Broken)
	/// The battle kinds of the crazy stage.
	CLASS_ENUM(CrazyBattleMode, Simulate, OutsideDefense, CityDefense)

	GameData();
	~GameData();
	static GameData* Instance();
	/// Forgets what was read; the next use reads the save store again.
	static void ClearData();

	/// The mode that is being played; None outside of any. Modes set it before they load their scene.
	static GameType CurrentGameType();
	static void SetCurrentGameType(GameType type);

	/// Tells the platform's statistics about something, with the time and days played.
	static void EngineAnalyticsCustom(
	    const std::string& eventName, std::vector<std::pair<std::string, std::string>> parameters = {});

	// --- Resources that last
	int GetResourceByType(ResType type) const;
	void SetResourceByType(ResType type, int amount);
	void AddResourceByType(ResType type, int amount);
	/// Never leaves less than 0: whoever sells asks for the balance first.
	void UseResourceByType(ResType type, int amount);

	// --- Resources of one run: gold, hammers, keys, free tickets
	void InitTempStageRes();
	void ClearTempStageRes();
	void AddTempRes(ResType type, int amount);
	void UseTempRes(ResType type, int amount);
	int GetTempResByType(ResType type) const;
	std::map<ResType, int> runGains; // what came in for good since the run began, even if it is spent by now

	// --- Roles whose body the player has taken
	/// Queues a role that isn't unlocked yet.
	void AddRoleTypeToPrepareUnlock(RoleType role);
	const std::vector<RoleType>& GetPrepareUnlockRoleList() const { return prepareUnlockedRoles_; }
	/// Takes the first out of the queue; None when it is empty.
	RoleType GetNextPrepareUnlockRole();
	void UnlockRoleType(RoleType role);
	bool IsRoleTypeUnlock(RoleType role) const;
	/// Unlocked and not looked at yet.
	bool IsNewRoleType(RoleType role) const;
	void ClearNewRoleType();

	// --- What happens once: the Process_ keys of GameConstant
	bool IsGameProcessFinish(const std::string& key) const;
	void FinishGameProcess(const std::string& key);

	// --- Modes
	GameStatus GetGameStatus(GameType type) const;
	/// A mode that shall Wait stays unlocked.
	void SetGameStatus(GameType type, GameStatus status);
	bool IsGameTypeUnlock(GameType type) const;
	int GetUnlockGameCount() const;
	void UnlockGame(GameType type);

	// --- Slime skins. Those up to `LastBredSkin` are the looks of the farm's slimes, and follow the best one.
	int GetSlimeSkinNo() const;
	static std::string SkinIconPath(int skinNo) { return "UI/Texture/UITexture/hecheng/icon/icon_pifu" + std::to_string(skinNo); }
	static std::string PartnerIconPath(int skinNo) {
		return "UI/Texture/UITexture/hecheng/icon/icon_partner" + std::to_string(skinNo);
	}
	void SetSlimeSkinNo(int skinNo);
	void UnlockSlimeSkin(int skinNo);
	bool IsSlimeSkinUnlock(int skinNo) const;
	/// The look that was given as a present, shown in place of the plain one unless the player chose otherwise.
	void SetGiftSlimeSkin(int skinNo);
	bool IsGiftSlimeSkin(int skinNo) const;
	void ChooseGiftSlimeSkin(int skinNo, bool isChoose);
	bool IsChooseGiftSlimeSkin(int skinNo) const;

	// --- Wings, from 1, which everybody has
	int GetWingSkinNo() const;
	void SetWingSkinNo(int wingNo);
	void UnlockWingSkin(int wingNo);
	bool IsWingSkinUnlock(int wingNo) const;
	void SetGiftWingSkin(int wingNo);
	bool IsGiftWingSkin(int wingNo) const;

	// --- Slime farm
	/// Rescued slimes on their way to the farm; whoever changes the record saves it.
	MergeGameData& GetMergeInPocketData();
	int GetMergeTopLevel() const;
	/// Upwards only; a slime that wears its farm look changes into the new one.
	void SetMergeTopLevel(int level);
	int GetMergeNestCount() const;
	void SetMergeNestCount(int count); // upwards only
	int GetMergeBuildingLevel() const;
	void SetMergeBuildingLevel(int level);

	/// The level at which a companion starts a run in this slot.
	int GetSonSlimeSlotLevel(int slotNo) const;
	void SetSonSlimeSlotLevel(int slotNo, int level);

	// --- The city that the crazy stage defends
	static constexpr int WholeCity = 3; // hit points
	int GetCityHp() const;
	void SetCityHp(int hp);
	/// One back after a won defence, unless the city is broken.
	void CheckRestoreCityHp();
	/// Repairs itself once the time is up, unless one only asks.
	bool CheckCityBroken(bool checkOnly);
	void CityBroken();
	void CityFix();
	/// The end of the last defence.
	DateTime GetLastOutsideDefenseTime() const;
	void SetLastOutsideDefenseTime();
	/// Begins with a whole city when the crazy stage opens.
	void RefreshCrazyModeState();

	// --- The day's windows of defence, by their place in GameConfig::timeRangeList
	void FinishCurrentTimeRange(int timeRangeNo, bool isSuccess);
	/// 1 won, -1 lost, 0 not played today.
	int GetFinishTimeRangeState(int timeRangeNo) const;
	bool CheckShowOutsidePanel(int timeRangeNo) const;
	void HideOutsidePanel(int timeRangeNo);
	/// One simulated battle is free in each window.
	bool CheckFreeSimulate() const;
	void SetNoFreeSimulate();
	/// The window in which the game's clock stands; one with empty times when there is none.
	TimeRange GetCurrentTimeRange() const;
	/// How many windows overlap the time between two moments.
	int CountPassedTimeRanges(DateTime start, DateTime end) const;

	// --- Records
	int GetSimulateBestRecord() const; // s
	int GetSimulateLastRecord() const; // s
	void SetSimulateRecord(double seconds);
	int GetPotatoMaxWave() const;
	void SetPotatoMaxWave(int wave); // upwards only
	int GetPotatoMaxWaveEasy() const;
	void SetPotatoMaxWaveEasy(int wave); // upwards only
	void FinishMiniGame(GameType type);

	// --- Collections that are achievements
	void CheckFinishAllMiniGame() const;
	void CheckAllVipSkinUnlock() const;
	void CheckMainSceneTowerFull() const;
	void CheckAllGeneUnlock() const;

	/// Always 1: attributes that grow with the slime's level stay at their first.
	int GetSlimeLevel() const { return 1; }
	void SetSlimeLevel(int level);
	bool IsPerformanceMode() const;
	void SetPerformanceMode(bool isOn);

private:
	std::vector<RoleType> prepareUnlockedRoles_, unlockedRoles_, newUnlockedRoles_;
	std::map<ResType, int> tempResources_;
	std::unique_ptr<MergeGameData> mergeInPocket_;
};
