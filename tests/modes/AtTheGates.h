#pragma once
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "tests/Started.h"
#include "tests/play/CrowdFighter.h"

/// The game from its real start, for a player who has built the city gate and the potato field.
class AtTheGates : public Started {
public:
	explicit AtTheGates(const TempFolder& saves, const char* goesTo = "Mainbase") : Started(saves) {
		EXPECT_TRUE(Reaches("Title"));
		GameData::Instance()->FinishGameProcess(GameConstant::Process_FinishLearning);
		CrowdFighter::OpenGates();
		Click("Start");
		EXPECT_TRUE(Reaches(goesTo));
	}
	~AtTheGates() { EXPECT_EQ(world.errors, std::vector<std::string>()); }

	/// Lets the time pass until the clock next shows that.
	void SkipTo(const char* timeOfDay) {
		constexpr double Day = 24 * 3600;
		double ahead = TimeRange::ParseTimeString(timeOfDay) - DateUtils::GetDeviceNow().TimeOfDay();
		world.time.realNow += std::fmod(ahead + Day, Day);
		Play(1.2f);
	}
	static int Owned(GameConstant::ResType type) { return GameData::Instance()->GetResourceByType(type); }

	Autopilot pilot{world};
	CrowdFighter fighter{world, pilot};
};
