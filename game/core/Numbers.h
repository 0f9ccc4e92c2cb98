#pragma once
#include <string>
#include <string_view>
#include <vector>

/// Rounds a product up the way all damage and prices do: 10 % more than 10 is 11, not 12.
int CeilMul(double a, double b);

// Numbers are written the same way whatever the machine's language is: "-1234.5".

/// With exactly so many decimals; halves go away from zero.
std::string NumberText(double number, int decimals = 0);
/// 0.15 is "15%"; what is no whole percent gets its decimals: 0.125 with one is "12.5%".
std::string PercentText(double share, int decimals = 0);

/// Puts the values in the places of "{0}", "{1}"... A text that asks for a value which is not there is reported
/// and comes back empty.
std::string FillText(std::string_view text, const std::vector<std::string>& values);
