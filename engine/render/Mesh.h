#pragma once
#include <memory>
#include <vector>

#include "engine/core/Assets.h"

ENUM(Shape, Box, RoundBox, Sphere, Capsule, Cylinder, Cone, Wedge, Ring, Plane, Disc, Dome, Drop, Star)

/// The corners and triangles of a shape.
struct Mesh {
	struct Corner {
		Vec3 position{0, 0, 0}, normal{0, 1, 0};
		Vec3 outward{0, 1, 0}; // where the outline grows: the same for all corners at one place
		Vec2 at{0, 0}; // in a texture, 0 to 1
		Color color;
	};
	std::vector<Corner> corners;
	std::vector<uint16_t> triangles; // three indices each

	Mesh();
	~Mesh();
	Mesh(Mesh&&) noexcept;
	Mesh& operator=(Mesh&&) noexcept;

	/// One of the basic shapes, centred, of this size in metres. `round` is the radius of a RoundBox's edges,
	/// the thickness of a Ring, the inner radius of a Star (0: a fitting one). `segments` around it, 0: a
	/// fitting number.
	static Mesh Of(Shape shape, Vec3 size, float round = 0, int segments = 0);
	void Add(const Mesh& other, const Mat4& place, Color color);
	/// Once all corners are there: turns the triangles' fronts to where the normals point, and fills in
	/// `outward`, `middle` and `half`.
	void Finish();
	Vec3 middle{0, 0, 0}, half{0, 0, 0}; // of the box around it, m

	mutable std::unique_ptr<struct MeshOnGpu> onGpu; // the Renderer's
};

/// A model file: a .json list of shapes that become one mesh, or an .obj.
///	{"parts": [{"shape": "Sphere", "size": [1, 0.8, 1], "position": [0, 0.4, 0], "color": "#7ad957"}, ...]}
class Model : public AssetBase {
public:
	static std::unique_ptr<Model> LoadFile(AssetFile& file);
	Mesh mesh;
};
