#include "game/devtools/DragonTrailerScene.h"

REGISTER(DragonTrailerScene);

void DragonTrailerScene::Enabled() {
    kobbinAnimator->SetBool(MovingAnimParam, true);
    Tween::MoveX(kobbin, kobbinEndPos->Position().x, kobbinMoveTime).OnComplete([this] {
        kobbinAnimator->SetBool(MovingAnimParam, false);
        Tween::MoveX(cam, cameraEndPos->Position().x, cameraMoveTime);
    });
}
