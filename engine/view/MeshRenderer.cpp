#include "engine/view/MeshRenderer.h"

REGISTER(MeshRenderer);

Bounds MeshRenderer::WorldBounds() const {
    const Affine& place = object->World();
    if (vertices.empty()) return {place.Offset(), place.Offset()};
    Bounds bounds{place * vertices[0], place * vertices[0]};
    for (Vec2 vertex : vertices) bounds.Include(place * vertex);
    return bounds;
}

void MeshRenderer::Draw(DrawList& list) {
    std::vector<MeshVertex> mesh;
    for (size_t i = 0; i < vertices.size(); i++) mesh.push_back({vertices[i], i < uv.size() ? uv[i] : Vec2()});
    std::vector<uint16_t> corners;
    for (int corner : triangles) {
        if (corner < 0 || size_t(corner) >= mesh.size()) return;
        corners.push_back(uint16_t(corner));
    }
    list.AddMesh(mesh, corners, material.sprite, {Place(), material.color * color, Order()});
}
