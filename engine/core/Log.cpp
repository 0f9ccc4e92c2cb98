#include "engine/core/Log.h"

#include <cstdio>

#include "engine/core/World.h"

void LogError(const std::string& text) {
	std::fprintf(stderr, "error: %s\n", text.c_str());
	if (World* w = World::Current()) {
		w->errorCount++;
		if (w->errors.size() < 100) w->errors.push_back(text);
	}
}
void LogWarning(const std::string& text) { std::fprintf(stderr, "warning: %s\n", text.c_str()); }
void LogTrace(const std::string& text) {
	World* w = World::Current();
	if (w && w->options.trace) std::fprintf(stderr, "%s\n", text.c_str());
}
