#pragma once

#include "engine/Engine.h"
#include "engine/view/SpriteValue.h"

class Image;
class Toggle;

// Where the player chooses how Kobbin looks.
class MivomiSkinPanel : public Component {
    FIELDS(MivomiSkinPanel, Component, m_CurrentSkinIcon, m_SkinLayout, m_SkinToggles, m_KobbinSkinIcons)
    OPERATIONS(&MivomiSkinPanel::OnToggled, &MivomiSkinPanel::OnClickSkinButton)

public:
    void ShowSkinPanel();
    void HideSkinPanel() { object->SetActive(false); }
    void OnToggled(int index);
    void OnClickSkinButton();

    void Started() override { ShowChosenSkin(); }

private:
    void ShowChosenSkin();

    Ref<Image> m_CurrentSkinIcon;
    Ref<Object> m_SkinLayout;               // the row of toggles
    std::vector<Ref<Toggle>> m_SkinToggles; // one for each skin
    std::vector<const Sprite*> m_KobbinSkinIcons;
};
