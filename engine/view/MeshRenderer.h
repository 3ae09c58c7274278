#pragma once

#include "engine/view/Drawable.h"
#include "engine/view/Material.h"

// Shows triangles that the game puts together itself.
class MeshRenderer : public Drawable {
    FIELDS(MeshRenderer, Drawable, vertices, uv, triangles, material, color)

public:
    std::vector<Vec2> vertices; // around the object
    std::vector<Vec2> uv;       // one for each vertex: 0 to 1 on the material's sprite, from its lower left corner
    std::vector<int> triangles; // three vertices each
    Material material;
    Color color; // of this object, on top of the material's

    Bounds WorldBounds() const;
    void Draw(DrawList& list) override;
};
