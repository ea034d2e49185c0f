#pragma once

#include "api/idl/Callouts.h"
#include "platform/objects/ComPtr.h"

#include <memory>
#include <string>
#include <vector>

// How the program's own code hears the events of a callout's tab:
//
//     const auto handler = CreateCalloutTabEventHandler();
//     handler->SetCallback(callback);
//     handler->Advise(tab);
//     m_handlers.Add(handler);

/// What it throws is logged and goes no further.
class ICalloutTabEventHandlerCallback {
public:
    virtual ~ICalloutTabEventHandlerCallback() = default;

    virtual void OnAction(VeskCore::ICalloutTab* tab, const std::wstring& actionId) = 0;
    /// The last call for this tab.
    virtual void OnDestroyed(VeskCore::ICalloutTab* /*tab*/) {}
    virtual void OnLeftMouseButtonClick(VeskCore::ICalloutTab* /*tab*/, const std::wstring& /*blockId*/) {}
};

/// Listens to one tab, which it holds, until that is destroyed.
struct ICalloutTabEventInt : IUnknown {
    static constexpr IID kIid{0x001C66A8, 0x1B37, 0x4EF5, {0x9D, 0x0F, 0x83, 0x27, 0x2E, 0x30, 0xB2, 0xBF}};

    /// In place of the tab before. E_INVALIDARG for null.
    virtual HRESULT Advise(VeskCore::ICalloutTab* tab) = 0;
    virtual void Unadvise() = 0;
    virtual void SetCallback(std::shared_ptr<ICalloutTabEventHandlerCallback> callback) = 0;
    virtual bool IsAdvised() const = 0;
};

ComPtr<ICalloutTabEventInt> CreateCalloutTabEventHandler();

/// Keeps handlers, and ends their listening when it goes itself.
class CalloutTabEventContainer {
public:
    CalloutTabEventContainer();
    CalloutTabEventContainer(const CalloutTabEventContainer&) = delete;
    CalloutTabEventContainer& operator=(const CalloutTabEventContainer&) = delete;
    ~CalloutTabEventContainer() { Clear(); }

    /// Compacts first, at most once in 15 seconds.
    void Add(ComPtr<ICalloutTabEventInt> handler);
    /// Drops those that do not listen any more.
    void Compact();
    void Clear();

private:
    std::vector<ComPtr<ICalloutTabEventInt>> m_handlers;
    DWORD m_lastCompaction;
};
