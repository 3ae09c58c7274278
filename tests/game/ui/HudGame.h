#pragma once

#include "engine/core/ContentFolder.h"
#include "engine/interface/Label.h"
#include "engine/text/Localization.h"
#include "tests/game/pegboard/PegGame.h"

// The battle's display as content has it, without a battle.
class HudGame : public PegGame {
protected:
    HudGame() {
        ReadControls();
        Localization::Load(ContentFolder() / "texts");
    }
    static Ref<Object> Make(const char* name) { return Content::Template(name)->Copy(); }
    static void Frames(int count) {
        for (int i = 0; i < count; i++) World::Advance(Time::Step);
    }
    static std::string Texts(const Ref<Object>& below) {
        std::string texts;
        for (auto& label : below->GetAllInChildren<Label>())
            if (label->ActiveAndEnabled()) texts += label->text + "|";
        return texts;
    }
};
