#pragma once

#include "engine/storage/Serializer.h"

#include <map>

// Looks through whatever describes itself with FIELDS: records, components. Each value is shown with its place, which
// is the name of its owner and the fields on the way. What is in a list has the list's place. Whatever look puts into a
// value is shown as well.
void LookThroughFields(const std::vector<Field>& fields, void* owner, const std::string& place, const auto& look);

void LookThrough(const ValueType& type, void* value, const std::string& place, const auto& look) {
    look(type, value, place);
    if (type.fields) LookThroughFields(type.fields(), value, place, look);
    if (type.element)
        for (size_t i = 0; i < type.count(value); i++) LookThrough(type.element(), type.at(value, i), place, look);
    if (auto record = type.owned ? type.owned(value) : nullptr)
        LookThroughFields(record->GetTypeInfo().Fields(), record.get(), record->GetTypeInfo().name, look);
}

void LookThroughFields(const std::vector<Field>& fields, void* owner, const std::string& place, const auto& look) {
    for (auto& field : fields) LookThrough(*field.type, field.In(owner), place + "." + field.name, look);
}

// All values at each place, as text.
class FieldValues {
public:
    void Add(Described& owner, const std::string& name) {
        LookThroughFields(owner.GetTypeInfo().Fields(), &owner, name, [this](auto& type, void* value, auto& place) {
            bool isWhole = !type.fields && !type.element && !type.owned && !type.target && !type.bindings;
            if (isWhole)
                _texts[place] += (type.getName ? type.getName(value) : Serializer::ToNode(type, value).ToJson()) + " ";
        });
    }
    // The places where there is something else now, with both from the first value that differs.
    std::map<std::string, std::string> DifferencesTo(const FieldValues& now) const {
        auto before = _texts, after = now._texts;
        for (auto& [place, text] : after) before[place]; // what is new was nothing before
        std::map<std::string, std::string> differences;
        for (auto& [place, text] : before) {
            auto& other = after[place];
            if (other == text) continue;
            size_t same = size_t(std::ranges::mismatch(text, other).in1 - text.begin());
            same = same == 0 ? 0 : text.rfind(' ', same - 1) + 1;
            differences[place] = " was " + text.substr(same, 60) + "and became " + other.substr(same, 60);
        }
        return differences;
    }

private:
    std::map<std::string, std::string> _texts;
};
