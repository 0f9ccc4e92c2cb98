/*
 * Measures the shown meshes of a part by carrying the eight corners of each mesh's box through
 * world space into the part's own space.
 */
#include "game/effects/Figure.h"

#include <optional>

#include "engine/render/MeshShape.h"

Bounds Figure::Extent(const SceneObject& part) {
	std::optional<Bounds> all;
	for (MeshShape* shape : part.GetAllInChildren<MeshShape>(true)) {
		if (!shape->object->IsActiveSelf()) continue;
		const Mesh& mesh = shape->Shown();
		for (int corner = 0; corner < 8; corner++) {
			Vec3 side(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
			Vec3 point = part.ToLocal(shape->object->ToWorld((mesh.middle + mesh.half * side) * shape->ShownScale()));
			// Starting from a real corner keeps the origin out of the box.
			if (!all) all = Bounds{point, point};
			all->Add(point);
		}
	}
	return all.value_or(Bounds{});
}
