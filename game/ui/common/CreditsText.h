#pragma once

#include "engine/interface/Label.h"

// Names those whose work the game contains, as their licences ask for.
class CreditsText : public Component {
    FIELDS(CreditsText, Component)

public:
    void Created() override;
};
