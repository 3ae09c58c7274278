#include "game/run/FloatVariable.h"

REGISTER(FloatVariable);

float FloatVariable::Add(float delta) {
    float old = _value, upper = _maxVariable ? _maxVariable->Value() : max;
    float wanted = old + delta;
    _value = wanted < min ? min : std::min(wanted, upper);
    onValueChanged(_value, old);
    return _value;
}

float FloatVariable::Clamped(float value) const {
    if (value < min) return min;
    return _maxVariable ? std::min(value, _maxVariable->Value()) : value;
}

void FloatVariable::Set(float value) { _value = Clamped(value); }

void FloatVariable::SetInitialValue(float value) { _initialValue = Clamped(value); }

Ref<FloatVariable> FloatVariable::Health() { return Content::Get<FloatVariable>("PlayerHealth"); }
Ref<FloatVariable> FloatVariable::MaxHealth() { return Content::Get<FloatVariable>("MaxPlayerHealth"); }
Ref<FloatVariable> FloatVariable::MaxHealthReduction() {
    return Content::Get<FloatVariable>("ReductionToMaxPlayerHealth");
}

void FloatVariable::EnsureHealth() {
    if (MaxHealth()->Value() == 0)
        for (auto& variable : {Health(), MaxHealth(), MaxHealthReduction()}) variable->Reset();
}
