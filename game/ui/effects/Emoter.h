#pragma once

#include "engine/interface/Label.h"

// Shows what a character thinks, as a sign over its head.
class Emoter : public Component {
    FIELDS(Emoter, Component, _emoteText, _exclaimHeight)

public:
    NESTED_ENUM(Emote, NONE = 0, QUESTION = 1, EXCLAMATION = 2)

    void ShowEmote(Emote emoteType, float duration); // 0: until it is hidden
    void HideEmote();

    void Created() override;
    void Frame() override;

private:
    Routine HideAfter(float seconds);
    Ref<Label> _emoteText;
    float _exclaimHeight = 0.2f, _emoteStartHeight = 0;
};
