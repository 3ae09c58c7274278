#pragma once

#include "engine/core/Math.h"

// The picture that the player sees. Pixels and canvas units count from the lower left corner.
namespace Screen {

Vec2 Pixels();
float Aspect(); // width to height

// Canvas units: 960x540 on a screen of 16:9. A wider one has more at its sides, a narrower one above and below.
Vec2 CanvasSize();
float PixelsPerCanvasUnit();
inline Vec2 ToCanvas(Vec2 pixel) { return pixel / PixelsPerCanvasUnit(); }

}
