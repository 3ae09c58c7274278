#pragma once

#include "engine/core/Ref.h"

#include <span>
#include <variant>

// A value handed to an operation that content calls by name.
using Value = std::variant<std::monostate, bool, int, float, std::string, Ref<Entity>>;

// An operation that content may call: from an event, an animation or a conversation.
struct Operation {
    std::string name;
    size_t arguments = 0;
    // False when the arguments don't fit, so that the next operation of the same name can be tried.
    std::function<bool(Entity& target, std::span<const Value> arguments)> call;
};

template <class T>
std::optional<std::decay_t<T>> ConvertValue(const Value& value) {
    using Wanted = std::decay_t<T>;
    if constexpr (std::is_same_v<Wanted, std::string>) {
        if (auto text = std::get_if<std::string>(&value)) return *text;
    } else if constexpr (std::is_arithmetic_v<Wanted>) {
        if (auto flag = std::get_if<bool>(&value)) {
            if constexpr (std::is_same_v<Wanted, bool>) return *flag;
        } else if constexpr (!std::is_same_v<Wanted, bool>) {
            if (auto whole = std::get_if<int>(&value)) return Wanted(*whole);
            if constexpr (std::is_floating_point_v<Wanted>)
                if (auto number = std::get_if<float>(&value)) return Wanted(*number);
        }
    } else if constexpr (Enumeration<Wanted>) {
        if (auto whole = std::get_if<int>(&value)) return Wanted(*whole);
        if (auto text = std::get_if<std::string>(&value))
            if (auto member = DescribeEnum(static_cast<Wanted*>(nullptr)).Find(*text)) return Wanted(*member);
    } else {
        if (std::holds_alternative<std::monostate>(value)) return Wanted();
        if (auto entity = std::get_if<Ref<Entity>>(&value)) {
            Wanted wanted = dynamic_cast<std::remove_pointer_t<decltype(Wanted().Get())>*>(entity->Get());
            if (wanted || !*entity) return wanted;
        }
    }
    return {};
}

class OperationList {
public:
    // The methods as &Class::Method, an overloaded one inside a static_cast.
    template <class... Method>
    void Add(std::string_view names, Method... methods) {
        (AddOne(MethodName(TakeName(names)), methods), ...);
    }
    std::vector<Operation> operations;

private:
    static std::string MethodName(std::string_view source) {
        source.remove_prefix(source.rfind(':') + 1);
        return std::string(source.substr(0, source.find(')')));
    }
    template <class T, class Result, class... Args>
    void AddOne(std::string name, Result (T::*method)(Args...)) {
        AddCall<T, Args...>(std::move(name), method);
    }
    template <class T, class Result, class... Args>
    void AddOne(std::string name, Result (T::*method)(Args...) const) {
        AddCall<T, Args...>(std::move(name), method);
    }
    template <class T, class... Args, class Method>
    void AddCall(std::string name, Method method) {
        auto call = [method](Entity& entity, std::span<const Value> given) {
            T* target = dynamic_cast<T*>(&entity);
            if (!target || given.size() != sizeof...(Args)) return false;
            return Invoke<T, Args...>(*target, given, method, std::index_sequence_for<Args...>());
        };
        operations.push_back({std::move(name), sizeof...(Args), call});
    }
    template <class T, class... Args, class Method, size_t... I>
    static bool Invoke(T& target, [[maybe_unused]] std::span<const Value> given, Method method,
                       std::index_sequence<I...>) {
        std::tuple<std::optional<std::decay_t<Args>>...> values{ConvertValue<Args>(given[I])...};
        if (!(std::get<I>(values).has_value() && ...)) return false;
        (target.*method)(*std::get<I>(values)...);
        return true;
    }
};

// OPERATIONS(&Class::Method, ...) after FIELDS names the methods that content may call.
#define OPERATIONS(...)                                                                                                \
public:                                                                                                                \
    template <class List>                                                                                              \
    static void DescribeOperations(List& list) {                                                                       \
        Super::DescribeOperations(list);                                                                               \
        list.Add(#__VA_ARGS__, __VA_ARGS__);                                                                           \
    }                                                                                                                  \
                                                                                                                       \
private:

// Calls the operation of that name whose arguments fit. False when there is none.
bool TryOperation(Entity& target, std::string_view name, std::span<const Value> arguments);
// The same, with an error in the log when there is none.
bool CallOperation(Entity& target, std::string_view name, std::span<const Value> arguments);
