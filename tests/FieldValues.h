#pragma once

#include "engine/storage/Serializer.h"

#include <map>

// Visits all values of an object that describes itself with FIELDS, such as a record or a component. Each value comes
// with its path: the owner's name and the fields that lead to the value. Elements of a list share the list's path.
// Values that the visitor adds are visited as well.
void VisitFields(const std::vector<Field>& fields, void* owner, const std::string& path, const auto& visit);

void VisitValues(const ValueType& type, void* value, const std::string& path, const auto& visit) {
    visit(type, value, path);
    if (type.fields) VisitFields(type.fields(), value, path, visit);
    if (type.element)
        for (size_t i = 0; i < type.count(value); i++) VisitValues(type.element(), type.at(value, i), path, visit);
    if (auto record = type.owned ? type.owned(value) : nullptr)
        VisitFields(record->GetTypeInfo().Fields(), record.get(), record->GetTypeInfo().name, visit);
}

void VisitFields(const std::vector<Field>& fields, void* owner, const std::string& path, const auto& visit) {
    for (auto& field : fields) VisitValues(*field.type, field.In(owner), path + "." + field.name, visit);
}

// All values at each path, as text.
class FieldValues {
public:
    void Add(Described& owner, const std::string& name) {
        VisitFields(owner.GetTypeInfo().Fields(), &owner, name, [this](auto& type, void* value, auto& path) {
            bool isPlain = !type.fields && !type.element && !type.owned && !type.target && !type.bindings;
            if (isPlain)
                _texts[path] += (type.getName ? type.getName(value) : Serializer::ToNode(type, value).ToJson()) + " ";
        });
    }
    // The paths whose values are different now, with both texts from the first difference on.
    std::map<std::string, std::string> DifferencesTo(const FieldValues& now) const {
        auto before = _texts, after = now._texts;
        for (auto& [path, text] : after) before[path]; // new paths had no values before
        std::map<std::string, std::string> differences;
        for (auto& [path, text] : before) {
            auto& other = after[path];
            if (other == text) continue;
            size_t same = size_t(std::ranges::mismatch(text, other).in1 - text.begin());
            same = same == 0 ? 0 : text.rfind(' ', same - 1) + 1;
            differences[path] = " was " + text.substr(same, 60) + "and became " + other.substr(same, 60);
        }
        return differences;
    }

private:
    std::map<std::string, std::string> _texts;
};
