#pragma once

#include "engine/Engine.h"

// A part of a board's description that has something to do once the whole board exists.
class IPostProcessAction {
public:
    virtual ~IPostProcessAction() = default;
    virtual void DoPostProcessAction(Ref<Object> root) = 0;
};
