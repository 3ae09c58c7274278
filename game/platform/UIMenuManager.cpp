#include "game/platform/UIMenuManager.h"

#include "engine/interface/Canvas.h"
#include "engine/interface/Label.h"
#include "engine/interface/Slider.h"
#include "engine/motion/Tween.h"
#include "engine/platform/Platform.h"
#include "engine/storage/Preferences.h"

REGISTER(UIMenuManager);

static constexpr const char* ConsentKey = "NotTheFirstTimeGame";

bool UIMenuManager::HasAcceptPrivacy() { return Preferences::Has(ConsentKey); }
void UIMenuManager::AcceptPrivacy() { Preferences::SetText(ConsentKey, "0"); }
void UIMenuManager::RefusePrivacy() { Preferences::Delete(ConsentKey); }

void UIMenuManager::Created() {
    gamenotice_root->alpha = mivomilogo_root->alpha = 0;
    _instance = this;
    panel_usernotice->SetActive(false);
    panel_template->SetActive(false);
    for (size_t i = 0; i < contentTextList.size(); i++) {
        const std::string& name = contentTextList[i].panelName;
        if (name.empty()) continue;
        textDict.emplace(name, contentTextList[i]);
        linkDict.emplace(name, i < LinkUrlList.size() ? LinkUrlList[i] : "");
    }
}

void UIMenuManager::PlayGameNotice(std::function<void()> over) {
    panel_gamenotice->SetActive(true);
    Sequence notices(this);
    notices.Append(Tween::Fade(mivomilogo_root, 1, 1)).Pause(1).Append(Tween::Fade(mivomilogo_root, 0, 1)).Pause(0.5f);
    notices.Append(Tween::Fade(gamenotice_root, 1, 1)).Pause(1).Append(Tween::Fade(gamenotice_root, 0, 1));
    notices.Call([this, over = std::move(over)] {
        panel_gamenotice->SetActive(false);
        over();
    });
}

void UIMenuManager::RefreshTemplatePanel(const std::string& name) {
    if (auto link = linkDict.find(name); link != linkDict.end() && !link->second.empty())
        return Platform::OpenLink(link->second);
    auto text = textDict.find(name);
    if (text == textDict.end()) return;
    text_template_title->text = text->second.titleName;
    text_template_content->text = text->second.contentText;
    panel_template->SetActive(true);
    scrollbar->Set(1);
}

void UIMenuManager::ShowUserNoticePanel(std::function<void()> closed) {
    text_notice_title->text = contentTextList.at(0).titleName;
    panel_usernotice->SetActive(true);
    m_OnUserNoticeClosed = std::move(closed);
}

void UIMenuManager::OnConfirmBtnClick() {
    AcceptPrivacy();
    panel_usernotice->SetActive(false);
    if (m_OnUserNoticeClosed) m_OnUserNoticeClosed();
}

void UIMenuManager::OnRefuseBtnClick() { Platform::Quit(); }
void UIMenuManager::OnCloseBtnClick() { panel_template->SetActive(false); }
