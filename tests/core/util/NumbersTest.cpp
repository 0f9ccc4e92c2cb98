/*
 * Rounding and number formatting are compared with tables of expected results. CeilMul and
 * FairRounding turn products and fractions into whole numbers, and NumberText, PercentText and
 * FillText write numbers in one fixed style. Only FairRounding keeps state between calls, so each
 * case gets a fresh one.
 */
#include "game/core/util/Numbers.h"

#include <gtest/gtest.h>

#include <climits>
#include <locale>

TEST(Numbers, ProductsAreRoundedUpWithoutTheErrorsOfFloats) {
	// As a float 1.1 is slightly too large, so 10 * 1.1f is about 11.0000002 and a plain ceiling
	// would give 12. Real fractions still go up: 11.5 becomes 12 and -11.5 becomes -11. Results
	// beyond int stop at its limits, and 0 times infinity counts as 0.
	struct {
		double a, b;
		int up;
	} cases[] = {{10, 1.1f, 11}, {100, 1.1, 110}, {10, 1.15f, 12}, {10, 1.75f, 18}, {100, 0.07, 7}, {1000, 1.0001, 1001},
	    {1, 0.001f, 1}, {0, 5, 0}, {-10, 1.15f, -11}, {2e9, 1, 2'000'000'000}, {2e9, 2, INT_MAX}, {-2e9, 2, INT_MIN},
	    {0, std::numeric_limits<double>::infinity(), 0}};
	for (auto& c : cases) EXPECT_EQ(CeilMul(c.a, c.b), c.up) << c.a << " times " << c.b;
}

TEST(Numbers, FairRoundingAddsNothingInTheLongRunNorTakesTheLastPoint) {
	struct {
		double number;
		int first, ofHundred;
	} cases[] = {{11.28, 12, 1128}, {4.5, 5, 450}, {2.2, 3, 220}, {3, 3, 300}, {0.2, 1, 100}, {0, 0, 0}};
	for (auto& c : cases) {
		FairRounding rounding;
		int sum = rounding.Up(c.number);
		EXPECT_EQ(sum, c.first) << c.number;
		// 11.28 first gives 12, but a hundred calls add up to about 1128, so what was added must
		// be taken back later. 0.2 gives 1 every time, as a positive number never becomes 0.
		for (int i = 1; i < 100; i++) sum += rounding.Up(c.number);
		EXPECT_NEAR(sum, c.ofHundred, 1) << c.number;
	}
}

TEST(Numbers, TakeNoNoticeOfTheMachinesLanguage) {
	struct German : std::numpunct<char> {
		char do_decimal_point() const override { return ','; }
		char do_thousands_sep() const override { return '.'; }
		std::string do_grouping() const override { return "\3"; }
	};
	// The locale takes ownership of the facet and deletes it.
	std::locale before = std::locale::global(std::locale(std::locale(), new German));
	std::setlocale(LC_ALL, "de_DE.UTF-8"); // where the machine has it
	EXPECT_EQ(FillText("{0:N1} {1} {2}", {1234.5, 0.5f, 1000}), "1,234.5 0.5 1000");
	// Both settings hold for the whole process and would reach later tests.
	std::setlocale(LC_ALL, "C");
	std::locale::global(before);
}

TEST(Numbers, AreWrittenAlikeEverywhere) {
	EXPECT_EQ(NumberText(2.5), "3");
	EXPECT_EQ(NumberText(-2.5), "-3");
	EXPECT_EQ(NumberText(-0.2), "0");
	EXPECT_EQ(NumberText(1234.5, 2), "1234.50");
	// 0.145f is really about 0.144999996, yet it has to round as the 0.145 that was written.
	EXPECT_EQ(NumberText(0.145f, 2), "0.15");
	EXPECT_EQ(NumberText(123456789), "123456789");
	EXPECT_EQ(PercentText(0.15f, 1), "15%");
	EXPECT_EQ(PercentText(0.125f, 1), "12.5%");
	EXPECT_EQ(PercentText(0.075f, 2), "7.50%");
	EXPECT_EQ(PercentText(0.126f), "13%");
	EXPECT_EQ(PercentText(-0.1f, 1), "-10%");
}

TEST(Numbers, FollowPatterns) {
	struct {
		double number;
		const char *pattern, *text;
	} cases[] = {{1234567.5, "N0", "1,234,568"}, {-1234.5, "N1", "-1,234.5"}, {999, "N0", "999"}, {7, "D2", "07"},
	    {-7, "D3", "-007"}, {123, "D2", "123"}, {2.5, "F0", "3"}, {0.125, "f2", "0.13"}, {0.456, "P0", "46%"},
	    {12.5, "P0", "1,250%"}, {0.5, "0", "1"}, {0.5, "0.00", "0.50"}, {3, "00.0", "03.0"}, {0.07f, "0%", "7%"},
	    {2.5, "", "2.5"}};
	for (auto& c : cases) EXPECT_EQ(NumberText(c.number, c.pattern), c.text) << c.number << " by " << c.pattern;
}

TEST(Numbers, FillTexts) {
	// 2.25 becomes "2.3" and is padded on the left to six characters. A negative width pads on the
	// right.
	EXPECT_EQ(FillText("{0}:{1:D2} {2,6:0.0}|{3,-3}|{4}", {1, 5, 2.25f, "ab", 0.1f}), "1:05    2.3|ab |0.1");
	EXPECT_EQ(FillText("{1} of {0} {coins} {", {"a", "b"}), "b of a {coins} {");
	// A number without an argument empties the whole text, whereas names in braces stay as they
	// are.
	EXPECT_EQ(FillText("{0} and {2}", {"a", "b"}), "");
}
