#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <variant>
#include <vector>

/// The device's side of the bridge. Out goes a method by its name, with arguments and perhaps a result; in come
/// named messages with one text, on the main thread and never from inside a call. A notice about an advert
/// carries the tag under which it was asked for. What is paid is told again at each start until GamePlayerPrefs::IsSaved().
class NativePort {
public:
	using Value = std::variant<std::monostate, bool, int, int64_t, float, std::string>;
	/// Between the pieces of product lists, and in a receipt between the product and the store's own number.
	static constexpr const char* Separator = "#%#";

	/// The port of the device that this program was built for.
	static std::unique_ptr<NativePort> Make();
	virtual ~NativePort() = default;

	virtual Value Call(const std::string& method, const std::vector<Value>& arguments) = 0;
	/// Once a frame: the moment to send what is due.
	virtual void Pump() {}
	/// The player is looking at a screen of the device, and may take any time over it.
	virtual bool IsOnScreen() const { return false; }

	/// Set by the bridge.
	std::function<void(const std::string& message, const std::string& text)> send;
};
