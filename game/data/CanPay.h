#pragma once
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"

/// The player owns at least that much of a resource that lasts.
inline bool CanPay(GameConstant::ResType type, int price) { return GameData::Instance()->GetResourceByType(type) >= price; }

/// What somebody reads who lacks a resource: the text of that key, and where more is to be found.
inline std::string ShortageOf(GameConstant::ResType type, const std::string& textKey = "Builder:Tips01") {
	return FillText(StringTemplate::TextOf(textKey), {StringTemplate::TextOf("ResSource:" + ToText(type))});
}
