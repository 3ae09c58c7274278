#pragma once

#include "engine/Engine.h"

// Kobbin wears the chosen skin among the selectable characters as well. The others have this too, as they are made from
// the same template, and it leaves them alone.
class CharacterSelecteKobbinSkin : public Component {
    FIELDS(CharacterSelecteKobbinSkin, Component, m_KobbinAimatior, m_KobbinSkins)

public:
    void Started() override;
    void Frame() override;

private:
    void Wear(int skin);

    Ref<Animator> m_KobbinAimatior;
    std::vector<Ref<AnimatorController>> m_KobbinSkins;
    int m_CurSkinIndex = 0;
};
