#include "game/pegboard/BezierCurveManager.h"

#include "game/pegboard/Bezier.h"
#include "game/pegboard/BezierMeshGenerator.h"

REGISTER(BezierCurveManager, SplineShape);

void BezierCurveManager::SampleSpline(const Spline& spline, std::vector<Vec3>& positions,
                                      std::vector<Vec3>& normals) const {
    for (size_t i = 0; i + 1 < spline.points.size(); i++) {
        const auto &from = spline.points[i], &to = spline.points[i + 1];
        Bezier curve(from.position, from.position + from.rightTangent, to.position + to.leftTangent, to.position,
                     nSegments);
        curve.PlaceObjectsAlongCurve(objectLengthMax, objectLengthMin, false);
        positions.insert(positions.end(), curve.ObjectPositions.begin(), curve.ObjectPositions.end());
        normals.insert(normals.end(), curve.Normals.begin(), curve.Normals.end());
        if (i + 2 < spline.points.size()) continue;
        positions.push_back(curve.GetPoint(1));
        normals.push_back(curve.GetNormal(1));
    }
}

bool BezierCurveManager::SetupPegGeneration() {
    auto shape = Get<SplineShape>();
    if (isDummy || !shape) return false;
    SampleSpline(shape->spline, objectPositions, normalPositions);
    GeneratePolygon();
    shape->Destroy();
    return true;
}

// Nothing touches it: it only tells inside from outside.
void BezierCurveManager::GeneratePolygon() {
    _polygon = object->Add<PolygonCollider>();
    _polygon->SetTrigger(true);
    _polygon->SetPath({objectPositions.begin(), objectPositions.end()});
    _polygon->SetEnabled(false);
}

void BezierCurveManager::GenerateLongPegs() {
    if (SetupPegGeneration()) Get<BezierMeshGenerator>()->GenerateMeshArray(objectPositions, normalPositions, _polygon);
}
