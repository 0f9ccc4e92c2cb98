#pragma once
#include <algorithm>

#include "game/core/save/GameDataBase.h"

/// Gift codes that were sent and whose answer the game has not booked yet. The service may have spent them by then, so a later
/// start asks again, and whoever is on this list gets the first answer once more.
struct OpenGiftCodes : GameDataBase<OpenGiftCodes> {
	static constexpr const char* Key = "OpenGiftCodes";
	std::vector<std::string> codes; // as they were typed
	FIELDS(codes)

	bool Has(const std::string& code) const { return std::ranges::count(codes, code) > 0; }
	void Add(const std::string& code) {
		if (!Has(code)) codes.push_back(code), SaveData();
	}
	void Remove(const std::string& code) {
		if (std::erase(codes, code)) SaveData();
	}
};
