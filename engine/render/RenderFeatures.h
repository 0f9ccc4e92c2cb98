#pragma once
#include "engine/core/World.h"
#include "engine/render/Material.h"

/// How creases, and the places where things stand, are darkened.
struct ScreenSpaceAmbientOcclusionSettings {
	CLASS_ENUM(DepthSource, Depth, DepthNormals)
	CLASS_ENUM(NormalQuality, Low, Medium, High)

	bool Downsample = false; // by the three divisors below; else all pictures have the screen's size
	bool AfterOpaque = false; // darkens the finished solids; else their shaders take it as less light from all around
	DepthSource Source = DepthSource::DepthNormals; // Depth: normals are guessed from it, which spares drawing them
	NormalQuality NormalSamples = NormalQuality::Medium; // of that guess
	float Intensity = 3;
	float DirectLightingStrength = 0.25f; // how much it takes from the sun's light too, 0 to 1
	float Radius = 0.035f; // m
	int SampleCount = 4;
	int DownsampleCount = 4, BlurDownsampleCount = 4, FinalDownsampleCount = 4;
	FIELDS(Downsample, AfterOpaque, Source, NormalSamples, Intensity, DirectLightingStrength, Radius, SampleCount,
	    DownsampleCount, BlurDownsampleCount, FinalDownsampleCount)

	bool HasEffect() const { return Intensity > 0 && Radius > 0 && SampleCount > 0; }
	/// Of the picture that has this divisor.
	Int2 SizeOn(Int2 screen, int divisor) const { return glm::max(screen / (Downsample ? std::max(divisor, 1) : 1), Int2(1)); }
};

/// The occlusion that the player's setting switches on: "settings/SSAO".
class OptimizedSSAO : public DataAsset {
	DATA_ASSET(OptimizedSSAO, DataAsset)

public:
	ScreenSpaceAmbientOcclusionSettings m_Settings;
	FIELDS(m_Settings)
};

/// While one is switched on, the world is drawn in blocks; the interface stays sharp.
class PixelateRenderFeature : public Component {
	COMPONENT(PixelateRenderFeature, Component)

public:
	/// AfterOpaques leaves particles, trails and lines sharp.
	CLASS_ENUM(RenderPassEvent, AfterOpaques, AfterRendering)

	RenderPassEvent renderPassEvent = RenderPassEvent::AfterRendering;
	Asset<Material> pixelateMaterial; // its colour and its grey tint the blocks; without one nothing happens
	int pixelSize = 8; // screen pixels along a block
	FIELDS(renderPassEvent, pixelateMaterial, pixelSize)
};
