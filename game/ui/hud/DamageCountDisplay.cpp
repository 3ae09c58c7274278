#include "game/ui/hud/DamageCountDisplay.h"

#include "engine/text/Localize.h"
#include "engine/text/Numbers.h"
#include "game/battle/BattleController.h"
#include "game/foundation/ObjectPool.h"
#include "game/orb/StatusOrbBehaviours.h"
#include "game/pegboard/Peg.h"

REGISTER(DamageCountDisplay);

namespace {
const std::string Infinity = "∞";
}

std::string DamageCountDisplay::FormatDamageNumberAsString(int64_t damage) {
    std::string digits = NumberText(damage);
    if (digits.size() < 7) return digits;
    if (damage == INT64_MAX) return Infinity;
    std::string sign = damage < 0 ? "-" : "";
    digits.erase(0, sign.size());
    int shown = std::stoi(digits.substr(0, 3)) + (digits[3] >= '5');
    size_t exponent = digits.size() - 1;
    if (shown == 1000) {
        shown = 100;
        exponent++;
    }
    return sign + std::to_string(shown).insert(1, ".") + "e" + std::to_string(exponent);
}

void DamageCountDisplay::Enabled() {
    runningZOffset = 0;
    if (!_damageLabelPool) _damageLabelPool = object->Add<ObjectPool>();
    Listen(GrantStatusOnPegHits::OnPegHitStatusEffectApplied, &DamageCountDisplay::QueueStatusEffectDisplay);
    Listen(BattleController::OnShotComplete, &DamageCountDisplay::OnShotComplete);
}

// A later report without the flag lets the numbers of an earlier one be seen.
DamageCountDisplay::TextDisplay& DamageCountDisplay::Pending(const Ref<Peg>& peg, bool emptyAction) {
    int key = peg->object->InstanceId();
    if (TextDisplay* known = _displaysQueued.Find(key)) {
        known->emptyAction &= emptyAction;
        return *known;
    }
    _frameCountdownDict[key] = 2;
    TextDisplay& made = _displaysQueued[key];
    made.position = peg->GetCenterOfPeg();
    made.emptyAction = emptyAction;
    return made;
}

void DamageCountDisplay::QueueDamageTextDisplay(Ref<Peg> peg, int64_t damage, int numPegsHit, TextType textType,
                                                bool emptyAction) {
    TextDisplay& pending = Pending(peg, emptyAction);
    pending.damage = damage;
    pending.type = textType;
    if (!pending.numPegsHit) pending.numPegsHit = numPegsHit;
}

void DamageCountDisplay::QueueCritTextDisplay(Ref<Peg> peg, int critCount, bool allowMulticrit, bool emptyAction) {
    TextDisplay& pending = Pending(peg, emptyAction);
    pending.critCount = critCount;
    pending.allowMulticrit = allowMulticrit;
}

void DamageCountDisplay::QueueStatusEffectDisplay(Ref<Peg> peg, StatusEffectType effectType, int intensity) {
    TextDisplay& pending = Pending(peg, true);
    pending.effect = effectType;
    pending.statusEffectIntensity = intensity;
}

// One a frame, so that a burst of hits can be followed.
void DamageCountDisplay::Frame() {
    for (auto& [key, frames] : _frameCountdownDict) {
        if (--frames > 0) continue;
        int shown = key;
        TextDisplay display = _displaysQueued.Get(shown);
        _displaysQueued.Remove(shown);
        _frameCountdownDict.Remove(shown);
        DisplayFullText(display);
        return;
    }
}

void DamageCountDisplay::DisplayFullText(const TextDisplay& display) {
    Vec2 place = display.position;
    Vec2 up{0, ADDITIONAL_PEG_TEXT_UP_AMOUNT};
    if (display.critCount >= 1 && !display.emptyAction)
        DisplayCritText(display.critCount, place + up, display.allowMulticrit);
    if (display.effect != StatusEffectType::None)
        DisplayStatusEffect(display.effect, display.critCount > 0 ? place + up * 2 : place + up,
                            display.statusEffectIntensity);
    if (display.emptyAction) return;
    if (display.type == TextType::HEAL)
        DisplayHeal(display.damage, display.numPegsHit, place);
    else
        DisplayDamage(display.damage, display.numPegsHit, place);
}

void DamageCountDisplay::DisplayDamage(int64_t damage, int numPegsHit, Vec2 position) {
    CreateText(FormatDamageNumberAsString(damage), position, {}, false, numPegsHit);
}

void DamageCountDisplay::DisplayHeal(int64_t damage, int numPegsHit, Vec2 position) {
    CreateText(FormatDamageNumberAsString(damage), position, healTextColor, false, numPegsHit);
}

void DamageCountDisplay::DisplayCritText(int critCount, Vec2 position, bool allowMulticrit) {
    bool stacked = allowMulticrit && critCount > 1;
    auto text = CreateText(stacked ? "multi_crit" : "Crit!", position, critTextColor, true, 0);
    if (!text) return;
    if (auto parameters = text->object->GetInChildren<LocalizationParams>())
        parameters->Set("CRIT_COUNT", NumberText(critCount));
}

void DamageCountDisplay::DisplayStatusEffect(StatusEffectType type, Vec2 position, int intensity) {
    CreateText("+" + NumberText(intensity) + " <sprite name=\"" + Localization::ToUpper(NameOf(type)) + "\">", position,
               {}, false, 0);
}

Ref<FloatingText> DamageCountDisplay::CreateText(const std::string& textOrLocKey, Vec2 position, Color color,
                                                 bool localize, int numPegsHit) {
    bool infinite = textOrLocKey == Infinity;
    Ref<FloatingText> text = infinite ? _infinityFloatingText : _damageLabelPool->GetPooledObject<FloatingText>();
    if (!text) return nullptr;
    if (infinite) {
        if (_numPegsHitWhenFirstHitInfDamage == -1) _numPegsHitWhenFirstHitInfDamage = numPegsHit;
        if (text->IsRunning()) return text;
        float scale = 1 + float(numPegsHit - _numPegsHitWhenFirstHitInfDamage) * 0.0001f;
        text->object->SetLocalScale({scale, scale, scale});
    }
    if (_uiCanvas && text->object->Parent() != _uiCanvas->object) text->object->SetParent(_uiCanvas->object, false);
    text->object->SetPosition({position, runningZOffset});
    runningZOffset -= 0.001f;

    if (localize && !infinite)
        text->ActivateLocalized(textOrLocKey, false);
    else
        text->Activate(textOrLocKey, false);
    if (text->timeToFade > textFullOpacityTime) {
        text->SetColor(color.WithAlpha(1));
        auto label = text->Text();
        Tween::KillAllOf(label);
        Tween::Fade(label, 0, text->timeToFade - textFullOpacityTime).SetDelay(textFullOpacityTime);
    }
    if (!_previous || !_previous->ActiveAndEnabled()) runningZOffset = 0;
    _previous = text;
    return text;
}
