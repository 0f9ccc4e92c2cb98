/*
 * Holds GLSL text in pieces, from which shader programs are put together. Pieces without a main(),
 * such as Corner, Air, Light and Pattern, define functions and have to stand before the code that
 * calls them; Light also reads eye, which Air declares. A vertex shader and its fragment shader
 * need the same LINED, CUTS and LARGE, which change what passes between them. Passes hand on
 * textures: depth seen from the sun answers Sunlit(), while depths and normals become occlusion,
 * which is blurred, then read by Reaching() or turned into a darkening colour. Seen() returns
 * roots again, so later steps work on those.
 */
#pragma once

// The shader sources of the 3D picture. Colours are worked on in squared (nearly linear) form.
namespace Shaders {

/// Shared by all that draw meshes: where a corner of an instance is. The instance's matrix comes in rows.
inline constexpr char Corner[] = R"(
layout(location = 0) in vec3 place;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec3 outward;
layout(location = 3) in vec2 at;
layout(location = 4) in vec4 cornerColor;
layout(location = 5) in vec4 rowX;
layout(location = 6) in vec4 rowY;
layout(location = 7) in vec4 rowZ;
layout(location = 8) in vec4 color;
layout(location = 9) in vec4 emission; // a: how much of it is there
layout(location = 10) in vec4 outline; // a: width / 4

vec3 InWorld(vec3 p) { return vec3(dot(rowX, vec4(p, 1.0)), dot(rowY, vec4(p, 1.0)), dot(rowZ, vec4(p, 1.0))); }
vec3 SquaredScale() { return rowX.xyz * rowX.xyz + rowY.xyz * rowY.xyz + rowZ.xyz * rowZ.xyz; }
vec3 Scale() { return sqrt(SquaredScale()); }
vec3 TurnedBy(vec3 n) {
	n /= max(SquaredScale(), vec3(1e-8));
	return normalize(vec3(dot(rowX.xyz, n), dot(rowY.xyz, n), dot(rowZ.xyz, n)));
}
)";

/// Opens things in front of what the player must see: a round hole with a soft rim of dots.
inline constexpr char Hole[] = R"(
uniform vec4 hole; // centre and radius on the screen, depth of what must be seen
uniform float opening; // share of that radius
float Openness() { return 1.0 - smoothstep(0.75, 1.0, distance(gl_FragCoord.xy, hole.xy) / max(hole.z * opening, 1.0)); }
/// An ordered pattern of dots: of each square of 16 pixels, those that open first to last.
float DotsOrder() {
	vec2 fine = mod(floor(gl_FragCoord.xy), 2.0), coarse = mod(floor(gl_FragCoord.xy * 0.5), 2.0);
	vec2 both = vec2(abs(fine.x - fine.y), abs(coarse.x - coarse.y));
	return dot(vec4(both, fine.x, coarse.x), vec4(8.0, 2.0, 4.0, 1.0));
}
bool IsOpen() { return 1.0 / gl_FragCoord.w < hole.w && Openness() * 0.85 > (DotsOrder() + 0.5) / 16.0; }
/// An outline is the far side of its thing: left in the hole, it would show as a black inside.
bool IsLineOpen() { return Openness() > 0.0 && 1.0 / gl_FragCoord.w < hole.w + 3.0; }
/// What shines through anyway gets thinner there, without dots, down to so many metres behind the depth of the hole.
float Thinned(float behind) { return 1.0 - 0.85 * Openness() * step(1.0 / gl_FragCoord.w, hole.w + behind); }
)";

// The shaders of solid things are switched by #define, since branches would cost more: LIT where a thing takes
// light, SHADED with the number of samples where shadows fall, GLOSSY where it shines or has a rim, HAZY where it may
// be far away, CUTS where it is partly filled, OPENS where it may reach into the hole, THINS where it does and shines
// through anyway, PICTURE where it has a texture, OCCLUDED where it reads the occlusion, PATTERN with the kind of its
// pattern.

/// What lies between a surface and the sun, and between it and the eye.
inline constexpr char Air[] = R"(
uniform sampler2DShadow sunMap;
uniform float shadow;
uniform vec3 eye, haze;
uniform vec2 hazeRange;

float Sunlit(vec3 inSunMap) {
#ifndef SHADED
	return 1.0;
#elif SHADED == 1
	return mix(1.0, textureLod(sunMap, inSunMap, 0.0), shadow);
#else
	// Sixteen texels, weighted like a tent around the place, by four looks between them.
	vec2 size = vec2(textureSize(sunMap, 0)), texel = 1.0 / size, at = inSunMap.xy * size + 0.5, middle = floor(at), f = at - middle;
	vec2 low = 3.0 - 2.0 * f, high = 1.0 + 2.0 * f;
	vec4 looks = vec4((2.0 - f) / low - 1.5, f / high + 0.5) * texel.xyxy + (middle * texel).xyxy;
	float s = low.x * low.y * textureLod(sunMap, vec3(looks.xy, inSunMap.z), 0.0);
	s += high.x * low.y * textureLod(sunMap, vec3(looks.zy, inSunMap.z), 0.0);
	s += low.x * high.y * textureLod(sunMap, vec3(looks.xw, inSunMap.z), 0.0);
	s += high.x * high.y * textureLod(sunMap, vec3(looks.zw, inSunMap.z), 0.0);
	return mix(1.0, s / 16.0, shadow);
#endif
}
vec4 Hazy(vec4 color, vec3 world) {
#ifdef HAZY
	color.rgb = mix(color.rgb, haze, smoothstep(hazeRange.x, hazeRange.y, distance(eye, world)));
#endif
	return color;
}
)";

/// How much of the light from all around (x) and of the sun's (y) reaches this pixel.
inline constexpr char Occluded[] = R"(
#ifdef OCCLUDED
uniform sampler2D occlusion;
uniform vec3 occlusionUse; // the size of a pixel; how much it takes from the sun
vec2 Reaching() {
	float left = textureLod(occlusion, gl_FragCoord.xy * occlusionUse.xy, 0.0).r;
	return vec2(left, mix(1.0, left, occlusionUse.z));
}
#else
vec2 Reaching() { return vec2(1.0); }
#endif
)";

/// What becomes of a surface's colour in the light. Colours need no more than half the precision, which phones work out faster.
inline constexpr char Light[] = R"(
uniform vec3 toSun;
uniform mediump vec3 sunColor, above, below; // squared
uniform mediump vec4 materialColor;
uniform mediump vec4 surface; // shine, rim, grey, glow

mediump vec4 Seen(
    mediump vec4 base, mediump vec3 shining, vec3 facing, vec3 world, mediump float sunlit, mediump float open) {
	base.rgb = mix(base.rgb, vec3(dot(base.rgb, vec3(0.3, 0.59, 0.11))), surface.z);
	mediump vec3 color = base.rgb * base.rgb;
#ifdef LIT
	mediump float direct = smoothstep(-0.15, 1.0, dot(facing, toSun)) * sunlit;
	mediump vec3 light = mix(below, above, facing.y * 0.5 + 0.5) * open + sunColor * direct;
	light *= 1.0 - 0.35 * (1.0 - smoothstep(0.0, 0.7, world.y)) * (1.0 - max(facing.y, 0.0)); // less reaches corners
	color *= light;
#ifdef GLOSSY
	vec3 toEye = normalize(eye - world);
	mediump float edge = 1.0 - max(dot(facing, toEye), 0.0);
	edge *= edge;
	color = color * (1.0 + surface.y * 2.0 * edge) + surface.y * 0.12 * edge * above;
	color += surface.x * smoothstep(0.955, 0.98, dot(facing, normalize(toSun + toEye))) * direct * sunColor;
#endif
#endif
	return vec4(sqrt(color) + shining + base.rgb * surface.w, base.a);
}
)";

// For fragment shaders, since fwidth needs neighbouring pixels. The largest part of ownNormal
// picks the plane on which the pattern lies, and pattern.x scales it. Joints come from the
// distance to the nearest edge of a cell: at 0.1 of a tile, within is 0.4 and joint 0.1, so it is
// plain; up to 0.02 it is darkened in full, then fades over about 1.5 pixels. With strength 0.5 a
// joint halves the colour, and a cell's own chance takes up to 0.3 more. mod() stays positive
// below zero, so checkers alternate across the origin too. The Pattern names must be defined
// before the #if lines.
inline constexpr char Pattern[] = R"(
#ifdef PATTERN
uniform vec2 pattern; // size, strength
in vec3 own, ownNormal;

#ifdef NOISE
uniform sampler2D noise; // NOISE cells along each side
float Soft(vec2 p) { return textureLod(noise, p / float(NOISE), 0.0).r; }
float Chance(vec2 cell) { return Soft(cell); }
#else
float Chance(vec2 cell) {
	vec3 q = fract(cell.xyx * 0.1031);
	q += dot(q, q.yzx + 33.33);
	return fract((q.x + q.y) * q.z);
}
float Soft(vec2 p) { // from the chance of one cell to that of the next
	vec2 i = floor(p), f = fract(p);
	f = f * f * (3.0 - 2.0 * f);
	return mix(mix(Chance(i), Chance(i + vec2(1, 0)), f.x), mix(Chance(i + vec2(0, 1)), Chance(i + vec2(1, 1)), f.x), f.y);
}
#endif
/// Darkens joints and tells neighbours apart a little; 1 is the plain colour.
#if PATTERN == PatternBlotches
float Patterned() { // the same from all sides, for round things
	vec3 q = own / pattern.x;
	float patches = (Soft(q.xz + q.y * 0.7) + Soft(q.xy * 1.3 + q.z * vec2(0.7, -1.2) + 7.0)) * 0.5;
	return 1.0 - pattern.y * smoothstep(0.46, 0.54, patches);
}
#else
float Patterned() {
	vec3 side = abs(ownNormal);
	vec2 p = side.y > side.x && side.y > side.z ? own.xz : side.x > side.z ? own.zy : own.xy;
	p /= pattern.x;
#if PATTERN == PatternChecker
	return mod(floor(p.x) + floor(p.y), 2.0) < 0.5 ? 1.0 : 1.0 - pattern.y;
#elif PATTERN == PatternStripes
	return fract(p.x) < 0.5 ? 1.0 : 1.0 - pattern.y;
#else
#if PATTERN == PatternTiles
	const vec2 cell = vec2(1.0);
#elif PATTERN == PatternPlanks
	const vec2 cell = vec2(3.0, 0.5);
	p.x += 3.0 * Chance(vec2(floor(p.y * 2.0), 3.0));
#else
	const vec2 cell = vec2(1.0, 0.5);
	p.x += 0.5 * mod(floor(p.y * 2.0), 2.0);
#endif
	p /= cell;
	vec2 within = abs(fract(p) - 0.5) * cell;
	float joint = min(cell.x * 0.5 - within.x, cell.y * 0.5 - within.y);
	float soft = max(fwidth(joint), 0.002);
	return (1.0 - pattern.y * 0.6 * Chance(floor(p))) * (1.0 - pattern.y * (1.0 - smoothstep(0.02, 0.02 + soft * 1.5, joint)));
#endif
}
#endif
#endif
)";

/// Each pixel has its own light.
inline constexpr char SolidVertex[] = R"(
uniform mat4 toScreen;
uniform mat4 toSunMap;
uniform vec3 boxLow, boxSize; // of the mesh
uniform float patternJoins;
#ifdef LINED
uniform float width; // m for each m of distance
uniform vec4 materialOutline;
flat out vec4 line; // a: whether this is part of the dark line around the thing
#endif
out vec3 n, world, own, ownNormal, inSunMap;
out vec4 tint;
out vec3 shining;
out vec2 textureAt;
#ifdef CUTS
out vec4 part; // place in the box from 0 to 1; how much is there
#endif

void main() {
	world = InWorld(place);
#ifdef LINED
	bool isLine = dot(normal, normal) < 0.5;
	n = TurnedBy(isLine ? outward : normal);
	if (isLine) world += n * width * (toScreen * vec4(world, 1.0)).w * outline.a * 4.0;
	line = vec4(outline.rgb == vec3(0.0) ? materialOutline.rgb : outline.rgb, isLine ? 1.0 : 0.0);
#else
	n = TurnedBy(normal);
#endif
	own = mix(place * Scale(), world, patternJoins);
	ownNormal = mix(normal, n, patternJoins);
	tint = color * cornerColor;
	shining = emission.rgb;
	textureAt = at;
	inSunMap = (toSunMap * vec4(world + n * 0.04, 1.0)).xyz * 0.5 + 0.5;
#ifdef CUTS
	part = vec4((place - boxLow) / max(boxSize, vec3(1e-4)), emission.a);
#endif
	gl_Position = toScreen * vec4(world, 1.0);
}
)";

// The texture and the pattern come before the first return or discard, as their derivatives are
// undefined once neighbouring pixels may have gone different ways. n is normalised again because
// blending between corners shortens it. CUTS keeps what lies below part.w: by height in the mesh's
// box, or for a flat thing by the angle around its y axis, from +z towards +x. At part.x 1 and
// part.z 0.5 that angle is 0.25 of a turn, so the pixel stays when 0.3 is there and goes at 0.2.
// The test for part.w below 1 keeps a full thing whole, even where rounding lifts its place above
// 1.
inline constexpr char SolidFragment[] = R"(
uniform sampler2D picture;
uniform vec4 tiles; // repeats and shift of the texture
uniform float flatThing;
in vec3 n, world, inSunMap;
in mediump vec4 tint;
in mediump vec3 shining;
in vec2 textureAt;
#ifdef CUTS
in vec4 part;
#endif
#ifdef LINED
flat in vec4 line;
#endif
out vec4 pixel;

void main() {
	mediump vec4 base = tint * materialColor;
#ifdef PICTURE
	base *= texture(picture, textureAt * tiles.xy + tiles.zw);
#endif
#ifdef PATTERN
	base.rgb *= Patterned();
#endif
#ifdef LINED
	if (line.a > 0.5) {
#ifdef OPENS
		if (IsLineOpen()) discard;
#endif
		pixel = vec4(line.rgb, 1.0);
		return;
	}
#endif
	vec2 reaching = Reaching();
	pixel = Hazy(Seen(base, shining, normalize(n), world, Sunlit(inSunMap) * reaching.y, reaching.x), world);
#ifdef CUTS
	float there = flatThing > 0.5 ? fract(atan(part.x - 0.5, part.z - 0.5) / 6.2832 + 1.0) : part.y;
	if (part.w < 1.0 && there > part.w) discard;
#endif
#ifdef OPENS
	if (IsOpen()) discard;
#endif
#ifdef THINS
	pixel.a *= Thinned(0.8); // it may lie close around him
#endif
}
)";

/// The lowest quality works out the light for corners only. Small things take their shadow and haze there too,
/// LARGE ones in each pixel.
inline constexpr char CoarseVertex[] = R"(
uniform mat4 toScreen;
uniform mat4 toSunMap;
uniform float patternJoins;
out vec4 seen;
out vec3 shaded, world, own, ownNormal, inSunMap;

void main() {
	world = InWorld(place);
	vec3 n = TurnedBy(normal);
	vec4 base = color * cornerColor * materialColor;
	inSunMap = (toSunMap * vec4(world + n * 0.06, 1.0)).xyz * 0.5 + 0.5;
#ifdef LARGE
	own = mix(place * Scale(), world, patternJoins);
	ownNormal = mix(normal, n, patternJoins);
	seen = Seen(base, emission.rgb, n, world, 1.0, 1.0);
	shaded = Seen(base, emission.rgb, n, world, 0.0, 1.0).rgb;
#else
	seen = Hazy(Seen(base, emission.rgb, n, world, Sunlit(inSunMap), 1.0), world);
#endif
	gl_Position = toScreen * vec4(world, 1.0);
}
)";
inline constexpr char CoarseFragment[] = R"(
in vec4 seen;
in vec3 shaded, world, inSunMap;
out vec4 pixel;

void main() {
#ifdef OPENS
	if (IsOpen()) discard;
#endif
	pixel = seen;
#ifdef LARGE
	float sunlit = Sunlit(inSunMap);
	pixel.rgb = mix(shaded, seen.rgb, sunlit * (1.25 - 0.25 * sunlit)); // near to mixing their squares
#ifdef PATTERN
	pixel.rgb *= Patterned();
#endif
	pixel = Hazy(pixel, world);
#endif
#ifdef OCCLUDED
	pixel.rgb *= sqrt(dot(Reaching(), vec2(0.5))); // the two kinds of light are mixed by now
#endif
#ifdef THINS
	pixel.a *= Thinned(0.8); // it may lie close around him
#endif
}
)";

/// The dark line around things: the same mesh a little fatter, seen from inside.
inline constexpr char OutlineVertex[] = R"(
uniform mat4 toScreen;
uniform float width; // m for each m of distance
uniform vec4 materialOutline;
flat out vec3 line;

void main() {
	vec3 world = InWorld(place);
	float depth = (toScreen * vec4(world, 1.0)).w;
	world += TurnedBy(outward) * width * depth * outline.a * 4.0;
	line = outline.rgb == vec3(0.0) ? materialOutline.rgb : outline.rgb;
	gl_Position = toScreen * vec4(world, 1.0);
}
)";
inline constexpr char OutlineFragment[] = R"(
flat in vec3 line;
out vec4 pixel;
void main() {
#ifdef OPENS
	if (IsLineOpen()) discard;
#endif
	pixel = vec4(line, 1.0);
}
)";

// InWorld() comes from Corner, which has to stand before this. toScreen is the sun's view here and
// must be the matrix that SolidVertex and CoarseVertex get as toSunMap, or they look up the wrong
// texels. The mesh is drawn where it is, while those two move their place 0.04 or 0.06 along the
// normal before they look; without that gap a lit surface would shade itself in stripes.
inline constexpr char SunMapVertex[] = R"(
uniform mat4 toScreen;
void main() { gl_Position = toScreen * vec4(InWorld(place), 1.0); }
)";
// Depth is written without any help from the shader, and the map needs nothing else, but OpenGL ES
// 3.0 links no program that lacks a fragment shader. As nothing is discarded here, a thing drawn
// with this casts its whole shadow, whatever CUTS or OPENS take from its picture.
inline constexpr char SunMapFragment[] = "void main() {}\n";

/// Covers the screen with one triangle.
inline constexpr char WholeVertex[] = R"(
uniform float depth;
out vec2 at;
void main() {
	at = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
	gl_Position = vec4(at * 2.0 - 1.0, depth, 1.0);
}
)";
/// Covers the screen but for a hole, with a strip of eight triangles around it.
inline constexpr char FrameVertex[] = R"(
uniform vec4 hole; // its low and high corner, from 0 to 1
out vec2 at;
void main() {
	int corner = gl_VertexID / 2 & 3;
	vec2 side = vec2(corner == 1 || corner == 2, corner > 1);
	at = gl_VertexID % 2 == 0 ? side : mix(hole.xy, hole.zw, side);
	gl_Position = vec4(at * 2.0 - 1.0, 0.0, 1.0);
}
)";
// Takes at from WholeVertex or FrameVertex, which both give 0 at the lower edge of the screen and
// 1 at the upper one. The blend is level at both ends and steepest in the middle: a quarter of the
// way up holds about 0.16 of top, half way up holds half. It depends on the place on the screen
// alone, so turning the camera changes the sky only if top and bottom are set anew. Both colours
// are mixed as they come, without squaring.
inline constexpr char SkyFragment[] = R"(
uniform vec3 top, bottom;
in vec2 at;
out vec4 pixel;
void main() { pixel = vec4(mix(bottom, top, smoothstep(0.0, 1.0, at.y)), 1.0); }
)";

/// Specks, trails and lines: loose quads in world space.
inline constexpr char SpeckVertex[] = R"(
layout(location = 0) in vec3 place;
layout(location = 1) in vec3 at; // -1 to 1 across and along; kind
layout(location = 2) in vec4 color;
uniform mat4 toScreen;
out vec3 across;
out vec4 tint;
void main() {
	across = at;
	tint = color;
	gl_Position = toScreen * vec4(place, 1.0);
}
)";
// there is how much of the shape covers a pixel, solid how much of what lies behind it hides. The
// colour leaves multiplied by there, so blending has to add it in full and keep 1 - alpha of the
// background. A glow at r 0.5 has there 0.25 and alpha 0: it only adds light. A flame at 0.8 has
// alpha 0.6 and lets 0.4 through. soft keeps rims about a pixel wide at any size; it is worked out
// before the branches, where derivatives are still defined. Rounding guards kind against
// interpolation. An unlisted kind fills its quad, and those below 0 skip the thinning.
inline constexpr char SpeckFragment[] = R"(
in vec3 across;
in vec4 tint;
out vec4 pixel;

void main() {
	vec2 p = across.xy;
	int kind = int(floor(across.z + 0.5));
	float r = length(p), soft = fwidth(r) * 1.2 + 0.001, there = 1.0, solid = 1.0;
	vec3 color = tint.rgb;
	if (kind == SpeckBall) { // lit from above, with a dark line
		there = 1.0 - smoothstep(1.0 - soft, 1.0, r);
		color *= mix(0.72, 1.12, smoothstep(-0.5, 0.6, p.y - p.x * 0.3));
		color = mix(color, color * 0.25, smoothstep(0.74, 0.74 + soft, r));
	} else if (kind == SpeckPuff) {
		there = 1.0 - smoothstep(0.86 - soft, 0.98, r);
		color *= mix(0.82, 1.06, smoothstep(-0.4, 0.3, p.y - p.x * 0.3));
	} else if (kind == SpeckGlow) {
		there = pow(max(1.0 - r, 0.0), 2.0) + 0.6 * (1.0 - smoothstep(0.2, 0.45, r));
		solid = 0.0;
	} else if (kind == SpeckRing) {
		there = smoothstep(0.72 - soft, 0.78, r) * (1.0 - smoothstep(1.0 - soft, 1.0, r));
	} else if (kind == SpeckStar) {
		float a = atan(p.x, p.y), turn = 6.2832 / 5.0, b = abs(mod(a + turn * 0.5, turn) - turn * 0.5);
		float edge = r * (cos(b) + sin(b) * 1.35);
		there = 1.0 - smoothstep(0.96 - soft, 0.98, edge);
		color = mix(color, color * 0.3, smoothstep(0.7, 0.7 + soft, edge));
	} else if (kind == SpeckChip) {
		float edge = max(abs(p.x), abs(p.y));
		there = 1.0 - smoothstep(1.0 - soft, 1.0, edge);
	} else if (kind == SpeckDrop) { // its tip up
		vec2 q = vec2(p.x * 1.5 / max(0.15, 0.85 - p.y * 0.75), p.y);
		float edge = max(length(q * vec2(0.62, 1.0)), abs(p.y));
		there = 1.0 - smoothstep(0.94 - soft, 0.98, edge);
		color *= mix(0.8, 1.15, smoothstep(-0.8, 0.4, p.y));
	} else if (kind == SpeckHeart) {
		vec2 q = vec2(abs(p.x), p.y + 0.1) * 1.1;
		float edge = length(q - vec2(0.0, sqrt(abs(q.x)) * 0.55));
		there = 1.0 - smoothstep(0.78 - soft, 0.8, edge);
	} else if (kind == FlatLookRibbon) { // soft along its sides
		there = 1.0 - smoothstep(0.75, 1.0, abs(p.x));
	} else if (kind == FlatLookBeam) { // bright core
		float side = abs(p.x);
		there = 1.0 - smoothstep(0.6, 1.0, side);
		color = mix(vec3(1.0), color, smoothstep(0.1, 0.55, side));
	} else if (kind == SpeckFlame) { // a tongue with a bright heart, more light than body
		float up = p.y * 0.5 + 0.5, x = p.x - 0.22 * up * sin(up * 6.0);
		float edge = length(vec2(x / max(0.08, 1.02 - up * up * 0.95) * 1.25, p.y));
		there = 1.0 - smoothstep(0.88, 1.0, edge);
		color = mix(color, vec3(1.0, 0.96, 0.72), 0.85 - 0.85 * smoothstep(0.3, 0.5, length(vec2(x * 1.5, p.y + 0.35))));
		there *= 0.8;
		solid = 0.75;
	} else if (kind == SpeckMist) { // a lobed cloud, thin at its rim
		there = 1.0 - smoothstep(0.35, 1.0, r * (1.09 + 0.09 * sin(atan(p.x, p.y) * 5.0)));
		color *= mix(0.85, 1.1, p.y * 0.5 + 0.5);
	} else if (kind == SpeckGlint) { // four thin rays
		float edge = sqrt(abs(p.x)) + sqrt(abs(p.y));
		there = 1.0 - smoothstep(0.85, 1.05, edge);
		color = mix(vec3(1.0), color, smoothstep(0.35, 0.8, edge));
		solid = 0.5;
	} else if (kind == SpeckBolt) { // a zigzag
		float side = abs(p.x - (abs(fract(p.y * 0.9 + 0.3) - 0.5) - 0.25) * 1.4) / (0.26 * (1.0 - p.y * p.y) + 0.001);
		there = 1.0 - smoothstep(0.8, 1.0, side);
		color = mix(vec3(1.0), color, smoothstep(0.2, 0.6, side));
	} else if (kind == SpeckBubble) { // a rim and a highlight
		float spot = 1.0 - smoothstep(0.16, 0.24, distance(p, vec2(-0.35, 0.4)));
		there = (1.0 - smoothstep(1.0 - soft, 1.0, r)) * max(spot, mix(0.22, 0.95, smoothstep(0.65, 0.9, r)));
		color = mix(color, vec3(1.0), spot);
	}
	there *= tint.a;
	if (kind >= 0) there *= Thinned(0.0); // a trail or a line may be what he must see to dodge
	pixel = vec4(color * there, there * solid);
}
)";

/// Which way each pixel faces, as the camera sees it.
inline constexpr char NormalsVertex[] = R"(
uniform mat4 toScreen, looking;
out vec3 facing;
void main() {
	facing = mat3(looking) * TurnedBy(normal);
	gl_Position = toScreen * vec4(InWorld(place), 1.0);
}
)";
// Packs parts from -1 to 1 into 0 to 1, since a plain colour texture holds nothing negative;
// OcclusionFragment undoes it with * 2.0 - 1.0, so both must change together. A part of -0.6 is
// stored as 0.2. The axes have to be those of Place() there, whose guessed normal for a wall
// straight ahead is (0, 0, -1), stored as (0.5, 0.5, 0). If looking had its z the other way round,
// the dot product with way would count what lies behind a surface instead of what stands before
// it.
inline constexpr char NormalsFragment[] = R"(
in vec3 facing;
out vec4 pixel;
void main() { pixel = vec4(normalize(facing) * 0.5 + 0.5, 1.0); }
)";

/// How much light reaches into creases: the more of its surroundings stand in front of a surface, the less. Red is that
/// light; the rest is the normal, by which the blur keeps to one surface.
inline constexpr char OcclusionFragment[] = R"(
uniform highp sampler2D depths;
uniform sampler2D normals;
uniform mat4 projection;
uniform float intensity, reach; // m
uniform int samples;
uniform int guess; // how well normals are guessed, 0 to 2; below 0 they are read
in vec2 at;
out vec4 pixel;

float Spread(float metres) { return metres * projection[2][3] + projection[3][3]; }
vec3 Place(ivec2 texel) {
	ivec2 size = textureSize(depths, 0);
	float z = texelFetch(depths, clamp(texel, ivec2(0), size - 1), 0).r * 2.0 - 1.0;
	float metres = (projection[3][2] - z * projection[3][3]) / (z * projection[2][3] - projection[2][2]);
	vec2 onScreen = (vec2(texel) + 0.5) / vec2(size) * 2.0 - 1.0;
	return vec3(onScreen * Spread(metres) / vec2(projection[0][0], projection[1][1]), metres);
}
/// Along the surface; the better guesses take the side on which it goes on.
vec3 Slope(ivec2 texel, ivec2 way, vec3 here) {
	vec3 on = Place(texel + way) - here;
	if (guess == 0) return on;
	vec3 back = here - Place(texel - way);
	vec2 off = vec2(on.z, back.z);
	if (guess == 2) off = 2.0 * off - vec2(Place(texel + 2 * way).z - here.z, here.z - Place(texel - 2 * way).z);
	return abs(off.x) < abs(off.y) ? on : back;
}

void main() {
	vec2 size = vec2(textureSize(depths, 0));
	ivec2 texel = ivec2(at * size);
	vec3 here = Place(texel);
	vec3 facing = guess < 0 ? texelFetch(normals, texel, 0).rgb * 2.0 - 1.0
	                        : normalize(cross(Slope(texel, ivec2(0, 1), here), Slope(texel, ivec2(1, 0), here)));
	vec2 radius = size * reach * 0.5 * vec2(projection[0][0], projection[1][1]) / Spread(here.z);
	ivec2 cell = ivec2(gl_FragCoord.xy) & 1; // four neighbours look four ways, and are mixed later
	float turn = float(cell.x + cell.y * 2) * 1.5708, hemmed = 0.0;
	for (int i = 0; i < samples; i++) {
		float angle = turn + float(i) * 2.4, part = (float(i) + 1.0) / float(samples);
		vec3 way = Place(texel + ivec2(round(vec2(cos(angle), sin(angle)) * radius * part))) - here;
		float far = length(way);
		hemmed += max(dot(way, facing) / (far + 0.02) - 0.15, 0.0) * (1.0 - smoothstep(reach, reach * 2.5, far));
	}
	pixel = vec4(1.0 - min(hemmed / float(samples) * intensity, 0.7), facing * 0.5 + 0.5);
}
)";
/// Each pixel becomes the mean of those beside it, on one line, that face its way.
inline constexpr char BlurFragment[] = R"(
uniform sampler2D picture;
uniform vec2 aside;
in vec2 at;
out vec4 pixel;
void main() {
	pixel = texture(picture, at);
	vec2 sum = vec2(0.0);
	for (int i = -2; i <= 2; i++) {
		vec4 other = texture(picture, at + aside * float(i));
		sum += vec2(other.r, 1.0) * float(3 - abs(i)) * (1.0 - smoothstep(0.15, 0.45, distance(other.gba, pixel.gba)));
	}
	pixel.r = sum.x / sum.y;
}
)";
// Red is the light that is left, so 1 gives white, which changes nothing in a picture multiplied
// by it. OcclusionFragment takes away at most 0.7, so red goes down to 0.3 and the darkest result
// is about (0.56, 0.51, 0.58), never the shade colour itself. Unlike Reaching(), this can't spare
// sunlight, because it knows nothing of how a pixel was lit. A surface that has already used
// OCCLUDED would be darkened twice.
inline constexpr char DarkenFragment[] = R"(
uniform sampler2D picture;
in vec2 at;
out vec4 pixel;
void main() { pixel = mix(vec4(0.37, 0.3, 0.4, 1.0), vec4(1.0), texture(picture, at).r); } // towards the colour of shade
)";

// Copies colour and alpha through the texture's own filter. At equal sizes each pixel falls on the
// middle of a texel and comes out unchanged; at others the filter decides between smooth and hard.
inline constexpr char WholeFragment[] = R"(
uniform sampler2D picture;
in vec2 at;
out vec4 pixel;
void main() { pixel = texture(picture, at); }
)";
// Grey comes before the tint, so a picture without colour can still be tinted. The weights add up
// to 1, which leaves white and greys as they are, while (1, 0.5, 0) becomes 0.595 at full grey.
// There is one look for each pixel: with a linear filter and a target half as large, it falls
// between four texels and gives their mean, but a much smaller target skips texels. The result is
// opaque, and tint's alpha has no effect.
inline constexpr char ShrinkFragment[] = R"(
uniform sampler2D picture;
uniform vec4 tint;
uniform float grey;
in vec2 at;
out vec4 pixel;
void main() {
	vec3 color = texture(picture, at).rgb;
	pixel = vec4(mix(color, vec3(dot(color, vec3(0.3, 0.59, 0.11))), grey) * tint.rgb, 1.0);
}
)";
// texelFetch goes round the filter, so texels stay hard-edged squares. For a picture 320 wide on
// 1280 pixels, pixel 5 has its middle at 5.5 / 1280, which is 1.375 texels and cuts down to texel
// 1, as for pixels 4 to 7. The last one gives 319.875, hence 319: middles of pixels stay below 1,
// so no clamp is needed against reading outside, which would be undefined. When the sizes don't
// divide evenly, some texels get a pixel more than others.
inline constexpr char EnlargeFragment[] = R"(
uniform sampler2D picture;
in vec2 at;
out vec4 pixel;
void main() { pixel = texelFetch(picture, ivec2(at * vec2(textureSize(picture, 0))), 0); }
)";

} // namespace Shaders
