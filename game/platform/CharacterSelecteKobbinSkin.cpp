#include "game/platform/CharacterSelecteKobbinSkin.h"

#include "game/profile/PersistentPlayerData.h"
#include "game/ui/effects/KobbinClassAnimationSwitcher.h"
#include "game/ui/menus/SelectableCharacter.h"

REGISTER(CharacterSelecteKobbinSkin);

void CharacterSelecteKobbinSkin::Started() {
    auto character = Get<SelectableCharacter>();
    if (character && character->characterClass == Class::Kobbin && m_KobbinAimatior && !m_KobbinSkins.empty())
        Wear(PersistentPlayerData::Instance().KobbinSkinIndex);
    else
        SetEnabled(false);
}

void CharacterSelecteKobbinSkin::Frame() {
    int skin = PersistentPlayerData::Instance().KobbinSkinIndex;
    if (skin != m_CurSkinIndex) Wear(skin);
}

void CharacterSelecteKobbinSkin::Wear(int skin) {
    m_CurSkinIndex = skin;
    bool moving = m_KobbinAimatior->GetBool("moving"); // on its way to where an orb is wanted
    m_KobbinAimatior->SetController(m_KobbinSkins[KobbinClassAnimationSwitcher::SkinAmong(m_KobbinSkins.size(), skin)]);
    m_KobbinAimatior->SetBool("moving", moving);
}
