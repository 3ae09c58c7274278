#include "game/ui/common/TextEffects.h"

#include "engine/dialogue/DialogueDisplay.h"
#include "engine/dialogue/DialogueRunner.h"
#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "engine/motion/Ease.h"
#include "engine/text/Localize.h"
#include "engine/text/Numbers.h"
#include "game/platform/AchievementManager.h"
#include "game/relics/RiredavurManager.h"

REGISTER(SinWaveText, AutoCapitalize, JapaneseAnimatedTextFix, RiredavurWinText, ResizeRectBasedOnText,
         TrailTextOverride);

void SinWaveText::Enabled() {
    _label = object->GetInChildren<Label>();
    _time = 0;
}

Vec2 SinWaveText::OffsetAt(float time) const {
    if (time <= 0) return {};
    float way = std::fmod(time / moveTime, 2.0f);
    float share = way < 1 ? Eased(Ease::OutQuad, way) : 1 - Eased(Ease::OutQuad, way - 1);
    return Vec2(sinBounds) * share;
}

void SinWaveText::Frame() {
    _time += Time::Delta();
    _label->offsets.resize(size_t(_label->CharacterCount()));
    for (size_t i = 0; i < _label->offsets.size(); i++) _label->offsets[i] = OffsetAt(_time - float(i) * charDelay);
}

void SinWaveText::Disabled() {
    if (_label) _label->offsets.clear();
}

void AutoCapitalize::Enabled() {
    auto capitalize = [label = Get<Label>()] { label->text = Localization::ToUpper(label->text); };
    capitalize();
    if (auto localize = Get<Localize>()) Listen(localize->OnTranslated, capitalize);
}

void RiredavurWinText::Enabled() {
    auto difficulty = Difficulty();
    bool opened = AchievementManager::AchievementsOn && difficulty->RiredavurVictoryThisRun() &&
                  !difficulty->AtMaxRiredavurLevel();
    if (!opened) return object->SetActive(false);
    Get<LocalizationParams>()->Set("RIREDAVUR_LEVEL", NumberText(difficulty->currentRiredavurLevel() + 1));
    if (restartButton) restartButton->object->SetActive(false);
}

void JapaneseAnimatedTextFix::Enabled() {
    if (Localization::Current().code != "ja") return;
    dialogueSystemEvents->animated = false;
    auto clean = [label = dialogueSystemEvents->line] { label->SetText(WithoutTags(label->text)); };
    clean();
    Listen(dialogueSystemEvents->runner->OnLine, [clean](auto&) { clean(); });
}

std::string JapaneseAnimatedTextFix::WithoutTags(const std::string& text) {
    std::string plain;
    for (size_t at = 0; at < text.size();) {
        size_t end = text[at] == '<' ? text.find('>', at) : std::string::npos;
        if (end == std::string::npos)
            plain += text[at++];
        else
            at = end + 1;
    }
    return plain;
}

void ResizeRectBasedOnText::Enabled() { Get<Label>()->fit = FitText::Both; }
void ResizeRectBasedOnText::Disabled() {
    if (auto label = Get<Label>()) label->fit = FitText::None;
}
