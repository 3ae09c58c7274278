#pragma once

#include "engine/content/Content.h"
#include "engine/core/ContentFolder.h"

// Content is that of an edition, as long as this is there.
class InEdition {
public:
    explicit InEdition(const char* name) { Use(name); }
    ~InEdition() { Use(""); }
    InEdition(const InEdition&) = delete;

private:
    static void Use(const char* name) {
        contentEdition = name;
        Content::Open();
    }
};
