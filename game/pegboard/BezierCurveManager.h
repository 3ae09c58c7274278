#pragma once

#include "engine/physics/Collider.h"
#include "game/pegboard/PegMarkers.h"
#include "game/pegboard/Spline.h"

class BezierMeshGenerator;

// Cuts the curve on its object into points, between which the pieces of a long peg are made.
class BezierCurveManager : public NonDummyPegboardBehaviour {
    FIELDS(BezierCurveManager, NonDummyPegboardBehaviour, nSegments, objectLengthMax, objectLengthMin)

public:
    int nSegments = 25;
    float objectLengthMax = 0.7f, objectLengthMin = 0.3f; // of a piece

    const std::vector<Vec3>& ObjectPositions() const { return objectPositions; }
    const std::vector<Vec3>& NormalPositions() const { return normalPositions; }
    Ref<PolygonCollider> polygon() const { return _polygon; }

    bool SetupPegGeneration(); // false when there is nothing to build
    void GenerateLongPegs();   // all pieces at once
    void SampleSpline(const Spline& spline, std::vector<Vec3>& positions, std::vector<Vec3>& normals) const;

private:
    void GeneratePolygon();
    std::vector<Vec3> objectPositions, normalPositions;
    Ref<PolygonCollider> _polygon; // of the whole curve
};
