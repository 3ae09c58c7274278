#pragma once

#include "engine/motion/Animator.h"

struct AnimatorUtils {
    static bool HasParameter(const Ref<Animator>& animator, const std::string& name) {
        return animator->HasParameter(name);
    }
    static bool AnyAnimationIsPlaying(const Ref<Animator>& animator) {
        return animator->Length() <= 0 || animator->Progress() < 1;
    }
    static bool AnimationIsPlaying(const Ref<Animator>& animator, const std::string& state) {
        return animator->State() == state;
    }
};
