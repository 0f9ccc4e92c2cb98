#pragma once
#include <vector>

#include "engine/render/Visual.h"

/// A ribbon behind something that moves.
class Trail : public Visual {
	COMPONENT(Trail, Visual)

public:
	bool emitting = true;
	float time = 0.3f; // s until a piece is gone
	float width = 0.3f; // m at its head
	Curve widthOverLength; // factor from head (0) to tail (1); without keys it narrows evenly
	Gradient color; // from head to tail
	float step = 0.1f; // m between two pieces
	bool glow = true; // takes no light
	/// Forgets the way so far: call it after a jump, and when it comes from a pool.
	void Clear();
	void SetEmitting(bool on) { emitting = on; }

private:
	friend struct RenderPasses;
	struct Piece {
		Vec3 place;
		double at;
	};
	void OnEnable() override;
	void OnLateUpdate(float dt) override;
	FIELDS(emitting, time, width, widthOverLength, color, step, glow)
	OPERATIONS(Clear, SetEmitting)
	std::vector<Piece> pieces_; // oldest first
};

/// A straight band between two points: beams, chains, aiming lines.
class Line : public Visual {
	COMPONENT(Line, Visual)

public:
	Ref<SceneObject> from, to; // where set, the points follow them
	Vec3 start{0, 0, 0}, end{0, 0, 1}; // world places
	float width = 0.1f; // m
	Color color, endColor;
	bool glow = true; // takes no light
	void SetPoints(Vec3 a, Vec3 b) {
		start = a;
		end = b;
	}

private:
	friend struct RenderPasses;
	FIELDS(from, to, start, end, width, color, endColor, glow)
};
