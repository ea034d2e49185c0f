#pragma once

#include "platform/objects/Unknown.h"

#include <concepts>
#include <utility>

/// Holds one reference to an object, or nothing.
template <class T>
class ComPtr {
public:
    ComPtr() = default;
    /// Takes a reference of its own.
    ComPtr(T* object) : m_object(object) {
        if (m_object)
            m_object->AddRef();
    }
    ComPtr(const ComPtr& other) : ComPtr(other.m_object) {}
    ComPtr(ComPtr&& other) noexcept : m_object(other.Detach()) {}
    template <std::derived_from<T> Derived>
    ComPtr(const ComPtr<Derived>& other) : ComPtr(other.Get()) {}

    ~ComPtr() {
        if (m_object)
            m_object->Release();
    }

    ComPtr& operator=(ComPtr other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }

    T* Get() const { return m_object; }
    T* operator->() const { return m_object; }
    explicit operator bool() const { return m_object != nullptr; }
    bool operator==(const ComPtr&) const = default;

    /// Hands the reference to the caller.
    T* Detach() { return std::exchange(m_object, nullptr); }

    /// Lets go, and gives the place where a call may store a new reference.
    T** Receive() {
        *this = nullptr;
        return &m_object;
    }

    /// Another interface of the object; empty when it has none.
    template <class Interface>
    ComPtr<Interface> As() const {
        ComPtr<Interface> result;
        void* found = nullptr;
        if (m_object && SUCCEEDED(m_object->QueryInterface(Interface::kIid, &found)))
            *result.Receive() = static_cast<Interface*>(found);
        return result;
    }

private:
    T* m_object = nullptr;
};
