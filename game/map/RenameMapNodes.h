#pragma once

#include "engine/Engine.h"

// For drawing maps: numbers the nodes, as their names are the keys under which a run saves them.
class RenameMapNodes : public Component {
    FIELDS(RenameMapNodes, Component)
    OPERATIONS(&RenameMapNodes::RenameNodes)

public:
    void RenameNodes();
};
