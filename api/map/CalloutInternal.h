#pragma once

#include "api/idl/Callouts.h"
#include "platform/objects/ComPtr.h"

#include <memory>
#include <string>
#include <vector>

// What the program itself can do with a callout and its tabs, beyond the plug-in API. Ask the object for these.

namespace jqMap {
class ICalloutHTMLTab;
class IJQMapView;
class JQCallout;
} // namespace jqMap

struct CalloutTabEntry {
    int id; ///< the engine's
    ComPtr<VeskCore::ICalloutTab> tab;
};

/// The base of what the program hangs on a tab, to end with it.
class CalloutTabOwnedObject {
public:
    virtual ~CalloutTabOwnedObject() = default;
};

namespace Private {

struct ICalloutInternal : IUnknown {
    static constexpr IID kIid{0xD509484F, 0xFE79, 0x401B, {0x8D, 0x1F, 0x3A, 0xA6, 0x7A, 0xC2, 0xB1, 0x7E}};

    /// The view is about to delete the engine's callout. The caller holds one reference.
    virtual void OnEngineCalloutClosed() = 0;
    /// Shows it. Null when it is shown already, or was made for another view; also when it has closed again at once.
    virtual jqMap::JQCallout* AttachToView(jqMap::IJQMapView& view) = 0;
    /// Closes it; false when it is not shown.
    virtual bool RemoveFromView() = 0;
    /// Null while it is not shown.
    virtual jqMap::JQCallout* GetShownCallout() const = 0;
    /// Null when there is no such tab.
    virtual std::shared_ptr<jqMap::ICalloutHTMLTab> GetEngineTab(int id) const = 0;
    /// In the order of their headers.
    virtual const std::vector<CalloutTabEntry>& GetTabList() const = 0;
    /// From now on put_CustomData fails.
    virtual void LockCustomData() = 0;
};

struct ICalloutTabInternal : IUnknown {
    static constexpr IID kIid{0xE0987F97, 0xA3A8, 0x4E66, {0x8A, 0xF2, 0xF5, 0x09, 0xC1, 0x32, 0x7F, 0x86}};

    virtual int GetTabId() const = 0;
    /// For the callout, when it ends: the tab forgets it, and answers E_FAIL from now on.
    virtual void Detach() = 0;
    /// A hidden text reads as empty in get_Text.
    virtual void SetTextHidden(bool hidden) = 0;
    /// Also a hidden one. Empty when it cannot be read.
    virtual std::wstring GetBodyHtml() const = 0;
    virtual std::unique_ptr<CalloutTabOwnedObject>& GetOwnedObjectSlot() = 0;
};

} // namespace Private

namespace VeskHidden {

/// Walks by index, and begins at the first tab.
struct ICalloutTabIteratorPriv : IUnknown {
    static constexpr IID kIid{0x65A41D60, 0x18D3, 0x422D, {0xBB, 0x13, 0x9F, 0xF6, 0xD9, 0x9F, 0x07, 0x00}};

    virtual HRESULT Reset() = 0;
    /// At the end it gives null, with S_OK.
    virtual HRESULT Next(VeskCore::ICalloutTab** tab) = 0;
    virtual HRESULT GetCount(LONG* count) = 0;
};

struct ICalloutPriv : IUnknown {
    static constexpr IID kIid{0xCC5E1AC6, 0xD607, 0x4A35, {0x96, 0xD8, 0x10, 0x3D, 0xA8, 0xBB, 0xA0, 0xC2}};

    virtual HRESULT GetTabIterator(ICalloutTabIteratorPriv** iterator) = 0;
};

} // namespace VeskHidden
