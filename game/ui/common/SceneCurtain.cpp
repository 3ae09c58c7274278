#include "game/ui/common/SceneCurtain.h"

#include "engine/core/Scene.h"
#include "engine/interface/Graphic.h"
#include "engine/motion/Tween.h"
#include "game/input/GameBlockingWindow.h"
#include "game/rooms/NonBattleDeathHandler.h"
#include "game/ui/common/PauseMenu.h"

Ref<Image> SceneCurtain::Picture() {
    auto curtain = World::FindByTag("Curtain");
    return curtain ? curtain->Get<Image>() : nullptr;
}

static Ref<Image> Prepare() {
    auto picture = SceneCurtain::Picture();
    if (!picture) return nullptr;
    picture->SetEnabled(true);
    Tween::KillAllOf(picture);
    PauseMenu::PauseBlock = true;
    return picture;
}

void SceneCurtain::Lift(const Ref<Component>& owner, float duration, std::function<void()> lifted) {
    auto picture = Prepare();
    if (!picture) {
        if (lifted) lifted();
        return;
    }
    Tween::Fade(picture, 0, duration).From(1.0f).BoundTo(owner).OnComplete([picture, lifted] {
        PauseMenu::PauseBlock = false;
        picture->SetEnabled(false);
        if (lifted) lifted();
    });
}

void SceneCurtain::Fall(const Ref<Component>& owner, float duration, std::function<void()> fallen, float alpha) {
    auto picture = Prepare();
    if (!picture) return fallen();
    Tween::Fade(picture, alpha, duration).From(0.0f).BoundTo(owner).OnComplete(std::move(fallen));
}

static Routine WaitAndFall(Ref<Component> owner, float duration, std::function<void()> fallen) {
    co_await GameBlockingWindow::Closed();
    if (!NonBattleDeathHandler::PlayerDied) SceneCurtain::Fall(owner, duration, fallen);
}

void SceneCurtain::FallWhenFree(const Ref<Component>& owner, float duration, std::function<void()> fallen) {
    owner->StartRoutine(WaitAndFall(owner, duration, std::move(fallen)));
}

void SceneCurtain::Remove() {
    auto picture = Picture();
    if (!picture) return;
    Tween::KillAllOf(picture);
    picture->SetEnabled(false);
}
