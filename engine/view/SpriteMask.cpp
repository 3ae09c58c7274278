#include "engine/view/SpriteMask.h"

REGISTER(SpriteMask);

void SpriteMask::Draw(DrawList& list) {
    if (sprite) list.AddMask(*sprite, Place());
}
