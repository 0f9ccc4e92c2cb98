/*
 * Times the animators' step alone for 200 figures built in code. Sixty whole frames first bring
 * them into motion, so the measured loop can call only Animate and leave out the rest of a frame.
 */
#include <benchmark/benchmark.h>

#include "engine/anim/Animator.h"

/// 200 bodies of seven parts that walk and shoot.
static void Animate200Bodies(benchmark::State& state) {
	World w({.assets = {"assets"}});
	for (int i = 0; i < 200; i++) {
		auto* o = w.Create("body");
		auto* body = w.Create("Body", o);
		for (const char* part : {"Head", "HandLeft", "HandRight"}) w.Create(part, body);
		for (const char* part : {"FootLeft", "FootRight"}) w.Create(part, o);
		// Found by name, so the hands must already exist.
		w.Create("Weapon", body->Find("HandRight"));
		auto* a = o->AddComponent<Animator>();
		a->SetController("Animations/Body");
		a->SetBool("Moving", true);
		a->SetBool("Shooting", true);
	}
	for (int i = 0; i < 60; i++) w.Frame(0.016f);
	auto& all = w.Get<Animators>();
	for (auto _ : state) all.Animate(0.016f, 0.016f);
}
BENCHMARK(Animate200Bodies)->Unit(benchmark::kMillisecond);
