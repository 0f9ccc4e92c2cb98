#pragma once
#include "engine/ui/Graphic.h"
#include "game/data/CanPay.h"

/// Colours a price. Red is dim on a dark plate and muddy in a dark rim, so what is too dear gets a light one.
inline void TintPrice(Text& price, bool affordable, Color tooDear = {1, 0, 0, 1}, Color plain = {}) {
	constexpr Color DarkRim{0.24f, 0.16f, 0.2f, 1}, LightRim{1, 0.97f, 0.9f, 1};
	constexpr float ThinnestRim = 3.5f;
	price.color = affordable ? plain : tooDear;
	price.outlineColor = affordable ? DarkRim : LightRim;
	price.outline = std::max(price.outline, ThinnestRim);
}

/// Writes a price in a resource that lasts.
inline void ShowPrice(Text& label, GameConstant::ResType type, int price) {
	label.SetText(std::to_string(price));
	TintPrice(label, CanPay(type, price));
}
