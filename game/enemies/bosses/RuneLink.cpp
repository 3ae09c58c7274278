#include "game/enemies/bosses/RuneLink.h"

#include "game/enemies/bosses/RozereRoDiredBoss.h"

void RuneLink::Follow(const Component& ability, const std::string& rune, std::function<void(bool)> toggled) {
    if (_rune) return ListenToRune(toggled);
    if (!ability.Get<RozereRoDiredBoss>()) return;
    _created = EffectPeg::OnEffectPegCreated.Add([this, rune, toggled](const Ref<EffectPeg>& made) {
        if (_rune || made->effectName != rune) return;
        _rune = made;
        ListenToRune(toggled);
    });
}

void RuneLink::ListenToRune(const std::function<void(bool)>& toggled) {
    if (toggled) _toggled = _rune->OnEffectPegToggled.Add(toggled);
}

void RuneLink::Stop() {
    _created.End();
    _toggled.End();
}
