#include "game/ui/hud/RiredavurNumberDisplayManager.h"

#include "engine/text/Numbers.h"

REGISTER(RiredavurNumberDisplayManager);

void RiredavurNumberDisplayManager::Enabled() {
    if (SpriteDigits) return;
    for (auto& digit : {DigitOne, DigitTwo})
        if (digit) digit->object->SetActive(false);
}

void RiredavurNumberDisplayManager::UpdateDisplay(int level) {
    if (SpriteDigits) {
        int tens = level / 10 % 10;
        DigitOne->object->SetActive(tens > 0);
        DigitOne->sprite = NumberSprites[size_t(tens)];
        DigitTwo->sprite = NumberSprites[size_t(level % 10)];
        return;
    }
    auto label = Get<Label>();
    label->SetEnabled(true);
    label->object->SetActive(true);
    label->text = NumberText(level);
}
