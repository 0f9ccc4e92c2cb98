/*
 * Offers bodies on stands in exchange for watching an advert and checks what the player gets for
 * it. A fake phone port answers the game's calls and counts the adverts asked for, while the test
 * itself sends the notices that an advert was shown, completed and hidden. Tests therefore step
 * onto a stand or call GetAdEnemy first, and then play the advert to its end.
 */
#include "game/enemies/modes/AdEnemies.h"

#include "game/core/GameApplication.h"
#include "game/data/tables/StageTables.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/store/rules/AdManager.h"
#include "tests/Fight.h"

using GameConstant::RoleType;

namespace {
/// Three stands for two roles. The phone plays adverts until it is told that they are over.
class AtTheStands : public Fight {
public:
	AtTheStands() {
		// The port writes into this object's counter by reference, so the counter must live as
		// long as the port is called.
		GameApplication::Instance()->SetPort(std::make_unique<Port>(adverts));
		tower_.AdEnemy = {RoleType::SwordMan, RoleType::RPGMan};
		// The stage is set before the stands are made, so that they find its two roles. It is a
		// member because the game keeps a pointer to it.
		EndlessStageControl::Instance()->CurrentStageConfig = &tower_;
		stands = world.Instantiate("Prefabs/Room/AdEnemyHolder", {Room().object, Pose{{0, 0, 5}}})->GetComponent<AdEnemyHolder>();
		Play(0.3f);
	}
	// The reward is reported before the advert is hidden. The last 3 s give the change of body and
	// the sinking stands time to finish.
	void WatchToTheEnd() {
		auto tell = [](const char* notice) { GameApplication::Instance()->Receive(notice, "AdEnemy"); };
		tell("callback_didShowAdWithTag");
		Play(6, 10);
		tell("callback_didCompleteAdWithTag");
		tell("callback_didHideAdWithTag");
		Play(3);
	}
	AdEnemyHolder* stands;
	int adverts = 0; // that were asked for

private:
	struct Port : NativePort {
		int& adverts;
		explicit Port(int& adverts) : adverts(adverts) {}
		Value Call(const std::string& method, const std::vector<Value>&) override {
			// Adds 1 for a request to show an advert. Questions whether one is ready get yes, and
			// other calls an empty value.
			adverts += method.starts_with("ShowIncentivized");
			return method.starts_with("IsIncentivized") ? Value(true) : Value();
		}
	};
	EndlessStageConfig tower_;
};
} // namespace

TEST(AdEnemies, AnAdvertGivesTheBodyWithItsTimeStoppedAndTheRestSinkAway) {
	for (bool fromABody : {false, true}) {
		AtTheStands at;
		if (fromABody) at.Slime().ChangeToSlaveDirect("SoldierGun");
		at.Play(1.5f);
		EXPECT_NE(at.stands->OfferedAt(1)->roleType, at.stands->OfferedAt(2)->roleType);
		RoleType wanted = at.stands->OfferedAt(2)->roleType;
		// Half a second on the circle must not start an advert, and neither may leaving it. Only
		// the last stay, 1.1 s in all, does.
		for (Vec3 place :
		    {Vec3{0, 0, 5.5f}, {0, 0, 0}, {0, 0, 5.5f}}) { // onto the second circle, at the rail; the first time he runs on
			EXPECT_EQ(at.adverts, 0);
			at.Player().object->SetPosition(place);
			at.Play(0.5f);
		}
		at.Play(0.6f);
		EXPECT_EQ(at.adverts, 1);
		// The offered bodies stand close by but cannot be taken in the usual way, which would get
		// round the advert.
		EXPECT_TRUE(at.Room().GetAllCanControlEnemy(at.Player().object, at.Slime().AttachRange).empty());
		at.WatchToTheEnd();
		EXPECT_EQ(at.Player().roleType, wanted);
		EXPECT_TRUE(at.Player().isInRest);
		EXPECT_FALSE(at.stands->OfferedAt(1));
		EXPECT_LT(at.stands->object->Position().y, -2.9f);
	}
}

TEST(AdEnemies, AnEmptyStandPlaysNoAdvertAndOneThatEmptiesMeanwhileGivesNothing) {
	AtTheStands at;
	// Stands count from 1. The third is empty, as there are two roles, and 0 and 4 do not exist.
	for (int no : {0, 3, 4}) at.stands->GetAdEnemy(no);
	EXPECT_FALSE(AdManager::Instance()->IsPlayingAd);
	at.stands->GetAdEnemy(1);
	EXPECT_TRUE(AdManager::Instance()->IsPlayingAd);
	// The body vanishes while the advert runs. The player then stays in his own body, and the
	// other offer is left standing.
	at.stands->OfferedAt(1)->DestroyOnly();
	at.WatchToTheEnd();
	EXPECT_TRUE(at.Player().IsMaster() && at.stands->OfferedAt(2));
}

TEST(AdEnemies, ARaceOffersOneOfItsStagesVehicles) {
	Fight fight({{"Prefabs/AllItem/Enemy/Race/Enemy_One.json", R"({"from": "Prefabs/AllItem/Enemy/Enemy_Car"})"},
	    {"Prefabs/AllItem/Enemy/Race/Enemy_Two.json", R"({"from": "Prefabs/AllItem/Enemy/Enemy_Truck"})"}});
	auto& stand =
	    *fight.world.Instantiate("Prefabs/Room/AdEnemyRace", {fight.Room().object, Pose{{0, 0, 9}}})->GetComponent<AdEnemyRace>();
	RaceStageTemplate stage;
	// The names are separated by a comma and lead to the two prefabs above, but one vehicle alone
	// may appear.
	stage.adCharacter = "One,Two";
	stand.Offer(stage, 1);
	fight.Play(0.3f);
	ASSERT_EQ(fight.Room().aliveEnemyList.size(), 1u);
	EXPECT_TRUE(stand.OfferedAt(1)->IsAdEnemy && !stand.OfferedAt(1)->IsSupportEnemy);
}
