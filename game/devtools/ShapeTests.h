#pragma once

#include "engine/view/MeshRenderer.h"

// Two quadrilaterals made by hand, to see how meshes are painted.

class MeshShapeTest : public Component {
    FIELDS(MeshShapeTest, Component, Texture)

public:
    const Sprite* Texture = nullptr;
    void Started() override;
};

// Cut out of a picture, at 16 of its pixels to a unit.
class SpriteShapeTest : public Component {
    FIELDS(SpriteShapeTest, Component, Texture)

public:
    const Sprite* Texture = nullptr;
    void Started() override;
};
