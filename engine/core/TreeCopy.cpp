#include "engine/core/TreeCopy.h"

#include "engine/core/BoundEvent.h"

Object* TreeCopy::Of(const Object& source) {
    Object* copy = MakeTwins(source);
    CopyFields(source);
    Forget(source);
    copy->name += "(Clone)";
    copy->source = const_cast<Object*>(&source);
    return copy;
}

// First everything is made, so that references can point into the copy whatever their direction.
Object* TreeCopy::MakeTwins(const Object& source) {
    auto* twin = new Object(source.name);
    const_cast<Object&>(source)._copy = twin;
    twin->tag = source.tag;
    twin->_layer = source._layer;
    twin->_active = source._active;
    twin->_position = source._position;
    twin->_rotation = source._rotation;
    twin->_scale = source._scale;
    twin->_components.reserve(source._components.size());
    for (Component* component : source._components) {
        if (!component->Alive()) continue;
        auto* made = static_cast<Component*>(component->GetTypeInfo().make());
        made->object = twin;
        made->_enabled = component->_enabled;
        component->_copy = made;
        twin->_components.push_back(made);
    }
    twin->_children.reserve(source._children.size());
    for (Object* child : source._children) {
        Object* made = MakeTwins(*child);
        made->_parent = twin;
        twin->_children.push_back(made);
    }
    return twin;
}

void TreeCopy::CopyFields(const Object& source) {
    for (Component* component : source._components) {
        if (!component->_copy) continue;
        Described* from = component;
        Described* to = component->_copy;
        for (const Field& field : component->GetTypeInfo().Fields()) {
            field.type->assign(field.In(to), field.In(from));
            if (field.type->HoldsReferences()) Redirect(*field.type, field.In(to));
        }
    }
    for (Object* child : source._children) CopyFields(*child);
}

void TreeCopy::Redirect(const ValueType& type, void* value) {
    if (type.target) {
        Entity* target = type.target(value);
        if (target && target->_copy) type.setTarget(value, target->_copy);
    } else if (type.bindings) {
        for (Binding& binding : *type.bindings(value))
            if (binding.target && binding.target->_copy) binding.target = binding.target->_copy;
    } else if (type.fields) {
        for (const Field& field : type.fields())
            if (field.type->HoldsReferences()) Redirect(*field.type, field.In(value));
    } else if (type.element) {
        for (size_t i = 0; i < type.count(value); i++) Redirect(type.element(), type.at(value, i));
    }
}

void TreeCopy::Forget(const Object& source) {
    const_cast<Object&>(source)._copy = nullptr;
    for (Component* component : source._components) component->_copy = nullptr;
    for (Object* child : source._children) Forget(*child);
}
