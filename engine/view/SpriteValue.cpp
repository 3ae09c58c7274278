#include "engine/view/SpriteValue.h"

ValueType ValueTraits<const Sprite*>::Make() {
    ValueType type{ValueType::Kind::Named, "picture"};
    type.getName = [](const void* value) {
        const Sprite* sprite = *static_cast<const Sprite* const*>(value);
        return sprite ? sprite->name : std::string("none");
    };
    type.setName = [](void* value, std::string_view name) {
        bool none = name == "none";
        if (!none && !Sprites::Has(name)) return false;
        *static_cast<const Sprite**>(value) = none ? nullptr : Sprites::Find(name);
        return true;
    };
    return type;
}
