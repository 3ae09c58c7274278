#include "game/ui/hud/UpgradeDetails.h"

#include "engine/text/Localize.h"

REGISTER(UpgradeDetails, UpgradeDetailsDescription, UpgradeDetailsDamageIcon);

void UpgradeDetails::Created() {
    if (_beforeText) regularColor = _beforeText->color;
}

void UpgradeDetails::Initialize(const std::string& title, const std::string& before, const std::string& after,
                                float ratio) {
    if (_titleText) _titleText->text = title;
    _beforeText->text = before;
    _beforeText->color = ratio > 1 ? upgradedColor : ratio < 1 ? downgradedColor : regularColor;
    _afterText->text = after;
}

void UpgradeDetails::InitializeWithLocKey(const std::string& titleKey, const std::string& beforeKey,
                                          const std::string& afterKey, float ratio) {
    auto text = [this](const std::string& key) { return key.empty() ? "" : Localization::Text(key, *object); };
    Initialize(text(titleKey), text(beforeKey), text(afterKey), ratio);
}

void UpgradeDetails::InitializeWithoutGaps(const std::string& before, const std::string& after, float ratio) {
    _beforeText->object->SetActive(!before.empty());
    _afterText->object->SetActive(!after.empty() && after != before);
    Initialize("", before, after, ratio);
}

void UpgradeDetailsDescription::UpdateLocalizationParameters(const std::string& key, const std::string& value) {
    for (auto& parameters : object->GetAllInChildren<LocalizationParams>(true)) parameters->Set(key, value);
}

void UpgradeDetailsDamageIcon::InitWithIcon(bool critical, const std::string& before, const std::string& after,
                                            float ratio) {
    dmgImage->sprite = critical ? critPeg : regularPeg;
    InitializeWithoutGaps(before, after, ratio);
}
