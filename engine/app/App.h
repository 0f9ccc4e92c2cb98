#pragma once
#include <string>
#include <vector>

class World;

/// The program's version, for whoever shows it.
inline constexpr const char* AppVersion = "0.1.0";

/// Runs the game as its command line asks (`--help` lists the options), beginning with the given scene.
/// Returns the program's exit code.
int RunApp(const std::vector<std::string>& commandLine, std::string firstScene);

/// Makes all engine parts, in the order in which a frame needs them.
void MakeEngineParts(World& world);

/// The folder with all content: "assets" beside the program or above it.
std::string AssetsFolder();
