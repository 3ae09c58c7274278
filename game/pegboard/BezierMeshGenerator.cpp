#include "game/pegboard/BezierMeshGenerator.h"

#include "game/pegboard/PegOverlays.h"

REGISTER(BezierMeshGenerator);

void BezierMeshGenerator::GenerateMeshArray(const std::vector<Vec3>& positions, const std::vector<Vec3>& normals,
                                            Ref<PolygonCollider> polygon, Ref<Object> parent) {
    for (size_t i = 0; i + 1 < positions.size(); i++)
        GenerateMeshBetween(i, positions, normals, polygon, parent ? parent : object);
}

void BezierMeshGenerator::GenerateMeshBetween(size_t index, const std::vector<Vec3>& positions,
                                              const std::vector<Vec3>& normals, Ref<PolygonCollider> polygon,
                                              Ref<Object> parent) {
    Vec3 from = positions[index], fromNormal = normals[index];
    Vec3 to = positions[index + 1], toNormal = normals[index + 1];
    Vec2 normal = (fromNormal + toNormal) / 2;
    GenerateMesh(from - fromNormal, from + fromNormal, to - toNormal, to + toNormal, normal, parent, polygon);
}

void BezierMeshGenerator::GenerateMesh(Vec2 sw, Vec2 nw, Vec2 se, Vec2 ne, Vec3 normal, Ref<Object> parent,
                                       Ref<PolygonCollider> polygon) {
    auto made = longPegPrefab->object->Copy(parent);
    made->tag = object->tag;
    made->SetLayer(PEG_COLLIDER_LAYER);
    auto draw = [](MeshRenderer& mesh, std::vector<Vec2> corners) {
        mesh.vertices = std::move(corners);
        mesh.triangles = {0, 1, 2, 3, 2, 1};
        mesh.uv = {{0, 0}, {0, 1}, {1, 0}, {1, 1}};
    };
    auto mesh = made->Get<MeshRenderer>();
    draw(*mesh, {sw, nw, se, ne});
    mesh->material = activeMaterial;
    for (auto& collider : made->GetAllInChildren<PolygonCollider>(true)) {
        collider->SetPath({sw, se, ne, nw});
        collider->SetMaterial(physicsMaterial);
    }
    if (auto slime = made->GetInChildren<LongPegSlimeBehaviour>(true)) {
        Vec2 center = (sw + nw + se + ne) / 4;
        auto around = [&](Vec2 corner) { return center + (corner - center) * slime->scaleMod; };
        if (auto slimeMesh = slime->Get<MeshRenderer>())
            draw(*slimeMesh, {around(sw), around(nw), around(se), around(ne)});
    }

    auto peg = made->Get<LongPeg>();
    peg->SetMaterials(activeMaterial, refreshMaterial, critMaterial, destroyedMaterial, persistentCritMaterial,
                      persistentRefreshMaterial, vineMaterial, vineCenterSprite, maxHpMaterial);
    peg->defaultDamageMultiplier = damageMultiplier;
    peg->pegTextPrefab = pegTextPrefab;
    peg->Initialize(timeToDisappear, colors, resetSprite, critSprite, normal, polygon, longPegSnapData);
}
