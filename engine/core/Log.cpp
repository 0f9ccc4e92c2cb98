/*
 * Sends messages to stderr and records errors in the current World, or hands them to its Faults
 * instead while those are kept. Without a World, errors are still printed.
 */
#include "engine/core/Log.h"

#include <cstdio>

#include "engine/core/Faults.h"
#include "engine/core/World.h"

void LogError(const std::string& text) {
	World* world = World::Current();
	if (world && world->Has<Faults>() && world->Get<Faults>().AreKept())
		return world->Get<Faults>().Add({.file = "", .text = text, .follows = true});
	std::fprintf(stderr, "error: %s\n", text.c_str());
	if (!world) return;
	world->errorCount++;
	// errorCount goes on past 100, so only the stored texts are limited.
	if (world->errors.size() < 100) world->errors.push_back(text);
}
void LogWarning(const std::string& text) { std::fprintf(stderr, "warning: %s\n", text.c_str()); }
void LogTrace(const std::string& text) {
	World* w = World::Current();
	if (w && w->options.trace) std::fprintf(stderr, "%s\n", text.c_str());
}
