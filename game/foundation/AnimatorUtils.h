#pragma once

#include "engine/motion/Animator.h"
#include "engine/text/Numbers.h"

struct AnimatorUtils {
    static bool HasParameter(const Ref<Animator>& animator, const std::string& name) {
        return animator->HasParameter(name);
    }
    static bool AnyAnimationIsPlaying(const Ref<Animator>& animator) {
        float length = animator->Length(), progress = animator->Progress();
        Log::Info("State name: " + std::string(animator->State()) + ", length " + NumberText(length) +
                  ", normalizedTime " + NumberText(progress));
        return length <= 0 || progress < 1;
    }
    static bool AnimationIsPlaying(const Ref<Animator>& animator, const std::string& state) {
        return animator->State() == state;
    }
};
