#pragma once
#include <string>

class World;

/// Looks at one asset; everything that is wrong with it goes to LogError.
using ContentCheck = void (*)(World& world, const std::string& path);

/// Tells `--check` how to look at one kind of file, chosen by its place ("tables/"), its ending (".png") or both
/// ("Config/*.json"). Returns true, so that a .cpp can register with a static constant:
///
///	static const bool checked = AddContentCheck(".wav", [](World& w, const std::string& path) { w.assets.Load<Sound>(path); });
bool AddContentCheck(const std::string& files, ContentCheck check);

/// Looks through all content; the number of messages that came of it.
int CheckContent(World& world);
