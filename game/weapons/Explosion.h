#pragma once
#include "game/weapons/HitRecords.h"

/// A blast at a place: everybody in its sphere takes the full damage once.
struct Explosion {
	Vec3 center{0, 0, 0};
	float radius = 1; // m
	DamageInfo hit; // point, direction and type are filled in for each receiver
	uint32_t layers = 0;
	/// Whom it spares.
	std::function<bool(const ActorBase&)> spares;
	bool pushesInwards = false;
	std::string effect; // path of a template, made for a radius of `effectRadius`
	float effectRadius = 4.5f; // m
	std::string sound; // at most once in 0.01 s for each `soundKey`
	std::string soundKey;
	bool shakes = true; // the camera, at most once in 0.2 s

	void GoOff() const;
};
