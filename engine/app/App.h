#pragma once
#include <string>
#include <vector>

class World;

/// The program's version, for whoever shows it.
inline constexpr const char* AppVersion = "0.1.0";

/// The game that runs on this engine.
struct Program {
	std::string firstScene;
	std::string name; // on its window, and in the desktop's mixer
	std::string saves; // its folder among the player's data
	std::string about; // the first line of --help
};

/// Runs the game as its command line asks (`--help` lists the options). Returns the program's exit code.
int RunApp(const std::vector<std::string>& commandLine, const Program& program);

/// Makes all engine parts, in the order in which a frame needs them.
void MakeEngineParts(World& world);

/// The folder with all content: "assets" beside the program or above it.
std::string AssetsFolder();
