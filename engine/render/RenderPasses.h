#pragma once
#include <algorithm>
#include <map>
#include <memory>
#include <string>
#include <tuple>
#include <unordered_set>
#include <vector>

#include "engine/render/AmbientOcclusion.h"
#include "engine/render/Gpu.h"
#include "engine/render/Light.h"
#include "engine/render/MeshShape.h"
#include "engine/render/ModelView.h"
#include "engine/render/Particles.h"
#include "engine/render/Pixelate.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/render/Trail.h"

/// What the shader of specks draws besides. No Speck has a number below 0.
ENUM(FlatLook, Ribbon = -2, Beam)

/// An enumeration's members as a shader reads them: "#define PatternTiles 1".
template <class E>
std::string ForShader() {
	const EnumInfo& info = EnumOf(E{});
	std::string lines;
	for (auto& m : info.Members()) lines += "#define " + info.Name() + m.name + " " + std::to_string(m.value) + "\n";
	return lines;
}

/// All light of a picture; colours squared.
struct Lighting {
	Vec3 toSun, sun, above, below, top, bottom;
	float shadow = 0, shadowRange = 30, hazeFrom = 1e8f, hazeTo = 1e9f;
	Quat sunTurn = NoRotation;
};

/// One mesh at one place, as the shaders want it.
struct MeshInstance {
	Vec4 rows[3];
	uint8_t color[4], emission[4], outline[4];
};
/// Where light and shadow are worked out; in the order of drawing.
enum class Shading : char { Corners, Pixels, CornersWithPixelShadows };
struct MeshItem {
	static constexpr float NoGround = -1e9f;
	const Mesh* mesh;
	const Material* material;
	const Texture* texture;
	bool hazy, cuts, seeThrough; // may be far away; is partly filled; may hide the player, and opens there
	bool line; // has an outline
	Shading shading;
	float distance; // from the camera, for what is seen through
	MeshInstance instance;
	float layer = NoGround; // grounds come after everything else, the highest first: what is hidden costs little
	bool isFollowed = false; // part of the figure that has a silhouette
};
/// Items that are drawn with one call.
struct MeshBatch {
	const MeshItem* look;
	size_t first, count;
};

/// Of a particle, a trail or a line.
struct FlatCorner {
	Vec3 place, at; // at: -1 to 1 across and along; kind
	uint8_t color[4];
};

/// What the Renderer has on the graphics card, and how a picture comes about. It is there while the screen is.
struct RenderPasses {
	explicit RenderPasses(World& world);
	void Draw(Renderer& renderer, View view);

	// --- Meshes (MeshPasses.cpp)
	void Gather(Renderer& renderer, const ModelView* shownIn, const View& view);
	void AddItem(const Mesh& mesh, const Mat4& place, Vec3 scale, const MeshShape* shape, const Material* material, Color color);
	enum class Order { ByLook, ByMesh, Kept };
	std::vector<MeshBatch> Batches(const std::vector<MeshItem>& items, Order order, Gpu::Buffer& to);
	enum class Pass { Look, Line, Sun, Normals, Silhouette };
	void DrawBatches(const std::vector<MeshBatch>& batches, const Gpu::Buffer& instances, Pass pass);
	/// Whether the interface hides all of a ball.
	bool IsHidden(const View& view, Vec3 middle, float radius) const;
	void DrawSunMap();
	/// Depths and normals of the solids, into `facings`.
	void DrawNormals(const View& view, Int2 size);
	void DrawMeshes(const View& view, bool outline);
	void DrawSilhouette(const View& view, const std::vector<MeshBatch>& batches);
	/// The dark line is drawn with the thing itself, by the same call. In software a pass of its own is faster.
	bool HasLineWithin(const MeshItem& look) const { return linesWithin && look.line; }
	const Gpu::Shader& ShaderFor(const MeshItem& look);
	/// Makes the shaders for all that the scene has or may yet bring, or each would hold the game up when it is first seen.
	/// Does nothing while scene and settings are as they were the last time, and no strange material has come.
	void PrepareShaders();
	void SetMaterial(const MeshItem& look);
	MeshOnGpu& OnGpu(const Mesh& mesh);
	static unsigned MakeNoise();

	// --- Particles, trails and lines (FlatPasses.cpp)
	void GatherFlats(const ModelView* shownIn, const View& view);
	void DrawFlats();

	// --- What stands still (StillPictures.cpp)
	/// A number that changes with all that was gathered for a view.
	uint64_t LookOf(const View& view) const;
	/// The same for the whole picture of the world; 0 while its time runs.
	uint64_t LookOfWorld(const Renderer& renderer, const View& view);

	void MarkModelViews();
	void DrawModelView(Renderer& renderer, ModelView& view);
	/// Brings the finished world onto the screen, on which the interface will stand. With `keep` it can be shown again.
	void Finish(const Screen& screen, bool keep);
	void Show(const Gpu::Target& finished, const Screen& screen);
	void DrawWorld(Renderer& renderer, const ModelView* shownIn, const View& view, bool upsideDown);
	/// Before the solids are drawn, for settings that need their own look at them.
	void FindOcclusionAhead(const View& view);
	void DarkenSolids(const View& view);
	/// Null when there are no blocks in this picture.
	const PixelateRenderFeature* Blocks() const;
	void PixelateAt(PixelateRenderFeature::RenderPassEvent moment);
	Lighting FindLighting() const;
	bool IsIn(const Visual& v, const ModelView* view) const {
		return (v.shownAt_ == picture ? v.shownIn_ : nullptr) == view && (view || layers.Has(v.object->Layer()));
	}
	LayerSet layers; // that the camera shows

	World& world;
	int64_t picture = 0; // counts them
	Lighting light;
	struct Variant { // of the shader for solid things
		std::unique_ptr<Gpu::Shader> shader;
		int64_t readyFor = -1; // the pass whose light it has
	};
	std::map<int, Variant> solid;
	int quality = 2; // of this picture
	int QualityFor(int wanted) const { return slow && !world.options.headless ? 0 : std::clamp(wanted, 0, 2); }
	bool slow = false; // there is no graphics card
	std::tuple<std::string, int, bool, bool, bool> preparedFor; // scene; quality, lines, shadows, occlusion
	std::unordered_set<const Material*> prepared;
	bool isPrepared = true; // all that is there
	int64_t pass = 0; // counts the views that are drawn
	Vec3 eye{0, 0, 0};
	Mat4 toScreen{1};
	float lineWidth = 0; // m for each m of distance
	bool linesWithin = false;
	Vec4 hole{0, 0, 0, 0}; // on the screen, where things open
	Gpu::Shader outline, openOutline, sunMap, sky, speck, whole;
	// From their first use on:
	std::unique_ptr<Gpu::Shader> normals;
	std::unique_ptr<Pixelate> pixelate;
	std::unique_ptr<AmbientOcclusion> occlusion;
	const AmbientOcclusion::Settings* occluding = nullptr; // in this picture
	unsigned occlusionTexture = 0; // while lit shaders are to read it
	Gpu::Buffer mainInstances, followedInstances, sunInstances, flatCorners, flatTriangles;
	Gpu::Layout meshLayout; // one for all: drivers that meet a fresh layout may translate each shader anew for it
	Gpu::Layout flatLayout, nothing;
	std::unique_ptr<Gpu::Target> main, modelMain, facings, resolved;
	int sunMapSize = 1536; // pixels
	unsigned sunMapTexture = 0, sunMapTarget = 0;
	unsigned noise = 0; // a texture; without a graphics card it is quicker worked out for each pixel
	Mat4 toSunMap{1};
	Texture white;
	Material plain;
	std::vector<MeshItem> items, shadows, seenThrough, followed;
	std::vector<FlatCorner> flats; // the farthest first
	Vec4 hidden{0, 0, 0, 0}; // the part of the screen that the interface covers: low and high, pixels
	Vec4 undrawn{0, 0, 0, 0}; // what it spares in the picture of the world
	const Gpu::Target* kept = nullptr; // holds the last picture of the world
	uint64_t shownLook = 0; // of that picture
	double shownTime = -1; // of the world, s
	const class Silhouette* silhouette = nullptr; // in this view
	size_t flatRoom = 0; // quads that flatTriangles holds
};
