#include "game/ui/rewards/UpgradeDetailsManager.h"

#include "engine/text/Localize.h"
#include "engine/text/Numbers.h"
#include "game/attacks/Attack.h"
#include "game/orb/UnlimitedUpgrades.h"
#include "game/relics/Relic.h"
#include "game/relics/RelicManager.h"
#include "game/ui/common/OrbUIUtils.h"

REGISTER(UpgradeDetailsManager);

static constexpr const char* DeckSizeHeal = "DECK_SIZE_HEAL_TOTAL";
static std::string DeckSizeHealText() { return NumberText(RelicManager::GetDeckSizeHealValue()); }

static void Prepare(const Ref<Attack>& attack) {
    attack->ClearBattleParameters();
    OrbUIUtils::PrepareToShow(attack);
}

static int DamageOf(const Ref<Attack>& attack, bool critical) {
    return attack->GetModifiedDamagePerPeg(critical, true);
}

void UpgradeDetailsManager::PopulateUpgradeDetails(Ref<Attack> before, Ref<Attack> after) {
    Begin(before);
    if (after) Prepare(after);
    CreateDamage(false, before, after);
    CreateDamage(true, before, after);
    CreateDescription(before->Description(), after ? after->Description() : "");
}

void UpgradeDetailsManager::CreateDamage(bool critical, const Ref<Attack>& before, const Ref<Attack>& after) {
    int now = DamageOf(before, critical), then = after ? DamageOf(after, critical) : now;
    if (auto unlimited = before->Get<UnlimitedUpgrades>(); unlimited && after)
        then += critical ? unlimited->critIncrease : unlimited->damageIncrease;
    float ratio = before->GetDamageModMultiplier(critical);
    if (then > now)
        CreateUpgradeIconDetails(critical, NumberText(now), NumberText(then), ratio);
    else
        CreateSimpleIconDetails(critical, NumberText(now), ratio);
}

void UpgradeDetailsManager::PopulateSingleOrbDetails(Ref<Attack> attack) {
    Begin(attack);
    for (bool critical : {false, true}) CreateSimpleIconDetails(critical, NumberText(DamageOf(attack, critical)), 1);
    CreateDescription("", attack->Description());
}

void UpgradeDetailsManager::PopulateRelicDetails(Ref<Relic> relic) {
    UpdateLocManager();
    _orbTitle->text = Localization::Text(relic->nameKey());
    Clear();
    CreateDescriptionWithLocKey("", relic->descKey());
}

void UpgradeDetailsManager::Begin(const Ref<Attack>& attack) {
    Prepare(attack);
    Clear();
    _orbTitle->text = attack->Name();
}

void UpgradeDetailsManager::Clear() {
    for (auto& row : _elementsToClear) row->Destroy();
    _elementsToClear.clear();
}

template <class T>
Ref<T> UpgradeDetailsManager::AddRow(const Ref<Object>& prefab) {
    _elementsToClear.push_back(prefab->Copy(object));
    return _elementsToClear.back()->Get<T>();
}

void UpgradeDetailsManager::CreateSimpleIconDetails(bool critical, const std::string& value, float ratio) {
    AddRow<UpgradeDetailsDamageIcon>(_upgradeDetailsDmgIconNoUpgrade)->InitWithIcon(critical, value, "", ratio);
}

void UpgradeDetailsManager::CreateUpgradeIconDetails(bool critical, const std::string& before, const std::string& after,
                                                     float ratio) {
    AddRow<UpgradeDetailsDamageIcon>(_upgradeDetailsDmgIconPrefab)->InitWithIcon(critical, before, after, ratio);
}

void UpgradeDetailsManager::CreateDescription(const std::string& before, const std::string& after) {
    AddRow<UpgradeDetailsDescription>(_upgradeDetailsDescriptionPrefab)->Initialize(before, after);
}

void UpgradeDetailsManager::CreateDescriptionWithLocKey(const std::string& beforeKey, const std::string& afterKey) {
    auto row = AddRow<UpgradeDetailsDescription>(_upgradeDetailsDescriptionPrefab);
    row->UpdateLocalizationParameters(DeckSizeHeal, DeckSizeHealText());
    row->InitializeWithLocKey(beforeKey, afterKey);
}

void UpgradeDetailsManager::UpdateLocManager() {
    if (auto parameters = Get<LocalizationParams>()) parameters->Set(DeckSizeHeal, DeckSizeHealText());
}
