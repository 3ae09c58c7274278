#include "game/ui/rewards/UpgradeDetails.h"

#include "engine/text/Localize.h"

REGISTER(UpgradeDetails, UpgradeDetailsDescription, UpgradeDetailsDamageIcon);

void UpgradeDetails::Created() { regularColor = _beforeText->color; }

void UpgradeDetails::Initialize(const std::string& before, const std::string& after, float ratio) {
    _beforeText->object->SetActive(!before.empty());
    _beforeText->text = before;
    _beforeText->color = ratio > 1 ? upgradedColor : ratio < 1 ? downgradedColor : regularColor;
    _afterText->object->SetActive(!after.empty() && after != before);
    _afterText->text = after;
}

void UpgradeDetailsDescription::InitializeWithLocKey(const std::string& beforeKey, const std::string& afterKey) {
    auto text = [this](const std::string& key) { return key.empty() ? "" : Localization::Text(key, *object); };
    Initialize(text(beforeKey), text(afterKey));
}

void UpgradeDetailsDescription::UpdateLocalizationParameters(const std::string& key, const std::string& value) {
    for (auto& parameters : object->GetAllInChildren<LocalizationParams>(true)) parameters->Set(key, value);
}

void UpgradeDetailsDamageIcon::InitWithIcon(bool critical, const std::string& before, const std::string& after,
                                            float ratio) {
    dmgImage->sprite = critical ? critPeg : regularPeg;
    Initialize(before, after, ratio);
}
