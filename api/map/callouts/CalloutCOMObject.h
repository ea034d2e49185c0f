#pragma once

#include "api/map/CalloutInternal.h"
#include "platform/objects/ConnectionPoint.h"
#include "platform/objects/Object.h"
#include "platform/objects/Variant.h"

#include <set>

/// A callout as the plug-in API sees it. While it is shown the view owns the engine's callout; before that and
/// afterwards this object does. For the UI thread.
class CalloutCOMObject final
    : public Object<VeskCore::ICallout, VeskHidden::ICalloutPriv, ConnectionPointContainer, Private::ICalloutInternal> {
public:
    /// All objects of one map that are not detached, shown or not. They enter and leave it by themselves.
    using Roster = std::set<CalloutCOMObject*>;

    /// For a callout that is on no map yet, and for one that is shown. Both make the object its owner.
    CalloutCOMObject(std::unique_ptr<jqMap::JQCallout> callout, std::shared_ptr<Roster> roster);
    CalloutCOMObject(jqMap::JQCallout& callout, std::shared_ptr<Roster> roster);

    /// Lets go of the engine's callout, the tabs and the custom data, without an event. From now on it answers E_FAIL.
    void Detach();
    /// Throws when the object is detached.
    jqMap::JQCallout& GetEngineCallout() const;

    // ICallout
    HRESULT get_Tag(BSTR* tag) override;
    HRESULT put_Tag(BSTR tag) override;
    HRESULT get_AutoClose(VARIANT_BOOL* autoClose) override;
    HRESULT put_AutoClose(VARIANT_BOOL autoClose) override;
    HRESULT GetAnchor(VeskCore::IMapPoint** anchor) override;
    HRESULT GetVector(VeskCore::IDevPoint** vector) override;
    HRESULT GetSize(VeskCore::IDevSize** size) override;
    HRESULT IsMapPointInside(VeskCore::IMapPoint* point, VARIANT_BOOL* inside) override;
    HRESULT AddStandardButton(VeskCore::CalloutStandardButtonType type, LONG* index) override;
    HRESULT AddButton(VeskCore::IRaster* normal, LONG* index) override;
    HRESULT AddCheckButton(VeskCore::IRaster* normal, VeskCore::IRaster* checked, VARIANT_BOOL initiallyChecked,
                           LONG* index) override;
    HRESULT get_ButtonChecked(LONG index, VARIANT_BOOL* checked) override;
    HRESULT put_ButtonChecked(LONG index, VARIANT_BOOL checked) override;
    HRESULT get_Title(BSTR* title) override;
    HRESULT put_Title(BSTR title) override;
    HRESULT AddTab(BSTR title, VeskCore::ICalloutTab** tab) override;
    HRESULT RemoveTab(VeskCore::ICalloutTab* tab, VARIANT_BOOL* removed) override;
    HRESULT InsertTab(VeskCore::ICalloutTab* after, BSTR title, VeskCore::ICalloutTab** tab) override;
    HRESULT get_ActiveTab(VeskCore::ICalloutTab** tab) override;
    HRESULT putref_ActiveTab(VeskCore::ICalloutTab* tab) override;
    HRESULT get_CustomData(VARIANT* data) override;
    HRESULT put_CustomData(VARIANT data) override;

    // ICalloutPriv
    HRESULT GetTabIterator(VeskHidden::ICalloutTabIteratorPriv** iterator) override;

    // ICalloutInternal
    void OnEngineCalloutClosed() override;
    jqMap::JQCallout* AttachToView(jqMap::IJQMapView& view) override;
    bool RemoveFromView() override;
    jqMap::JQCallout* GetShownCallout() const override { return m_held ? nullptr : m_callout; }
    std::shared_ptr<jqMap::ICalloutHTMLTab> GetEngineTab(int id) const override;
    const std::vector<CalloutTabEntry>& GetTabList() const override { return m_tabs; }
    void LockCustomData() override { m_customDataLocked = true; }

private:
    using TabPosition = std::vector<CalloutTabEntry>::const_iterator;
    static constexpr int kNoButton = -1;

    ~CalloutCOMObject() override;

    /// False when the callout has ended meanwhile.
    static bool FireButtonAction(jqMap::JQCallout& callout, int index);
    static void CloseButtonAction(jqMap::JQCallout& callout, int index);
    static void LockButtonAction(jqMap::JQCallout& callout, int index);

    IUnknown* AsOwner() { return static_cast<VeskCore::ICallout*>(this); }
    /// Throws when a newer object answers for it.
    jqMap::JQCallout& GetOwnCallout();
    int AddCloseButton();
    int AddLockButton();

    /// Both throw for a tab that is not in the list.
    TabPosition FindTab(int id) const;
    TabPosition FindTab(VeskCore::ICalloutTab* tab) const;
    ComPtr<VeskCore::ICalloutTab> ListNewTab(int id, TabPosition before);

    jqMap::JQCallout* m_callout;
    /// The same one, while it is not shown.
    std::unique_ptr<jqMap::JQCallout> m_held;
    std::shared_ptr<Roster> m_roster;

    Variant m_customData;
    bool m_customDataLocked = false;
    int m_closeButton = kNoButton;
    int m_lockButton = kNoButton;
    std::vector<CalloutTabEntry> m_tabs;
    /// Also those that were removed, which still point here.
    std::vector<ComPtr<Private::ICalloutTabInternal>> m_everyTab;
    VeskCore::CProxy_ICalloutEvents m_events{*this};
};
