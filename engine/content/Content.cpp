#include "engine/content/Content.h"

#include "engine/content/Argument.h"

#include "engine/core/ContentFolder.h"
#include "engine/core/Layers.h"
#include "engine/core/Log.h"
#include "engine/core/TreeCopy.h"

#include <charconv>
#include <map>

namespace Content {

namespace {

struct Definition {
    ~Definition() { delete made.Get(); }
    enum Kind { Template, Base, Asset, Scene } kind;
    std::string name, parent;
    const TypeInfo* type = nullptr; // of an asset
    ContentNode node;
    std::vector<std::string> labels;
    Ref<Entity> made;
    bool applying = false; // its lines, to an object
};

// A component or asset whose fields wait to be set from lines, once all that these may refer to can exist.
struct Unset {
    Ref<Entity> entity;
    const std::vector<ContentNode>* lines;
    size_t from;
    Object* root; // what "@" means in these lines
};

std::vector<std::unique_ptr<Definition>> definitions;
std::multimap<std::string, Definition*, std::less<>> byName;
std::vector<Unset> unset;
std::vector<Ref<Entity>> unvalidated;
Object* currentRoot = nullptr;

Definition* FindDefinition(std::string_view name, std::initializer_list<Definition::Kind> kinds) {
    for (auto [at, end] = byName.equal_range(name); at != end; ++at)
        for (auto kind : kinds)
            if (at->second->kind == kind) return at->second;
    return nullptr;
}

const Definition* ParentOf(const Definition& definition) {
    if (definition.parent.empty()) return nullptr;
    return definition.kind == Definition::Asset
               ? FindDefinition(definition.parent, {Definition::Asset})
               : FindDefinition(definition.parent, {Definition::Template, Definition::Base});
}

void ApplyLines(Object& object, const ContentNode& node, size_t from, Object* root);

// The lines of a template and of all that it is made from, the oldest first.
void ApplyTemplate(Object& object, const std::string& name, const ContentNode& place) {
    Definition* definition = FindDefinition(name, {Definition::Template, Definition::Base});
    if (!definition) place.Fail("the name of a template was expected, not " + name);
    if (definition->applying) place.Fail(name + " can't be a part of itself");
    struct Applying {
        bool& flag;
        explicit Applying(bool& flag) : flag(flag) { flag = true; }
        ~Applying() { flag = false; }
    } applying(definition->applying);
    if (!definition->parent.empty()) ApplyTemplate(object, definition->parent, definition->node);
    ApplyLines(object, definition->node, 0, &object);
}

float NumberFrom(const ContentNode& node, const std::string& word) {
    float value = 0;
    auto result = std::from_chars(word.data(), word.data() + word.size(), value);
    if (result.ec != std::errc() || result.ptr != word.data() + word.size())
        node.Fail("a number was expected, not " + word);
    return value;
}

Vec3 VectorFrom(const ContentNode& node, float z) {
    if (node.words.size() < 3 || node.words.size() > 4) node.Fail("two or three numbers were expected");
    return {NumberFrom(node, node.words[1]), NumberFrom(node, node.words[2]),
            node.words.size() == 4 ? NumberFrom(node, node.words[3]) : z};
}

Component* FindOwn(Object& object, const TypeInfo& type) {
    for (Component* component : object.Components())
        if (&component->GetTypeInfo() == &type) return component;
    return nullptr;
}

const TypeInfo& ComponentType(const ContentNode& node, const std::string& name) {
    const TypeInfo* type = TypeInfo::Find(name);
    if (!type || !type->make || !dynamic_cast<const Component*>(&type->Prototype()))
        node.Fail("a component, child, position, rotation, scale, tag, layer or label was expected, not " + name);
    return *type;
}

void ApplyLine(Object& object, const ContentNode& line, Object* root) {
    const std::string& key = line.Key();
    if (key == "label") return;
    if (key == "inactive") return object.SetActive(false);
    if (key == "active") return object.SetActive(true);
    if (line.words.size() < 2 && (key == "tag" || key == "layer" || key == "child" || key == "rotation"))
        line.Fail("a value was expected");
    if (key == "tag") {
        object.tag = line.Rest();
    } else if (key == "layer") {
        int number = Layers::Find(line.words[1]);
        if (number < 0) number = int(NumberFrom(line, line.words[1]));
        if (number < 0 || number > 31) line.Fail("a layer from 0 to 31 was expected");
        object.SetLayer(number);
    } else if (key == "position") {
        object.SetLocalPosition(VectorFrom(line, 0));
    } else if (key == "scale") {
        object.SetLocalScale(VectorFrom(line, 1));
    } else if (key == "rotation") {
        object.SetLocalAngle(NumberFrom(line, line.words[1]));
    } else if (key == "child") {
        std::string name = line.words[1];
        Ref<Object> child = object.Child(name);
        if (!child) {
            auto* made = new Object(name);
            made->SetParent(&object, false);
            child = made;
        }
        if (line.words.size() == 4 && line.words[2] == ":")
            ApplyTemplate(*child, line.words[3], line);
        else if (line.words.size() != 2)
            line.Fail("\"child Name\" or \"child Name : Template\" was expected");
        child->name = name;
        ApplyLines(*child, line, 0, root);
    } else if (key == "without" && line.words.size() >= 2) {
        if (line.words[1] == "child" && line.words.size() == 3) {
            auto child = object.Child(line.words[2]);
            if (!child) line.Fail("an inherited child was expected, not " + line.words[2]);
            child->Destroy();
        } else {
            Component* component = FindOwn(object, ComponentType(line, line.words[1]));
            if (!component) line.Fail("an inherited component was expected, not " + line.words[1]);
            component->Destroy();
        }
    } else {
        bool add = key == "add" && line.words.size() == 2;
        const TypeInfo& type = ComponentType(line, add ? line.words[1] : key);
        Component* component = add ? nullptr : FindOwn(object, type);
        if (!component) component = object.AddComponent(type);
        unset.push_back({component, &line.children, 0, root});
        unvalidated.push_back(component);
    }
}

void ApplyLines(Object& object, const ContentNode& node, size_t from, Object* root) {
    for (size_t i = from; i < node.children.size(); i++) ApplyLine(object, node.children[i], root);
}

void SetFields(const Unset& work) {
    const TypeInfo& type = work.entity->GetTypeInfo();
    currentRoot = work.root;
    for (size_t i = work.from; i < work.lines->size(); i++) {
        const ContentNode& line = (*work.lines)[i];
        if (line.Key() == "label") continue;
        const Field* field = type.FindField(line.Key());
        auto* component = dynamic_cast<Component*>(work.entity.Get());
        if (!field && component && line.Key() == "disabled") {
            component->SetEnabled(false);
            continue;
        }
        if (!field) line.Fail(type.name + " has no field " + line.Key());
        Described* owner = work.entity.Get();
        SetValue(line, 1, *field->type, field->In(owner));
    }
}

// What was made so far gets its fields. Values may ask for further templates, which join the work.
void Finish() {
    static bool finishing = false;
    if (finishing) return;
    finishing = true;
    struct End {
        ~End() {
            finishing = false;
            currentRoot = nullptr;
            unset.clear();
            unvalidated.clear();
        }
    } end;
    while (!unset.empty() || !unvalidated.empty()) {
        while (!unset.empty())
            for (const Unset& each : std::exchange(unset, {}))
                if (each.entity) SetFields(each);
        for (auto& entity : std::exchange(unvalidated, {})) {
            if (!entity) continue;
            entity->OnValidate();
            if (auto asset = As<::Asset>(entity)) asset->Created();
        }
    }
}

Ref<Entity> Make(Definition& definition) {
    if (definition.made) return definition.made;
    if (definition.kind == Definition::Asset) {
        auto* asset = dynamic_cast<::Asset*>(definition.type->make());
        asset->name = definition.name;
        definition.made = asset;
        std::vector<const Definition*> line{&definition};
        while (!line.back()->parent.empty()) {
            const Definition* parent = ParentOf(*line.back());
            if (!parent) line.back()->node.Fail("the name of an asset was expected, not " + line.back()->parent);
            line.push_back(parent);
        }
        for (auto at = line.rbegin(); at != line.rend(); ++at)
            unset.push_back({asset, &(*at)->node.children, 0, nullptr});
        unvalidated.push_back(asset);
    } else {
        auto* object = new Object(definition.name);
        definition.made = object;
        ApplyTemplate(*object, definition.name, definition.node);
    }
    return definition.made;
}

// Runs the work and turns a content error into a line of the log.
template <class Function>
bool Logged(Function&& function) {
    try {
        function();
        return true;
    } catch (const ContentError& error) {
        Log::Error(error.what());
        return false;
    }
}

void Define(ContentNode&& node) {
    static const std::map<std::string, Definition::Kind> kinds = {{"template", Definition::Template},
                                                                  {"base", Definition::Base},
                                                                  {"asset", Definition::Asset},
                                                                  {"scene", Definition::Scene}};
    auto kind = kinds.find(node.Key());
    if (kind == kinds.end()) node.Fail("template, base, asset or scene was expected, not " + node.Key());
    auto definition = std::make_unique<Definition>();
    definition->kind = kind->second;
    size_t nameAt = 1;
    if (definition->kind == Definition::Asset) {
        nameAt = 2;
        if (node.words.size() < 3) node.Fail("\"asset Class name\" was expected");
        definition->type = TypeInfo::Find(node.words[1]);
        if (!definition->type || !definition->type->make ||
            !dynamic_cast<const ::Asset*>(&definition->type->Prototype()))
            node.Fail("a class of assets was expected, not " + node.words[1]);
    }
    if (node.words.size() == nameAt + 3 && node.words[nameAt + 1] == ":")
        definition->parent = node.words[nameAt + 2];
    else if (node.words.size() != nameAt + 1)
        node.Fail("a name, or \"name : parent\", was expected");
    definition->name = node.words[nameAt];
    for (auto [at, end] = byName.equal_range(definition->name); at != end; ++at) {
        Definition& other = *at->second;
        if (other.type != definition->type ||
            (other.kind == Definition::Scene) != (definition->kind == Definition::Scene))
            continue;
        if (!OfEdition(*node.file) || OfEdition(*other.node.file))
            node.Fail(definition->name + " is already defined in " + *other.node.file + ":" +
                      std::to_string(other.node.line));
        other.kind = definition->kind;
        other.parent = definition->parent;
        other.node = std::move(node);
        return;
    }
    definition->node = std::move(node);
    byName.emplace(definition->name, definition.get());
    definitions.push_back(std::move(definition));
}

// Labels are inherited.
bool HasLabel(const Definition& definition, std::string_view label) {
    for (const ContentNode& line : definition.node.children)
        if (line.Key() == "label" && line.words.size() > 1 && line.words[1] == label) return true;
    const Definition* parent = ParentOf(definition);
    return parent && HasLabel(*parent, label);
}

// A definition whose line of parents leads back to itself loses its parent, so that everybody else can follow the line.
void CutCircle(Definition& definition) {
    const Definition* parent = ParentOf(definition);
    for (size_t steps = 0; parent && parent != &definition && steps < definitions.size(); steps++)
        parent = ParentOf(*parent);
    if (parent != &definition) return;
    definition.parent.clear();
    definition.node.Fail(definition.name + " can't be made from itself");
}

void BuildScene(const Definition& definition, Object& scene) {
    if (!definition.parent.empty()) ApplyTemplate(scene, definition.parent, definition.node);
    ApplyLines(scene, definition.node, 0, &scene);
    Finish();
}

std::vector<std::string> errors;
int timesOpened = 0;

}

void OnlyAsset::Update(bool (*fits)(const Described&), std::string_view className) {
    if (asset && opened == timesOpened) return;
    opened = timesOpened;
    auto all = AllAssets(fits);
    asset = all.size() == 1 ? all.front() : nullptr;
    if (!asset)
        Log::Error("Content has " + std::to_string(all.size()) + " assets of the class " + std::string(className));
}

void Open(const std::vector<std::pair<std::string, std::string>>& files) {
    timesOpened++;
    definitions.clear();
    byName.clear();
    errors.clear();
    auto keep = [](auto&& function) {
        try {
            function();
        } catch (const ContentError& error) {
            errors.push_back(error.what());
            Log::Error(error.what());
        }
    };
    for (auto& [name, text] : files) {
        std::vector<ContentNode> nodes;
        keep([&] { nodes = ContentNode::Parse(name, text); });
        for (ContentNode& node : nodes) keep([&] { Define(std::move(node)); });
    }
    for (auto& definition : definitions) keep([&] { CutCircle(*definition); });
    for (auto& definition : definitions)
        if (definition->kind == Definition::Asset &&
            static_cast<const ::Asset&>(definition->type->Prototype()).MadeAtOnce())
            keep([&] {
                Make(*definition);
                Finish();
            });
}

void Open() { Open(ObjectTexts()); }

std::vector<std::string> Check() {
    std::vector<std::string> all = errors;
    for (auto& definition : definitions) {
        try {
            if (definition->kind == Definition::Scene) {
                Object scene;
                BuildScene(*definition, scene);
            } else if (definition->kind != Definition::Base) {
                Make(*definition);
                Finish();
            }
        } catch (const ContentError& error) {
            all.push_back(error.what());
        }
    }
    return all;
}

Ref<Object> Template(std::string_view name) {
    Definition* definition = FindDefinition(name, {Definition::Template});
    Ref<Object> made;
    if (!definition) {
        Log::Error("There is no template " + std::string(name));
        return nullptr;
    }
    Logged([&] {
        made = As<Object>(Make(*definition));
        Finish();
    });
    return made;
}

Ref<Entity> Find(std::string_view name, const std::function<bool(Entity&)>& fits) {
    Ref<Entity> found;
    Logged([&] {
        for (auto [at, end] = byName.equal_range(name); at != end && !found; ++at) {
            if (at->second->kind == Definition::Scene || at->second->kind == Definition::Base) continue;
            Ref<Entity> made = Make(*at->second);
            if (fits(*made)) {
                found = made;
            } else if (auto object = As<Object>(made)) {
                for (Component* component : object->Components())
                    if (!found && fits(*component)) found = component;
            }
        }
        Finish();
    });
    return found;
}

bool Exists(std::string_view name) { return byName.contains(name); }

std::vector<std::string> NamesLabelled(std::string_view label) {
    std::vector<std::string> names;
    for (auto& definition : definitions)
        if ((definition->kind == Definition::Template || definition->kind == Definition::Asset) &&
            HasLabel(*definition, label))
            names.push_back(definition->name);
    return names;
}

std::vector<Ref<Entity>> Labelled(std::string_view label) {
    std::vector<Ref<Entity>> all;
    for (auto& definition : definitions) {
        if (definition->kind != Definition::Template && definition->kind != Definition::Asset) continue;
        if (HasLabel(*definition, label))
            Logged([&] {
                all.push_back(Make(*definition));
                Finish();
            });
    }
    return all;
}

std::vector<Ref<Entity>> AllAssets(const std::function<bool(const Described&)>& fits) {
    std::vector<Ref<Entity>> all;
    for (auto& definition : definitions)
        if (definition->kind == Definition::Asset && fits(definition->type->Prototype()))
            Logged([&] {
                all.push_back(Make(*definition));
                Finish();
            });
    return all;
}

bool BuildScene(std::string_view name, const std::function<void(Object*)>& add) {
    Definition* definition = FindDefinition(name, {Definition::Scene});
    if (!definition) {
        Log::Error("There is no scene " + std::string(name));
        return false;
    }
    Object scene{std::string(name)};
    if (!Logged([&] { BuildScene(*definition, scene); })) return false;
    for (Object* root : scene.ReleaseChildren()) add(root);
    return true;
}

// Values

namespace {

Value ArgumentFrom(const ContentNode& node, const std::string& word);

}

Value Argument(const ContentNode& node, const std::string& word) {
    Value value = ArgumentFrom(node, word);
    Finish();
    return value;
}

namespace {

template <class Integer>
void SetInteger(const ContentNode& node, const std::string& word, void* value) {
    auto& number = *static_cast<Integer*>(value);
    auto result = std::from_chars(word.data(), word.data() + word.size(), number);
    if (result.ec != std::errc() || result.ptr != word.data() + word.size())
        node.Fail("a whole number was expected, not " + word);
}

Color ColorFrom(const ContentNode& node, const std::string& word) {
    uint32_t number = 0;
    auto result = std::from_chars(word.data() + 1, word.data() + word.size(), number, 16);
    if (result.ptr != word.data() + word.size() || (word.size() != 7 && word.size() != 9))
        node.Fail("a colour as #rrggbb or #rrggbbaa was expected, not " + word);
    return word.size() == 7 ? Color::Hex(number) : Color::Hex(number >> 8, (number & 255) / 255.0f);
}

// "@Path/To/Child:Component": the object, or that component of it.
Entity* InTree(const ContentNode& node, const std::string& word) {
    if (!currentRoot) node.Fail("only objects can refer to their own tree");
    size_t colon = std::min(word.find(':'), word.size());
    std::string path = word.substr(1, colon - 1);
    Ref<Object> object = path.empty() ? Ref<Object>(currentRoot) : currentRoot->Child(path);
    if (!object) node.Fail("an object of this tree was expected, not " + word);
    if (colon == word.size()) return object.Get();
    const TypeInfo& type = ComponentType(node, word.substr(colon + 1));
    Component* component = FindOwn(*object, type);
    if (!component) node.Fail(object->name + " has no " + type.name);
    return component;
}

// Sets the reference to the entity, or to the first of its components that fits.
bool PointTo(const ValueType& type, void* value, Entity* entity) {
    if (type.setTarget(value, entity)) return true;
    if (auto* object = dynamic_cast<Object*>(entity))
        for (Component* component : object->Components())
            if (component->Alive() && type.setTarget(value, component)) return true;
    return false;
}

void SetReference(const ContentNode& node, const std::string& word, const ValueType& type, void* value) {
    if (word == "none") {
        type.setTarget(value, nullptr);
        return;
    }
    if (word.starts_with('@')) {
        if (!PointTo(type, value, InTree(node, word))) node.Fail(word + " is of another class than the field");
        return;
    }
    bool known = false;
    for (auto [at, end] = byName.equal_range(word); at != end; ++at) {
        if (at->second->kind == Definition::Scene || at->second->kind == Definition::Base) continue;
        known = true;
        // Only an asset of a fitting class is made; templates have to be built to be asked.
        if (PointTo(type, value, Make(*at->second).Get())) return;
    }
    node.Fail(known ? word + " is of another class than the field"
                    : "the name of an asset or template was expected, not " + word);
}

Value ArgumentFrom(const ContentNode& node, const std::string& word) {
    if (word == "true" || word == "false") return word == "true";
    if (word == "none") return Ref<Entity>();
    if (word.starts_with('@')) return Ref<Entity>(InTree(node, word));
    int whole = 0;
    float number = 0;
    const char* end = word.data() + word.size();
    if (auto result = std::from_chars(word.data(), end, whole); result.ptr == end && result.ec == std::errc())
        return whole;
    if (auto result = std::from_chars(word.data(), end, number); result.ptr == end && result.ec == std::errc())
        return number;
    if (word.starts_with('=')) return word.substr(1); // text that would be taken for something else
    for (auto [at, last] = byName.equal_range(word); at != last; ++at)
        if (at->second->kind == Definition::Asset || at->second->kind == Definition::Template) return Make(*at->second);
    return word;
}

void SetBindings(const ContentNode& node, std::vector<Binding>& bindings) {
    bindings.clear();
    for (const ContentNode& line : node.children) {
        if (line.Key() != "-" || line.words.size() < 2)
            line.Fail("\"- @Object:Component.Operation arguments\" was expected");
        std::string target = line.words[1];
        size_t dot = target.rfind('.');
        if (dot == std::string::npos) line.Fail("an operation was expected after a dot");
        Binding binding;
        binding.operation = target.substr(dot + 1);
        target.resize(dot);
        if (target.starts_with('@')) {
            binding.target = InTree(line, target);
        } else {
            Definition* asset = FindDefinition(target, {Definition::Asset});
            if (!asset) line.Fail("an object of this tree or an asset was expected, not " + target);
            binding.target = Make(*asset);
        }
        bool known = false;
        auto offers = [&](const Entity& entity) {
            for (const Operation& operation : entity.GetTypeInfo().Operations())
                if (operation.name == binding.operation) return true;
            return false;
        };
        known = offers(*binding.target);
        if (auto object = As<Object>(binding.target); object && !known)
            for (Component* component : object->Components())
                if (!known && offers(*component)) {
                    binding.target = component;
                    known = true;
                }
        if (!known) line.Fail(line.words[1] + " is no operation that content may call");
        for (size_t i = 2; i < line.words.size(); i++) binding.arguments.push_back(ArgumentFrom(line, line.words[i]));
        bindings.push_back(std::move(binding));
    }
}

void SetRecord(const ContentNode& node, size_t firstWord, const ValueType& type, void* value) {
    const auto& fields = type.fields();
    size_t given = node.words.size() - firstWord;
    if (given && &type == &ValueTypeOf<Color>() && node.words[firstWord].starts_with('#')) {
        *static_cast<Color*>(value) = ColorFrom(node, node.words[firstWord]);
        return;
    }
    // "offset 0 1.5": the first fields in their order, a word each.
    if (given > fields.size()) node.Fail("at most " + std::to_string(fields.size()) + " values were expected");
    for (size_t i = 0; i < given; i++) {
        ContentNode word{{node.words[firstWord + i]}, {}, node.file, node.line};
        SetValue(word, 0, *fields[i].type, fields[i].In(value));
    }
    for (const ContentNode& line : node.children) {
        const Field* field = nullptr;
        for (const Field& each : fields)
            if (each.name == line.Key()) field = &each;
        if (!field) line.Fail("there is no field " + line.Key() + " here");
        SetValue(line, 1, *field->type, field->In(value));
    }
}

void SetList(const ContentNode& node, size_t firstWord, const ValueType& type, void* value) {
    bool onLine = node.children.empty();
    size_t size = onLine ? node.words.size() - firstWord : node.children.size();
    if (!onLine && node.words.size() > firstWord) node.Fail("a list stands on the line or below it, not both");
    if (!type.resize(value, 0) && !type.resize(value, size))
        node.Fail(std::to_string(type.count(value)) + " entries were expected");
    type.resize(value, size);
    for (size_t i = 0; i < size; i++) {
        if (onLine) {
            ContentNode word{{node.words[firstWord + i]}, {}, node.file, node.line};
            SetValue(word, 0, type.element(), type.at(value, i));
        } else {
            if (node.children[i].Key() != "-") node.children[i].Fail("an entry that starts with \"-\" was expected");
            SetValue(node.children[i], 1, type.element(), type.at(value, i));
        }
    }
}

void SetOwned(const ContentNode& node, size_t firstWord, const ValueType& type, void* value) {
    if (node.words.size() != firstWord + 1) node.Fail("the name of a class was expected");
    const TypeInfo* made = TypeInfo::Find(node.words[firstWord]);
    std::shared_ptr<Described> record(made && made->make ? made->make() : nullptr);
    if (!record || !type.setOwned(value, record)) node.Fail(node.words[firstWord] + " is no class that fits here");
    for (const ContentNode& line : node.children) {
        const Field* field = made->FindField(line.Key());
        if (!field) line.Fail(made->name + " has no field " + line.Key());
        SetValue(line, 1, *field->type, field->In(record.get()));
    }
}

}

void SetValue(const ContentNode& node, size_t firstWord, const ValueType& type, void* value) {
    using Kind = ValueType::Kind;
    switch (type.kind) {
    case Kind::Record:
        return SetRecord(node, firstWord, type, value);
    case Kind::List:
        return SetList(node, firstWord, type, value);
    case Kind::Owned:
        return SetOwned(node, firstWord, type, value);
    case Kind::Bindings:
        return SetBindings(node, *type.bindings(value));
    case Kind::Text:
        *static_cast<std::string*>(value) = node.Rest(firstWord);
        return;
    case Kind::Optional:
        if (node.words.size() == firstWord + 1 && node.words[firstWord] == "none") {
            type.resize(value, 0);
        } else {
            type.resize(value, 1);
            SetValue(node, firstWord, type.element(), type.at(value, 0));
        }
        return;
    default:
        break;
    }
    if (node.words.size() <= firstWord) node.Fail("a value was expected: " + std::string(type.name));
    const std::string& word = node.words[firstWord];
    if (type.kind == Kind::Enum) { // several names are flags together
        int64_t sum = 0;
        for (size_t i = firstWord; i < node.words.size(); i++) {
            auto member = type.enumeration->Find(node.words[i]);
            if (!member) node.Fail("a " + std::string(type.enumeration->name) + " was expected, not " + node.words[i]);
            sum |= *member;
        }
        *static_cast<int*>(value) = int(sum);
        return;
    }
    if (node.words.size() > firstWord + 1) node.Fail("one value was expected");
    switch (type.kind) {
    case Kind::Bool:
        if (word != "true" && word != "false") node.Fail("true or false was expected, not " + word);
        *static_cast<bool*>(value) = word == "true";
        break;
    case Kind::Int:
        SetInteger<int>(node, word, value);
        break;
    case Kind::UnsignedInt:
        SetInteger<uint32_t>(node, word, value);
        break;
    case Kind::Int64:
        SetInteger<int64_t>(node, word, value);
        break;
    case Kind::Float:
        *static_cast<float*>(value) = NumberFrom(node, word);
        break;
    case Kind::Double:
        *static_cast<double*>(value) = NumberFrom(node, word);
        break;
    case Kind::Reference:
        SetReference(node, word, type, value);
        break;
    case Kind::Named:
        if (!type.setName(value, word)) node.Fail("a " + std::string(type.name) + " was expected, not " + word);
        break;
    default:
        node.Fail("this field can't be set by content");
    }
}

}
