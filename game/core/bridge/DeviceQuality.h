#pragma once
#include "engine/core/Enum.h"

/// How much picture the device can bear, judged by the age of its system.
struct DeviceQualityUtils {
	CLASS_ENUM(QualityType, Best, Middle, Low)
	static QualityType GetDeviceQuality();
};
