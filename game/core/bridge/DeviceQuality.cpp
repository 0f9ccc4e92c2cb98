/*
 * Grades the device by its system version: 34 gives Best, 27 Middle, 24 Low, and -1 counts as
 * Middle.
 */
#include "game/core/bridge/DeviceQuality.h"

#include "game/core/GameApplication.h"

DeviceQualityUtils::QualityType DeviceQualityUtils::GetDeviceQuality() {
	int level = GameApplication::Instance()->GetSystemVersion();
	if (level >= 29) return QualityType::Best;
	return level >= 25 || level == -1 ? QualityType::Middle : QualityType::Low;
}
