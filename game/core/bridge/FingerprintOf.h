#pragma once
#include <cstdint>
#include <string>

/// Some digits by which a text is known again, the same on every machine (FNV-1a).
inline std::string FingerprintOf(const std::string& text) {
	uint64_t hash = 14695981039346656037u;
	for (char c : text) hash = (hash ^ uint8_t(c)) * 1099511628211u;
	return std::to_string(hash);
}
