#pragma once

#include "game/ui/hud/UpgradeDetails.h"

class Attack;
class Relic;

// Fills a panel with rows about an orb, an orb and its upgrade, or a relic.
class UpgradeDetailsManager : public Component {
    FIELDS(UpgradeDetailsManager, Component, _orbTitle, _upgradeDetailsPrefab, _upgradeDetailsDmgIconPrefab,
           _upgradeDetailsDmgIconNoUpgrade, _upgradeDetailsNoUpgradePossible, _upgradeDetailsDescriptionPrefab)

public:
    static constexpr const char *attackString = "Menu/attack_label", *critString = "Menu/critical_label";

    void PopulateUpgradeDetails(Ref<Attack> before, Ref<Attack> after); // after may be none
    void PopulateSingleOrbDetails(Ref<Attack> attack);
    void PopulateRelicDetails(Ref<Relic> relic);

    void CreateSimpleIconDetails(bool critical, const std::string& value, float ratio);
    void CreateUpgradeIconDetails(bool critical, const std::string& before, const std::string& after, float ratio);
    void CreateDescription(const std::string& before, const std::string& after);
    void CreateDescriptionWithLocKey(const std::string& beforeKey, const std::string& afterKey);
    void CreateUpgradeDetails(const std::string& title, const std::string& before, const std::string& after);
    void CreateSimpleDetails(const std::string& title, const std::string& value, float ratio);
    void UpdateLocManager();

private:
    template <class T>
    Ref<T> AddRow(const Ref<Object>& prefab);
    void Begin(const Ref<Attack>& attack);
    void CreateDamage(bool critical, const Ref<Attack>& attack, const Ref<Attack>& after);
    void Clear();

    Ref<Label> _orbTitle;
    // Templates: with one value or two, for each kind of row.
    Ref<Object> _upgradeDetailsPrefab, _upgradeDetailsDmgIconPrefab, _upgradeDetailsDmgIconNoUpgrade,
        _upgradeDetailsNoUpgradePossible, _upgradeDetailsDescriptionPrefab;
    std::vector<Ref<Object>> _elementsToClear;
};
