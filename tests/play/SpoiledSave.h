#pragma once
#include <string>
#include <vector>

class Random;

/// Gives this share of the values in a data folder's save, preferences and the services' files, also of those inside records, an
/// extreme value or one of another type, or takes them out. The files stay well-formed. Returns what it changed, a line each.
std::vector<std::string> SpoilSave(const std::string& folder, Random& random, float share);
