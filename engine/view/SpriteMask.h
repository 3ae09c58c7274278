#pragma once

#include "engine/view/Drawable.h"
#include "engine/view/SpriteValue.h"

// Where its sprite lies, and only there, renderers with `insideMask` are seen. It cuts through all sorting layers.
class SpriteMask : public Drawable {
    FIELDS(SpriteMask, Drawable, sprite)

public:
    const Sprite* sprite = nullptr;
    void Draw(DrawList& list) override;
};
