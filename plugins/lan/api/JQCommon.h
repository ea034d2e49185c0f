#pragma once

#include "api/util/ApiCall.h"
#include "platform/objects/ExtendedObject.h"

#include <functional>
#include <span>

// The plug-in's side of the program's plug-in API has two kinds of classes.
//
// Implementors are objects that the program calls. They are made with Create, filled through their public members, and
// tell what happens through handlers, each of which is optional:
//
//     m_showAll = Create<TJQCommand>();
//     m_showAll->Caption = L"Показать все сети";
//     m_showAll->OnClick = [this](TJQCommand&) { ShowAll(); };
//     toolbar.AppendControl(m_showAll->Unk());
//
// A handler's last parameter, when it is a reference, is the answer, which starts empty or false. An exception ends the
// handler, and the program gets E_FAIL. The program may keep an implementor for longer than the plug-in lives: let go
// of one whose handlers capture anything with ReleaseImplementor.
//
// Wrappers belong to the plug-in alone. They call an object of the program, and throw _com_error when that fails or
// when there is no such object. A search that finds nothing gives null.

namespace LumoLan {

/// The base of all that the plug-in gives to the program.
class TJQComObject : public Object<IUnknown> {
public:
    HRESULT QueryInterface(const IID& iid, void** result) override;

    /// For calls that take any object; a class with many interfaces doesn't convert by itself.
    IUnknown* Unk() { return this; }

protected:
    ~TJQComObject() override = default;

    /// Asked for an interface that the class itself doesn't have. The answer is that very interface, or null.
    virtual IUnknown* FindInterface(const IID&) { return nullptr; }
};

class TJQImplementor : public TJQComObject {
public:
    /// Takes over the settings and handlers of an object of the same class.
    virtual void Assign(const TJQImplementor& source) { OnDestroy = source.OnDestroy; }

    /// Forgets all handlers.
    virtual void ClearEvents() { OnDestroy = nullptr; }

    /// Lets go of the program's objects.
    virtual void Terminate() {}

    /// The object is still whole, but must not be kept.
    std::function<void(TJQImplementor&)> OnDestroy;

protected:
    ~TJQImplementor() override = default;

    void BeforeDestruction() noexcept;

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
    if (TJQImplementor* const implementor = released.Get()) {
        implementor->Terminate();
        implementor->ClearEvents();
    }
}

/// Calls a handler, if there is one. It may change or clear itself meanwhile.
template <class... Parameters, class... Arguments>
void Fire(std::function<void(Parameters...)> handler, Arguments&&... arguments) {
    if (handler)
        handler(std::forward<Arguments>(arguments)...);
}

/// What the handler puts into its last parameter.
template <class Value, class... Parameters, class... Arguments>
Value Answer(const std::function<void(Parameters...)>& handler, Arguments&&... arguments) {
    Value value{};
    Fire(handler, std::forward<Arguments>(arguments)..., value);
    return value;
}

class TJQWrapper {
public:
    virtual ~TJQWrapper() = default;
    /// The program's object.
    virtual ComPtr<IUnknown> GetUnk() const = 0;
};

class TJQEventhandler;

/// A wrapper that also receives events of the program, from its making to its end.
class TJQClassWrapper : public TJQWrapper {
public:
    TJQClassWrapper(const TJQClassWrapper&) = delete;
    TJQClassWrapper& operator=(const TJQClassWrapper&) = delete;
    ~TJQClassWrapper() override;

    virtual HRESULT DispatchEvent(LONG member, std::span<const VARIANT> arguments) = 0;
    virtual void ClearEvents() = 0;

protected:
    /// Throws std::runtime_error when the source doesn't have these events. Null means none.
    TJQClassWrapper(IUnknown* source, const IID* events);

private:
    ComPtr<TJQEventhandler> m_events;
};

/// In Latin letters.
std::wstring Transliterate(std::wstring_view text);

/// The name of the file, with or without its extension.
std::wstring ExtractName(std::wstring_view path, bool withExtension);

} // namespace LumoLan
