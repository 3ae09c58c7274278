#pragma once

#include "engine/core/Asset.h"

// One of the layers that drawings are sorted into, known by its name.
class SortingLayer {
public:
    SortingLayer() = default; // Default
    // An unknown name is logged and gives Default.
    explicit SortingLayer(std::string_view name);

    const std::string& Name() const;
    int Depth() const; // higher is nearer
    static bool Exists(std::string_view name);
    bool operator==(const SortingLayer&) const = default;

private:
    int _index = 0;
};

// The asset that lists all layers from the back to the front. Names on one line lie at the same depth.
class SortingLayers : public Asset {
    FIELDS(SortingLayers, Asset, layers)
public:
    std::vector<std::vector<std::string>> layers;
    void OnValidate() override;
};

template <>
struct ValueTraits<SortingLayer> {
    static ValueType Make();
};
