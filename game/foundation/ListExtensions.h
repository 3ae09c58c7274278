#pragma once

#include "engine/Engine.h"

inline bool IsBlank(std::string_view text) { return text.find_first_not_of(" \t\r\n") == std::string_view::npos; }

bool Contains(const auto& list, const auto& item) {
    return std::find(std::begin(list), std::end(list), item) != std::end(list);
}

// False when it was there already.
template <class T>
bool AddMissing(std::vector<T>& list, const std::type_identity_t<T>& item) {
    if (Contains(list, item)) return false;
    list.push_back(item);
    return true;
}

// Out of the list, which closes the gap.
template <class T>
T TakeAt(std::vector<T>& list, int index) {
    T taken = std::move(list.at(size_t(index)));
    list.erase(list.begin() + index);
    return taken;
}
template <class T>
T TakeRandom(std::vector<T>& list) { // with one draw of the game's generator; the list must hold something
    return TakeAt(list, Random.Range(0, int(list.size())));
}

// The first of a queue, which goes to its back.
template <class Queue>
auto TakeInTurn(Queue& queue) {
    auto first = queue.front();
    queue.pop_front();
    queue.push_back(first);
    return first;
}

struct ListExtensions {
    // With the game's generator: one draw for each item but the first.
    template <class T>
    static void Shuffle(std::vector<T>& list) {
        for (int left = int(list.size()); left > 1;) {
            int chosen = Random.Range(0, left--);
            std::swap(list[size_t(left)], list[size_t(chosen)]);
        }
    }
    // The item that a roll from 0 to 1 stands for.
    static int ConvertPercentageToListIndex(float fraction, int count) {
        int index = FloorToInt(float(count) * fraction);
        return index == count && count > 0 ? count - 1 : index;
    }
};

struct ArrayExtensions {
    template <class List>
    static auto& GetFromLengthSafeIndex(List& list, int index) {
        return list[size_t(std::clamp(index, 0, int(list.size()) - 1))];
    }
};

struct SceneUtils {
    // In the active scene, inactive ones included, root by root.
    template <class T>
    static std::vector<Ref<T>> Find() {
        std::vector<Ref<T>> all;
        for (auto& root : World::Roots())
            for (auto& found : root->GetAllInChildren<T>(true)) all.push_back(found);
        return all;
    }
};

struct ObjectUtils {
    static bool IsTransformAChildOfTransformRecursive(const Ref<Object>& child, const Ref<Object>& parent) {
        return child != parent && child->IsInside(*parent);
    }
    static bool Contains(const Bounds& area, const Bounds& target) {
        auto inside = [&](Vec2 p) {
            return p.x >= area.min.x && p.y >= area.min.y && p.x < area.max.x && p.y < area.max.y;
        };
        return inside(target.min) && inside(target.max);
    }
};
