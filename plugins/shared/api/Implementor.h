#pragma once

#include "api/idl/Plugins.h"
#include "api/util/ApiCall.h"
#include "platform/objects/ExtendedObject.h"

#include <functional>

// What the plug-ins' wrappers of the program's API have in common. There are two kinds of classes.
//
// Implementors are objects that the program calls. They are made with Create, filled through their public members, and
// tell what happens through handlers, each of which is optional:
//
//     m_showAll = Create<TJQCommand>();
//     m_showAll->Caption = L"Показать все сети";
//     m_showAll->OnClick = [this](TJQCommand&) { ShowAll(); };
//     toolbar.AppendControl(m_showAll->Unk());
//
// The program may keep an implementor for longer than the plug-in lives: let go of one whose handlers capture anything
// with ReleaseImplementor.
//
// Wrappers belong to the plug-in alone, and call an object of the program.

/// The base of all that the plug-in gives to the program.
class TJQComObject : public Object<IUnknown> {
public:
    HRESULT QueryInterface(const IID& iid, void** result) override {
        const HRESULT own = Object::QueryInterface(iid, result);
        IUnknown* const found = own == E_NOINTERFACE ? FindInterface(iid) : nullptr;
        if (!found)
            return own;
        found->AddRef();
        *result = found;
        return S_OK;
    }

    /// For calls that take any object; a class with many interfaces doesn't convert by itself.
    IUnknown* Unk() { return this; }

protected:
    ~TJQComObject() override = default;

    /// Asked for an interface that the class itself doesn't have. The answer is that very interface, or null.
    virtual IUnknown* FindInterface(const IID&) { return nullptr; }
};

/// The part of an implementor on which Create and ReleaseImplementor rely.
class Implementor : public TJQComObject {
public:
    /// Forgets all handlers.
    virtual void ClearEvents() = 0;

    /// Lets go of the program's objects.
    virtual void Terminate() {}

    /// Called when the plug-in has done with the object.
    virtual void Abandon() {
        Terminate();
        ClearEvents();
    }

protected:
    ~Implementor() override = default;

    /// The object is still whole, but must not be kept.
    virtual void BeforeDestruction() noexcept = 0;

private:
    /// Keeps others than Create from making one.
    virtual void MadeByCreate() = 0;
};

/// Makes an implementor. It lives until the plug-in and the program have both let go of it.
template <class T, class... Arguments>
ComPtr<T> Create(Arguments&&... arguments) {
    class Whole final : public T {
    public:
        explicit Whole(Arguments&&... given) : T(std::forward<Arguments>(given)...) {}

    private:
        ~Whole() override { this->BeforeDestruction(); }
        void MadeByCreate() override {}
    };
    return MakeObject<Whole>(std::forward<Arguments>(arguments)...);
}

/// Ends the plug-in's part in an object that the program may still hold.
template <class T>
void ReleaseImplementor(ComPtr<T>& object) {
    const ComPtr<T> released = std::exchange(object, nullptr);
    if (Implementor* const implementor = released.Get())
        implementor->Abandon();
}

/// Calls a handler, if there is one. It may change or clear itself meanwhile.
template <class... Parameters, class... Arguments>
void Fire(std::function<void(Parameters...)> handler, Arguments&&... arguments) {
    if (handler)
        handler(std::forward<Arguments>(arguments)...);
}

class TJQWrapper {
public:
    virtual ~TJQWrapper() = default;
    /// The program's object.
    virtual ComPtr<IUnknown> GetUnk() const = 0;
};

/// The program's call whose name the implementors use for something else.
class TJQPluginCalls : public VeskCore::IVeskPlugin {
public:
    HRESULT Terminate() final { return Stop(); }

protected:
    ~TJQPluginCalls() = default;
    virtual HRESULT Stop() = 0;
};
