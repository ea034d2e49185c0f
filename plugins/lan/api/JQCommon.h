#pragma once

#include "plugins/shared/api/Implementor.h"

#include <span>

// The plug-in's side of the program's plug-in API, on what plugins/shared/api/Implementor.h tells.
//
// A handler's last parameter, when it is a reference, is the answer, which starts empty or false. An exception ends the
// handler, and the program gets E_FAIL.
//
// Wrappers throw _com_error when a call fails or when there is no such object. A search that finds nothing gives null.

namespace LumoLan {

class TJQImplementor : public Implementor {
public:
    /// Takes over the settings and handlers of an object of the same class.
    virtual void Assign(const TJQImplementor& source) { OnDestroy = source.OnDestroy; }

    void ClearEvents() override { OnDestroy = nullptr; }

    /// The object is still whole, but must not be kept.
    std::function<void(TJQImplementor&)> OnDestroy;

protected:
    ~TJQImplementor() override = default;

    void BeforeDestruction() noexcept override;
};

/// What the handler puts into its last parameter.
template <class Value, class... Parameters, class... Arguments>
Value Answer(const std::function<void(Parameters...)>& handler, Arguments&&... arguments) {
    Value value{};
    Fire(handler, std::forward<Arguments>(arguments)..., value);
    return value;
}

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
