#include "game/devtools/ShapeTests.h"

REGISTER(MeshShapeTest, SpriteShapeTest);

void MeshShapeTest::Started() {
    auto mesh = Get<MeshRenderer>();
    mesh->material.sprite = Texture;
    mesh->vertices = {{1, 0}, {0, 8}, {14, 0}, {15, 8}};
    mesh->uv = {{0, 0}, {0, 1}, {1, 0}, {1, 1}};
    mesh->triangles = {0, 1, 2, 3, 2, 1};
}

void SpriteShapeTest::Started() {
    constexpr float PixelsPerUnit = 16;
    auto mesh = Get<MeshRenderer>();
    mesh->material.sprite = Texture;
    mesh->vertices.clear();
    mesh->uv.clear();
    for (Vec2 pixel : {Vec2{0, 0}, Vec2{0, 13}, Vec2{16, 0}, Vec2{11, 16}}) {
        mesh->vertices.push_back(pixel / PixelsPerUnit);
        mesh->uv.push_back({pixel.x / float(Texture->width), pixel.y / float(Texture->height)});
    }
    mesh->triangles = {0, 1, 2, 1, 2, 3};
}
