#pragma once

#include "game/ui/rewards/UpgradeDetails.h"

class Attack;
class Relic;

// Fills a panel with rows about an orb, an orb and its upgrade, or a relic.
class UpgradeDetailsManager : public Component {
    FIELDS(UpgradeDetailsManager, Component, _orbTitle, _upgradeDetailsDmgIconPrefab, _upgradeDetailsDmgIconNoUpgrade,
           _upgradeDetailsDescriptionPrefab)

public:
    void PopulateUpgradeDetails(Ref<Attack> before, Ref<Attack> after); // after may be none
    void PopulateSingleOrbDetails(Ref<Attack> attack);
    void PopulateRelicDetails(Ref<Relic> relic);

    void CreateSimpleIconDetails(bool critical, const std::string& value, float ratio);
    void CreateUpgradeIconDetails(bool critical, const std::string& before, const std::string& after, float ratio);
    void CreateDescription(const std::string& before, const std::string& after);
    void CreateDescriptionWithLocKey(const std::string& beforeKey, const std::string& afterKey);
    void UpdateLocManager();

private:
    template <class T>
    Ref<T> AddRow(const Ref<Object>& prefab);
    void Begin(const Ref<Attack>& attack);
    void CreateDamage(bool critical, const Ref<Attack>& attack, const Ref<Attack>& after);
    void Clear();

    Ref<Label> _orbTitle;
    // Templates of its rows. Damage has one value or two.
    Ref<Object> _upgradeDetailsDmgIconPrefab, _upgradeDetailsDmgIconNoUpgrade, _upgradeDetailsDescriptionPrefab;
    std::vector<Ref<Object>> _elementsToClear;
};
