#pragma once

#include "engine/Engine.h"

class CanvasGroup;
class Label;
class Scrollbar;

// A text that players can read in a panel of its own.
struct TextContent {
    RECORD(panelName, titleName, contentText)
    std::string panelName, titleName, contentText;
};

// What players have to read in the login scene: notices at the start and agreements. Knows whether they have consented.
class UIMenuManager : public Component {
    FIELDS(UIMenuManager, Component, panel_usernotice, text_notice_title, text_notice_content, panel_template,
           text_template_title, text_template_content, scrollbar, contentTextList, LinkUrlList, panel_gamenotice,
           gamenotice_root, mivomilogo_root)
    OPERATIONS(&UIMenuManager::RefreshTemplatePanel, &UIMenuManager::OnConfirmBtnClick,
               &UIMenuManager::OnRefuseBtnClick, &UIMenuManager::OnCloseBtnClick)

public:
    static Ref<UIMenuManager> Instance() { return _instance; }

    // Kept on the device, for every player there.
    static bool HasAcceptPrivacy();
    static void AcceptPrivacy();
    static void RefusePrivacy();

    void PlayGameNotice(std::function<void()> over);
    void RefreshTemplatePanel(const std::string& name); // shows the text, or opens the link that stands for it
    void ShowUserNoticePanel(std::function<void()> closed);
    void OnConfirmBtnClick();
    void OnRefuseBtnClick();
    void OnCloseBtnClick();
    void DestroyUIMenuManager() { object->Destroy(); }

    void Created() override;

private:
    Ref<Object> panel_usernotice;
    Ref<Label> text_notice_title, text_notice_content;
    Ref<Object> panel_template;
    Ref<Label> text_template_title, text_template_content;
    Ref<Scrollbar> scrollbar; // of the template panel
    std::vector<TextContent> contentTextList;
    std::vector<std::string> LinkUrlList; // for each text; empty: the text itself is shown
    Ref<Object> panel_gamenotice;
    Ref<CanvasGroup> gamenotice_root, mivomilogo_root;

    // By the names of their panels. The first of a name counts.
    std::map<std::string, TextContent> textDict;
    std::map<std::string, std::string> linkDict;
    std::function<void()> m_OnUserNoticeClosed;
    static inline Ref<UIMenuManager> _instance;
};
