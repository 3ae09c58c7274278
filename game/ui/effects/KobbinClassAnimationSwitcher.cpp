#include "game/ui/effects/KobbinClassAnimationSwitcher.h"

#include "engine/view/SpriteRenderer.h"
#include "game/profile/PersistentPlayerData.h"
#include "game/relics/RiredavurManager.h"

REGISTER(KobbinClassAnimationSwitcher);

KobbinClassAnimationSwitcher::Look KobbinClassAnimationSwitcher::LookOf(Class characterClass, int skin) const {
    Look look = looks.at(size_t(Number(characterClass)));
    if (characterClass != Class::Kobbin || KobbinSkins.empty()) return look;
    size_t chosen = SkinAmong(KobbinSkins.size(), skin);
    look.controller = KobbinSkins[chosen];
    if (chosen == 1) look.sprite = grumkinBaseSprite;
    return look;
}

void KobbinClassAnimationSwitcher::Dress() {
    Look look = LookOf(Difficulty()->currentClass, PersistentPlayerData::Instance().KobbinSkinIndex);
    Get<SpriteRenderer>()->sprite = look.sprite;
    Get<Animator>()->SetController(look.controller);
}
