#include "game/core/bridge/NativePort.h"

#include "engine/core/World.h"

NativePort::Value DesktopPort::Call(const std::string& method, const std::vector<Value>&) {
	if (method == "GetAndroidSDKVersion") return 34; // as able as a current phone
	if (method == "QuitApp") World::Current()->Quit();
	return {};
}
