#pragma once

#include <memory>

// Keeps a variable filled with an instance of its own, until it is no longer wanted.
struct Listener {
    template <class T>
    static void Create(std::unique_ptr<T>& listener) {
        if (!listener) listener = std::make_unique<T>();
    }
    template <class T>
    static void Dispose(std::unique_ptr<T>& listener) {
        listener = nullptr;
    }
};
