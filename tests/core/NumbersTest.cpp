/*
 * Pins how numbers, percentages and numbered placeholders become text: halves round away from
 * zero, and zero has no minus sign.
 */
#include "game/core/Numbers.h"

#include <gtest/gtest.h>

TEST(Numbers, AreWrittenAlikeEverywhere) {
	EXPECT_EQ(NumberText(2.5), "3");
	EXPECT_EQ(NumberText(-2.5), "-3");
	EXPECT_EQ(NumberText(-0.2), "0");
	EXPECT_EQ(NumberText(1234.5, 2), "1234.50");
	EXPECT_EQ(NumberText(0.145f, 2), "0.15");
	EXPECT_EQ(PercentText(0.15f, 1), "15%");
	EXPECT_EQ(PercentText(0.125f, 1), "12.5%");
	EXPECT_EQ(PercentText(0.075f, 2), "7.50%");
	EXPECT_EQ(PercentText(0.126f), "13%");
	EXPECT_EQ(PercentText(-0.1f, 1), "-10%");
}

// Unknown names and a lone brace stay as they are, but a missing index empties the whole text.
TEST(Numbers, FillTexts) {
	EXPECT_EQ(FillText("{1} of {0} {coins} {", {"a", "b"}), "b of a {coins} {");
	EXPECT_EQ(FillText("{0} and {2}", {"a", "b"}), "");
}
