#include "game/ui/common/TabManager.h"

#include "engine/input/Input.h"
#include "engine/interface/EventSystem.h"
#include "engine/interface/Graphic.h"
#include "engine/interface/Selectable.h"
#include "game/input/ControllerInputManager.h"

REGISTER(TabManager);

void TabManager::Created() {
    for (int i = 0; i < int(tabs.size()); i++) Listen(tabs[size_t(i)].TabButton->onClick, [this, i] { SwapTab(i); });
    InputTypeChanged();
    SwapTab(0);
}

void TabManager::Enabled() { Listen(ControllerInputManager::OnInputTypeChanged, &TabManager::InputTypeChanged); }

void TabManager::InputTypeChanged() {
    for (auto& icon : {leftBumperIcon, rightBumperIcon})
        if (icon) icon->SetActive(!ControllerInputManager::IsPointerBased());
}

void TabManager::SwapTab(int index) {
    _selectedTabIndex = index;
    for (int i = 0; i < int(tabs.size()); i++) {
        auto& tab = tabs[size_t(i)];
        bool chosen = i == index;
        tab.TabContent->SetActive(chosen);
        if (chosen && EventSystem::Current())
            EventSystem::Current()->Select(FindFirstSelectableInChildren(tab.TabContent));
        tab.TabContentBackground->SetEnabled(chosen);
        tab.TabBackground->color = chosen ? enabledColor : disabledColor;
    }
}

Ref<Object> TabManager::FindFirstSelectableInChildren(const Ref<Object>& parent) {
    for (auto& selectable : parent->GetAllInChildren<Selectable>())
        if (parent != selectable->object) return selectable->object;
    Log::Warning("Did not find a selectable in the tab children");
    return nullptr;
}

void TabManager::Frame() {
    if (ControllerInputManager::IsPointerBased()) return;
    int count = int(tabs.size());
    if (Input::Pressed("MenuTabRight"))
        SwapTab((_selectedTabIndex + 1) % count);
    else if (Input::Pressed("MenuTabLeft"))
        SwapTab((_selectedTabIndex + count - 1) % count);
}
