#include "engine/core/Pose.h"

#include "engine/core/Object.h"

namespace {

bool HasPose(const Object* object) {
    for (; object; object = object->Parent().Get())
        if (!object->Poses().empty()) return true;
    return false;
}

}

void Pose::Seen::Add(const Object& object) {
    for (auto& [animation, pose] : object.Poses()) {
        place = place * Affine::Place(pose.position, pose.rotation, pose.scale);
        color = color * pose.color;
        if (pose.flash.a > flash.a) flash = pose.flash;
    }
}

Pose::Seen Pose::Of(const Object& object) {
    if (!HasPose(&object)) return {object.World()};
    auto parent = object.Parent();
    Seen seen = parent ? Of(*parent) : Seen();
    seen.place = seen.place * object.Local();
    seen.Add(object);
    return seen;
}
