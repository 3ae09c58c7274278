#pragma once

#include "engine/Engine.h"

// Puts a whole file of the content's texts into the label on its object.
class TextFile : public Component {
    FIELDS(TextFile, Component, file)

public:
    std::string file;
    void Created() override;
};
