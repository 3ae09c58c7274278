#include "engine/core/Pose.h"

#include "engine/core/Object.h"

namespace {

bool HasPose(const Object* object) {
    for (; object; object = object->Parent().Get())
        if (!object->Poses().empty()) return true;
    return false;
}

}

Pose::Seen Pose::Of(const Object& object) {
    if (!HasPose(&object)) return {object.World()};
    auto parent = object.Parent();
    Seen seen = parent ? Of(*parent) : Seen();
    seen.place = seen.place * object.Local();
    for (auto& [animation, pose] : object.Poses()) {
        seen.place = seen.place * Affine::Place(pose.position, pose.rotation, pose.scale);
        seen.color = seen.color * pose.color;
        if (pose.flash.a >= seen.flash.a) seen.flash = pose.flash;
    }
    return seen;
}
