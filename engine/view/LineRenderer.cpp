#include "engine/view/LineRenderer.h"

REGISTER(LineRenderer, TrailRenderer);

void StripRenderer::DrawAlong(std::span<const Vec2> points, const Affine& place, DrawList& list) const {
    float length = 0, done = 0;
    for (size_t i = 1; i < points.size(); i++) length += Distance(points[i - 1], points[i]);
    if (length <= 0) return;
    std::vector<LinePoint> line;
    for (size_t i = 0; i < points.size(); i++) {
        if (i > 0) done += Distance(points[i - 1], points[i]);
        float share = done / length;
        line.push_back({points[i], Lerp(startWidth, endWidth, share), Lerp(startColor, endColor, share)});
    }
    if (reversed) std::ranges::reverse(line);
    list.AddLine(line, {place, material.color, Order()}, material.sprite, shift);
}

void LineRenderer::Draw(DrawList& list) { DrawAlong(points, inWorld ? Affine() : Place(), list); }

void TrailRenderer::Enabled() {
    Super::Enabled();
    Clear();
}

void TrailRenderer::Late() {
    while (!_places.empty() && Time::Now() - _places.back().time > seconds) _places.pop_back();
    if (emitting && Time::Delta() > 0) _places.push_front({Place().Offset(), Time::Now()}); // a pause adds none
}

void TrailRenderer::Draw(DrawList& list) {
    std::vector<Vec2> points;
    for (const Mark& mark : _places) points.push_back(mark.position);
    DrawAlong(points, {}, list);
}
