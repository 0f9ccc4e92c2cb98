#pragma once

/// While one lives, nothing reaches the program's error output: for system libraries that complain there of what we find out
/// and tell ourselves.
class Silence {
public:
	Silence();
	~Silence();
	Silence(const Silence&) = delete;

private:
	int errors_;
};
