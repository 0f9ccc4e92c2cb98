#pragma once
#include <string>

/// By it a second start calls the program that has the player's folder already.
class Doorbell {
public:
	explicit Doorbell(const std::string& folder);
	~Doorbell();
	Doorbell(const Doorbell&) = delete;
	/// Somebody has rung, and hears now that we come.
	bool HasRung() const;

	/// False when nobody comes.
	static bool Ring(const std::string& folder);

private:
	int number_ = -1;
};
