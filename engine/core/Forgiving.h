#pragma once

/// While one lives, errors are only warnings: for reading a player's data, whose flaws are no fault of the content.
class Forgiving {
public:
	Forgiving();
	~Forgiving();
	Forgiving(const Forgiving&) = delete;
};
