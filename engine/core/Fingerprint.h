/*
 * Folds values into one 64-bit sum, eight bytes at a time. Both << operators pass their parts
 * through Add, which multiplies after each one, so the order of the values counts as well as their
 * bytes.
 */
#pragma once
#include <cstdint>
#include <cstring>
#include <string_view>
#include <type_traits>

/// Boils whatever a picture depends on down to one number: it is drawn anew only when that changes.
class Fingerprint {
public:
	explicit Fingerprint(uint64_t seed = 0) : sum_(seed * Factor + 1) {}
	template <class T>
	    requires std::is_trivially_copyable_v<T>
	Fingerprint& operator<<(const T& v) {
		// Zeroed first, because the last part may be filled only partly: 12 bytes take 2 parts.
		uint64_t parts[(sizeof(T) + 7) / 8] = {};
		std::memcpy(parts, &v, sizeof v);
		for (uint64_t part : parts) Add(part);
		return *this;
	}
	Fingerprint& operator<<(std::string_view bytes) {
		// The length tells "a" from "a\0", whose zero-filled rests are equal.
		Add(bytes.size());
		for (; bytes.size() >= 8; bytes.remove_prefix(8)) {
			uint64_t part;
			std::memcpy(&part, bytes.data(), 8);
			Add(part);
		}
		uint64_t rest = 0;
		if (!bytes.empty()) std::memcpy(&rest, bytes.data(), bytes.size());
		Add(rest);
		return *this;
	}
	operator uint64_t() const { return sum_; }

private:
	static constexpr uint64_t Factor = 0x9E3779B97F4A7C15u;
	void Add(uint64_t part) {
		sum_ = (sum_ ^ part) * Factor;
		sum_ ^= sum_ >> 29;
	}
	uint64_t sum_;
};
