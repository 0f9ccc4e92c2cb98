#pragma once
#include "game/data/GameData.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "tests/play/Diary.h"
#include "tests/play/Phone.h"

/// Somebody who has just installed the game, and plays it morning and evening with a player's input alone. He tries whatever
/// opens, watches adverts, pays no money and never closes the game: it is killed, now and then in the middle of something, and on
/// a rough phone more often. What keeps him from going on is thrown as a `Phone::Fault`.
class Newcomer {
public:
	Newcomer(Phone& phone, uint64_t seed) : phone_(phone), random_(seed), firstMidnight_(phone.Now()) {}

	void LiveDay();
	/// The buildings that don't stand and the pastimes that he has never tried.
	std::string Missed() const;

	Diary diary;
	std::string doing; // for the report of a fault

private:
	// --- The day
	void Morning();
	void Evening();
	void SitDownAt(double hour);
	/// From home to home, and into the diary. When the power goes he starts the game again and finishes a run that it resumes.
	void Do(const std::string& pastime, const std::function<void()>& play);
	void StartGame();

	// --- Playing
	void Run();
	void FinishRun();
	void PlayStage();
	void PlaySmallGames(int count);
	void DefendCity();
	void SurviveWaves();
	void ServeAtFront();
	void TendFarm();
	void TakeGifts();

	// --- Spending
	void Spend();
	void Build();
	void BuyGenes();
	void BuyBody();
	void UpgradeTowers();
	void UseTokens();
	/// What he would give of a resource now: half, and nothing while he saves it for a building.
	int Spare(GameConstant::ResType type) const;

	template <class Hand>
	Hand As() {
		return Hand(phone_.Game(), phone_.Pilot());
	}

	Phone& phone_;
	Random random_;
	const double firstMidnight_; // s since 1970
	double dayEndsAt_ = 0; // s played
	size_t nextSmallGame_ = 0;
};
