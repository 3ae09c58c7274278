#pragma once

#include "engine/interface/Label.h"

// A difficulty level, in digits that are pictures or as a text.
class RiredavurNumberDisplayManager : public Component {
    FIELDS(RiredavurNumberDisplayManager, Component, DigitOne, DigitTwo, SpriteDigits, NumberSprites)

public:
    Ref<Image> DigitOne, DigitTwo; // tens and units
    bool SpriteDigits = true;
    std::vector<const Sprite*> NumberSprites; // 0 to 9

    void UpdateDisplay(int level);
    void Enabled() override;
};
