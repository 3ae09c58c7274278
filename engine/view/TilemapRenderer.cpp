#include "engine/view/TilemapRenderer.h"

REGISTER(TilemapRenderer);

void TilemapRenderer::Draw(DrawList& list) {
    if (!sprite) return;
    for (const Bounds& block : blocks) list.AddNineSlice(*sprite, block, {Place(), color, Order()});
}
