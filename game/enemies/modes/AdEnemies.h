#pragma once
#include "engine/core/World.h"

class EnemyBase;
struct RaceStageTemplate;

/// Strong enemies on stands: who watches an advert gets one as his body. The stands have to be out of the slime's reach,
/// or it helps itself.
class AdEnemyStands : public Component {
	COMPONENT(AdEnemyStands, Component)

public:
	std::vector<Ref<SceneObject>> standPoints;
	std::vector<Ref<SceneObject>> triggers; // one for each stand, by which the player asks for it
	FIELDS(standPoints, triggers)

	/// Plays the advert for a stand, counted from 1.
	void GetAdEnemy(int no);
	OPERATIONS(GetAdEnemy)
	/// Null when nobody is to be had there.
	EnemyBase* OfferedAt(int no) const;

protected:
	/// Fills the stands from the first on; the others' triggers go.
	void Exhibit(const std::vector<std::string>& paths, bool areSupport);
	virtual void AfterTakeOver() {}

	int stageNo_ = 0; // for the statistics

private:
	void HandOver(int no);
	Task StopTimer(Ref<SceneObject> body);

	std::vector<Ref<EnemyBase>> offered_; // by stand
};

/// In the tower and the main stage: one of the roles that the stage offers, and then the rest sink away.
class AdEnemyHolder : public AdEnemyStands {
	COMPONENT(AdEnemyHolder, AdEnemyStands)

	void OnStart() override;
	void AfterTakeOver() override;
};

/// At the start of a race: one vehicle.
class AdEnemyRace : public AdEnemyStands {
	COMPONENT(AdEnemyRace, AdEnemyStands)

public:
	/// The race calls it when it knows its stage.
	void Offer(const RaceStageTemplate& stage, int stageNo);
};
