#pragma once
#include <cmath>

#include "engine/core/Math.h"

/// Curves for values that are moved by hand: t and the result go from 0 to 1, some swing over in between.
/// Tweens bring their own (see Ease).
namespace EaseUtil {

inline float Linear(float t) { return t; }
inline float SmoothStep(float t) { return t * t * (3 - 2 * t); }

// A curve that starts slowly, run backwards, and both halves together.
template <class In>
float Out(In in, float t) {
	return 1 - in(1 - t);
}
template <class In>
float InOut(In in, float t) {
	return t < 0.5f ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2;
}
#define EASE_FAMILY(Name, formula) \
	inline float EaseIn##Name(float t) { return formula; } \
	inline float EaseOut##Name(float t) { return Out(EaseIn##Name, t); } \
	inline float EaseInOut##Name(float t) { return InOut(EaseIn##Name, t); }
EASE_FAMILY(Quad, t* t)
EASE_FAMILY(Cubic, t* t* t)
EASE_FAMILY(Quart, t* t* t* t)
EASE_FAMILY(Quint, t* t* t* t* t)
EASE_FAMILY(Expo, std::exp2(10 * t - 10)) // ends a thousandth off
EASE_FAMILY(Circ, 1 - std::sqrt(1 - t * t))
#undef EASE_FAMILY

// These two swing wider when both halves are joined.
inline float BackBy(float swing, float t) { return t * t * ((swing + 1) * t - swing); }
inline float EaseInBack(float t) { return BackBy(1.70158f, t); }
inline float EaseOutBack(float t) { return Out(EaseInBack, t); }
inline float EaseInOutBack(float t) {
	return InOut([](float u) { return BackBy(2.5949095f, u); }, t);
}
inline float ElasticBy(float period, float shift, float t) {
	return t == 0 || t == 1 ? t : -std::exp2(10 * t - 10) * std::sin((10 * t - shift) * 2 * Pi / period);
}
inline float EaseInElastic(float t) { return ElasticBy(3, 10.75f, t); }
inline float EaseOutElastic(float t) { return Out(EaseInElastic, t); }
inline float EaseInOutElastic(float t) {
	return InOut([](float u) { return ElasticBy(4.5f, 11.125f, u); }, t);
}

/// Falls and jumps up again three times.
inline float EaseOutBounce(float t) {
	if (t < 4 / 11.0f) return 121 / 16.0f * t * t;
	if (t < 8 / 11.0f) return 363 / 40.0f * t * t - 99 / 10.0f * t + 17 / 5.0f;
	if (t < 9 / 10.0f) return 4356 / 361.0f * t * t - 35442 / 1805.0f * t + 16061 / 1805.0f;
	return 54 / 5.0f * t * t - 513 / 25.0f * t + 268 / 25.0f;
}
inline float EaseInBounce(float t) { return Out(EaseOutBounce, t); }
inline float EaseInOutBounce(float t) { return InOut(EaseInBounce, t); }
/// The same with higher jumps.
inline float Bounce(float t) {
	constexpr float k = 7.5625f;
	auto jump = [t](float middle, float low) { return k * (t - middle / 2.75f) * (t - middle / 2.75f) + low; };
	if (t < 1 / 2.75f) return jump(0, 0);
	if (t < 2 / 2.75f) return jump(1.5f, 0.75f);
	if (t < 2.5f / 2.75f) return jump(2.25f, 0.9375f);
	return jump(2.625f, 0.984375f);
}

/// From `start` by `change` in `duration` seconds, swinging with an amplitude and a period (s, not 0).
inline float Elastic(float time, float start, float change, float duration, float amplitude, float period) {
	if (time == 0) return start;
	if (time / duration == 1) return start + change;
	bool tooLow = amplitude < std::abs(change);
	float height = tooLow ? change : amplitude;
	float shift = tooLow ? period / 4 : period / (2 * Pi) * std::asin(change / amplitude);
	float u = time / duration - 1;
	return start - height * std::exp2(10 * u) * std::sin((u * duration - shift) * 2 * Pi / period);
}

} // namespace EaseUtil
