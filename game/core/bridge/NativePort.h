#pragma once
#include <cstdint>
#include <string>
#include <variant>
#include <vector>

/// The device's side of the bridge: a method by its name, its arguments, and perhaps a result.
class NativePort {
public:
	using Value = std::variant<std::monostate, bool, int, int64_t, float, std::string>;
	virtual ~NativePort() = default;
	virtual Value Call(const std::string& method, const std::vector<Value>& arguments) = 0;
};

/// A computer in place of a phone: it has neither a shop nor adverts, and nothing to vibrate.
class DesktopPort : public NativePort {
public:
	Value Call(const std::string& method, const std::vector<Value>& arguments) override;
};
