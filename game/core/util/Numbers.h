#pragma once
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

/// Rounds a product up the way all damage and prices do: 10 % more than 10 is 11, not 12.
int CeilMul(double a, double b);
/// Rounds up, and makes good for it: what that has added is remembered, and once it comes to a whole point, a number gets one
/// less, though never under 1.
class FairRounding {
public:
	int Up(double number);

private:
	double added_ = 0;
};
/// Stops at the ends of int's range: for numbers that come from a save.
int SaturatedSum(int a, int b);

// Numbers are written the same way whatever the machine's language is: "-1234.5".

/// With exactly so many decimals; halves go away from zero.
std::string NumberText(double number, int decimals = 0);
/// By a pattern: 1234.5 is "1,235" by "N0", "1234.50" by "F2" or "0.00"; 7 is "07" by "D2"; 0.15 is "15%" by "P0".
std::string NumberText(double number, std::string_view pattern);
/// 0.15 is "15%"; what is no whole percent gets its decimals: 0.125 with one is "12.5%".
std::string PercentText(double share, int decimals = 0);

/// What FillText puts into a text: a number or another text.
struct TextValue {
	template <class N>
	    requires std::is_arithmetic_v<N>
	TextValue(N value) : isNumber(true), number(double(value)), text(Written(value)) {}
	template <class T>
	    requires std::is_convertible_v<T, std::string_view>
	TextValue(const T& value) : text(std::string_view(value)) {}

	bool isNumber = false;
	double number = 0;
	std::string text;

private:
	template <class N>
	static std::string Written(N value) {
		if constexpr (std::is_integral_v<N>)
			return std::to_string(value);
		else
			return Shortest(value);
	}
	static std::string Shortest(float value);
	static std::string Shortest(double value);
};
/// Puts the values in the places of "{0}", "{1}"... A place may ask for a width and a pattern: "{0}:{1:D2}",
/// "{0,6:N0}"; a negative width fills up behind the value. A text that asks for a value which is not there is
/// reported and comes back empty.
std::string FillText(std::string_view text, const std::vector<TextValue>& values);
/// With `with` in every place of `what`.
std::string Replaced(std::string text, std::string_view what, std::string_view with);
