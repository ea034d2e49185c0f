#pragma once

#include "platform/objects/ComPtr.h"

#include <atomic>

namespace Platform {

/// Keeps the module in use while it exists.
class ModuleLock {
public:
    ModuleLock();
    ModuleLock(const ModuleLock&) = delete;
    ModuleLock& operator=(const ModuleLock&) = delete;
    ~ModuleLock();

    static ULONG Count();
};

} // namespace Platform

/// Implements IUnknown for a class with these interfaces, which are asked in their order. Objects come from MakeObject
/// and end with their last reference; any thread may count.
template <class First, class... Others>
class Object : public First, public Others... {
public:
    HRESULT QueryInterface(const IID& iid, void** result) override {
        if (!result)
            return E_POINTER;
        *result = nullptr;
        if (!(Offer<First>(this, iid, result) || ... || Offer<Others>(this, iid, result)))
            return E_NOINTERFACE;
        AddRef();
        return S_OK;
    }

    ULONG AddRef() override { return ++m_references; }

    ULONG Release() override {
        const ULONG left = --m_references;
        if (left == 0) {
            m_references = kEnding;
            delete this;
        }
        return left;
    }

protected:
    virtual ~Object() = default;

    /// Override it for an interface that is offered only at times. IUnknown always is.
    virtual bool Offers(const IID&) const { return true; }

private:
    /// The count during destruction: a reference taken and dropped meanwhile must not end the object again.
    static constexpr ULONG kEnding = 1u << 30;

    template <class Interface>
    bool Offer(Interface* self, const IID& iid, void** result) {
        constexpr bool isRoot = std::same_as<Interface, IUnknown>;
        if (iid == Interface::kIid && (isRoot || Offers(iid))) {
            *result = self;
            return true;
        }
        if constexpr (isRoot)
            return false;
        else
            return Offer<typename Interface::Base>(self, iid, result);
    }

    /// Starts with the maker's reference, so that a constructor may hand out and take back others.
    std::atomic<ULONG> m_references = 1;
    Platform::ModuleLock m_moduleLock;
};

template <class T, class... Arguments>
ComPtr<T> MakeObject(Arguments&&... arguments) {
    ComPtr<T> object;
    *object.Receive() = new T(std::forward<Arguments>(arguments)...);
    return object;
}
