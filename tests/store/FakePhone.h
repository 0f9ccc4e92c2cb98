#pragma once
#include "game/core/GameApplication.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "tests/Started.h"

/// Goes from the real start, by way of the title, to the scene with the store's buttons.
inline void EnterStore(Started& game) {
	EXPECT_TRUE(game.Reaches("Title"));
	game.world.LoadScene("samples/store");
	game.Play(0.1f);
}

/// The started game on a phone that the test plays: it notes every call and says only what it is told to.
class FakePhone : public Started {
public:
	explicit FakePhone(const TempFolder& saves) : Started(saves) {
		EnterStore(*this);
		bridge = GameApplication::Instance();
		bridge->SetPort(std::make_unique<Port>(*this));
	}
	/// What was called since the last time, queries apart: "ShowBanner(1;Banner) HideBanner()".
	std::string Calls() { return std::exchange(calls_, ""); }

	GameApplication* bridge;
	std::map<std::string, NativePort::Value> answers = {{"GetChannel", std::string("Android_GooglePlay")},
	    {"IsIapSupported", true}, {"IsIncentivizedAdAvailableForTag", true}, {"IsInterstitialAdAvailableForTag", true}};

private:
	struct Port : NativePort {
		explicit Port(FakePhone& phone) : phone(phone) {}
		Value Call(const std::string& method, const std::vector<Value>& arguments) override {
			if (phone.answers.contains(method)) return phone.answers[method];
			std::string text;
			auto write = [&]<class T>(const T& value) {
				if constexpr (std::is_same_v<T, std::monostate>)
					text += ";-";
				else
					text += ";" + TextValue(value).text;
			};
			for (const Value& argument : arguments) std::visit(write, argument);
			phone.calls_ += (phone.calls_.empty() ? "" : " ") + method + "(" + text.erase(0, 1) + ")";
			return {};
		}
		FakePhone& phone;
	};
	std::string calls_;
};

inline int Amount(GameConstant::ResType type) { return GameData::Instance()->GetResourceByType(type); }
