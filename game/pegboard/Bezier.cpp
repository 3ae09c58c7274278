#include "game/pegboard/Bezier.h"

Bezier::Bezier(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, int nSegments)
    : p0(p0), p1(p1), p2(p2), p3(p3), nSegments(std::max(nSegments, 1)) {
    SampleCurve();
}

Vec3 Bezier::GetPoint(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t) {
    t = std::clamp(t, 0.0f, 1.0f);
    float u = 1 - t;
    return p0 * (u * u * u) + p1 * (3 * u * u * t) + p2 * (3 * u * t * t) + p3 * (t * t * t);
}

Vec3 Bezier::GetFirstDerivative(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t) {
    t = std::clamp(t, 0.0f, 1.0f);
    float u = 1 - t;
    return (p1 - p0) * (3 * u * u) + (p2 - p1) * (6 * u * t) + (p3 - p2) * (3 * t * t);
}

Vec3 Bezier::GetNormal(Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, float t) {
    constexpr float length = 0.2f;
    Vec2 along = GetFirstDerivative(p0, p1, p2, p3, t);
    float speed = along.Length();
    return speed > 0 ? Vec3(-along.y / speed * length, along.x / speed * length) : Vec3();
}

void Bezier::SampleCurve() {
    arcLengths.assign(1, 0);
    Vec3 previous = GetPoint(0);
    float t = 0;
    for (int k = 1; k <= nSegments; k++) {
        t += 1.0f / nSegments;
        Vec3 point = GetPoint(t);
        TotalArcLength += Distance(previous, point);
        arcLengths.push_back(TotalArcLength);
        previous = point;
    }
}

float Bezier::GetParametricValueForTargetLength(float targetLength, const std::vector<float>& arcLengths) {
    size_t next = size_t(std::ranges::lower_bound(arcLengths, targetLength) - arcLengths.begin());
    if (next == 0) return 0;
    if (next == arcLengths.size()) return 1;
    float before = arcLengths[next - 1], share = (targetLength - before) / (arcLengths[next] - before);
    return (float(next - 1) + share) / float(arcLengths.size() - 1);
}

void Bezier::PlaceObjectsAlongCurve(float objectLengthMax, float objectLengthMin, bool centered) {
    constexpr float acceptableRest = 0.15f;
    float length = objectLengthMax;
    if (std::fmod(TotalArcLength, length) > acceptableRest)
        for (float c = 1; c > 0; c -= 0.05f) {
            length = Lerp(objectLengthMin, objectLengthMax, c);
            if (std::fmod(TotalArcLength, length) <= acceptableRest) break;
        }
    int count = FloorToInt(TotalArcLength / length);
    ObjectPositions.clear();
    Normals.clear();
    for (int i = 0; i < count; i++) {
        float t = GetParametricValueForTargetLength(length * i - (centered ? length / 2 : 0), arcLengths);
        ObjectPositions.push_back(GetPoint(t));
        Normals.push_back(GetNormal(t));
    }
}
