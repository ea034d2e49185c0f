#include "api/map/callouts/CalloutCOMObject.h"

#include "api/map/callouts/CalloutTabCOMObject.h"
#include "api/util/ApiCall.h"
#include "api/util/rasters/Rasters.h"
#include "api/util/values/Geometry.h"
#include "core/text/Conversion.h"
#include "map/view/IJQMapView.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/Rect.h"

using namespace VeskCore;
using jqMap::JQCallout;

namespace {

class CalloutTabIteratorCOMObject final : public Object<VeskHidden::ICalloutTabIteratorPriv> {
public:
    explicit CalloutTabIteratorCOMObject(ComPtr<CalloutCOMObject> callout) : m_callout(std::move(callout)) {}

    HRESULT Reset() override {
        m_position = 0;
        return S_OK;
    }

    HRESULT Next(ICalloutTab** tab) override {
        return ApiResult(tab, [&] {
            const auto& tabs = m_callout->GetTabList();
            return m_position < tabs.size() ? tabs[m_position++].tab : nullptr;
        });
    }

    HRESULT GetCount(LONG* count) override {
        return ApiResult(count, [&] { return m_callout->GetTabList().size(); });
    }

private:
    ComPtr<CalloutCOMObject> m_callout;
    std::size_t m_position = 0;
};

std::shared_ptr<jqMap::JQRaster> RequireRaster(IRaster* object) {
    auto raster = VeskUtil::ReadRaster(object);
    RequireArgument(raster);
    return raster;
}

void RequireButton(const JQCallout& callout, LONG index) {
    RequireArgument(index >= 0 && index < callout.GetButtonCount());
}

int RequireAdded(int button) {
    if (button < 0)
        throw Tesvil::exception("the button has no picture");
    return button;
}

} // namespace

// Life

CalloutCOMObject::CalloutCOMObject(std::unique_ptr<JQCallout> callout, std::shared_ptr<Roster> roster)
    : CalloutCOMObject(*callout, std::move(roster)) {
    m_held = std::move(callout);
}

CalloutCOMObject::CalloutCOMObject(JQCallout& callout, std::shared_ptr<Roster> roster)
    : m_callout(&callout), m_roster(std::move(roster)) {
    m_roster->insert(this);
    callout.SetOwner(AsOwner());
}

CalloutCOMObject::~CalloutCOMObject() {
    Detach();
}

void CalloutCOMObject::Detach() {
    m_roster->erase(this);
    if (JQCallout* callout = std::exchange(m_callout, nullptr); callout && callout->GetOwner() == AsOwner())
        callout->SetOwner(nullptr);

    for (const auto& tab : std::exchange(m_everyTab, {}))
        tab->Detach();
    std::exchange(m_tabs, {}).clear();
    m_held.reset();
    m_customData = {};
}

JQCallout& CalloutCOMObject::GetEngineCallout() const {
    if (!m_callout)
        throw Tesvil::exception("object is detached");
    return *m_callout;
}

JQCallout* CalloutCOMObject::AttachToView(jqMap::IJQMapView& view) {
    if (!m_held || m_held->GetView() != &view)
        return nullptr;

    // The map may have moved since the callout was made, or closed.
    m_held->UpdatePosition();
    view.AddGraphic(m_held.release());
    return GetShownCallout();
}

bool CalloutCOMObject::RemoveFromView() {
    JQCallout* shown = GetShownCallout();
    if (shown)
        shown->Close();
    return shown != nullptr;
}

void CalloutCOMObject::OnEngineCalloutClosed() {
    m_events.Fire_OnClose();
    if (const JQCallout* closing = GetShownCallout()) {
        m_held = std::make_unique<JQCallout>(*closing);
        m_callout = m_held.get();
    }
}

// Properties

HRESULT CalloutCOMObject::get_Tag(BSTR* tag) {
    return ApiResult(tag, [&] { return AnsiToWide(GetEngineCallout().GetName()); });
}

HRESULT CalloutCOMObject::put_Tag(BSTR tag) {
    return ApiCall([&] {
        RequireArgument(tag);
        GetEngineCallout().SetName(WideToAnsi(BstrView(tag)));
    });
}

HRESULT CalloutCOMObject::get_AutoClose(VARIANT_BOOL* autoClose) {
    return ApiResult(autoClose, [&] { return GetEngineCallout().IsTransient(); });
}

HRESULT CalloutCOMObject::put_AutoClose(VARIANT_BOOL autoClose) {
    return ApiCall([&] {
        GetEngineCallout().SetTransient(autoClose != VARIANT_FALSE);
        GetEngineCallout().SetButtonState(m_lockButton, !autoClose);
    });
}

HRESULT CalloutCOMObject::get_Title(BSTR* title) {
    return ApiResult(title, [&] { return GetEngineCallout().GetTitle(); });
}

HRESULT CalloutCOMObject::put_Title(BSTR title) {
    return ApiCall([&] {
        RequireArgument(title);
        GetEngineCallout().SetTitle(std::wstring(BstrView(title)));
    });
}

HRESULT CalloutCOMObject::get_CustomData(VARIANT* data) {
    return ApiResult(data, [&] {
        GetEngineCallout();
        return m_customData;
    });
}

HRESULT CalloutCOMObject::put_CustomData(VARIANT data) {
    return m_callout && !m_customDataLocked ? VariantCopy(&m_customData, &data) : E_FAIL;
}

// Place and size

HRESULT CalloutCOMObject::GetAnchor(IMapPoint** anchor) {
    return ApiResult(anchor, [&] { return VeskUtil::MakeMapPoint(GetEngineCallout().GetAnchor()); });
}

HRESULT CalloutCOMObject::GetVector(IDevPoint** vector) {
    return ApiResult(vector, [&] {
        const RECT body = GetEngineCallout().GetContentRect();
        const POINT anchor = GetEngineCallout().GetAnchorPixel();
        return VeskUtil::MakeDevPoint(body.left - anchor.x, body.top - anchor.y);
    });
}

HRESULT CalloutCOMObject::GetSize(IDevSize** size) {
    return ApiResult(size, [&] {
        const RECT body = GetEngineCallout().GetContentRect();
        return VeskUtil::MakeDevSize(Width(body), Height(body));
    });
}

HRESULT CalloutCOMObject::IsMapPointInside(IMapPoint* point, VARIANT_BOOL* inside) {
    return ApiResult(inside, [&] {
        RequireArgument(point);
        const jqMap::tagGeoPoint place = VeskUtil::ReadMapPoint(point);
        return GetEngineCallout().ContainsMapPoint(place);
    });
}

// Buttons

JQCallout& CalloutCOMObject::GetOwnCallout() {
    if (GetEngineCallout().GetOwner() != AsOwner())
        throw Tesvil::exception("the callout has another owner");
    return *m_callout;
}

bool CalloutCOMObject::FireButtonAction(JQCallout& callout, int index) {
    const ComPtr<CalloutCOMObject> owner(dynamic_cast<CalloutCOMObject*>(callout.GetOwner()));
    if (!owner)
        throw Tesvil::exception("the callout has no owner");

    const auto lifetime = callout.GetLifetime();
    owner->m_events.Fire_OnButtonAction(index);
    return !lifetime.expired();
}

void CalloutCOMObject::CloseButtonAction(JQCallout& callout, int index) {
    if (FireButtonAction(callout, index))
        callout.Close();
}

void CalloutCOMObject::LockButtonAction(JQCallout& callout, int index) {
    if (FireButtonAction(callout, index))
        callout.SetTransient(!callout.IsButtonToggled(index));
}

int CalloutCOMObject::AddCloseButton() {
    JQCallout& callout = GetOwnCallout();
    if (m_closeButton == kNoButton)
        m_closeButton = RequireAdded(callout.AddButton(jqMap::kPictureClose, CloseButtonAction, false, false));
    return m_closeButton;
}

int CalloutCOMObject::AddLockButton() {
    JQCallout& callout = GetOwnCallout();
    if (m_lockButton == kNoButton) {
        const bool pinned = !callout.IsTransient();
        m_lockButton = RequireAdded(callout.AddButton(jqMap::kPicturePin, LockButtonAction, pinned, true));
        callout.SetButtonAltImage(m_lockButton, jqMap::kPicturePinned);
    }
    return m_lockButton;
}

HRESULT CalloutCOMObject::AddStandardButton(CalloutStandardButtonType type, LONG* index) {
    return ApiResult(index, [&] {
        GetOwnCallout();
        RequireArgument(type == CalloutStandardButtonTypeClose || type == CalloutStandardButtonTypeLock);
        return type == CalloutStandardButtonTypeClose ? AddCloseButton() : AddLockButton();
    });
}

HRESULT CalloutCOMObject::AddButton(IRaster* normal, LONG* index) {
    return ApiResult(index, [&] {
        const auto picture = RequireRaster(normal);
        return GetOwnCallout().AddButton(picture, FireButtonAction, false, false);
    });
}

HRESULT CalloutCOMObject::AddCheckButton(IRaster* normal, IRaster* checked, VARIANT_BOOL initiallyChecked,
                                         LONG* index) {
    return ApiResult(index, [&] {
        const auto picture = RequireRaster(normal);
        const auto checkedPicture = checked ? RequireRaster(checked) : nullptr;

        JQCallout& callout = GetOwnCallout();
        const int added = callout.AddButton(picture, FireButtonAction, initiallyChecked != VARIANT_FALSE, true);
        callout.SetButtonAltImage(added, checkedPicture);
        return added;
    });
}

HRESULT CalloutCOMObject::get_ButtonChecked(LONG index, VARIANT_BOOL* checked) {
    return ApiResult(checked, [&] {
        RequireButton(GetEngineCallout(), index);
        return GetEngineCallout().IsButtonToggled(index);
    });
}

HRESULT CalloutCOMObject::put_ButtonChecked(LONG index, VARIANT_BOOL checked) {
    return ApiCall([&] {
        RequireButton(GetEngineCallout(), index);
        GetEngineCallout().SetButtonState(index, checked != VARIANT_FALSE);
    });
}

// Tabs

std::shared_ptr<jqMap::ICalloutHTMLTab> CalloutCOMObject::GetEngineTab(int id) const {
    return m_callout ? m_callout->GetTab(id) : nullptr;
}

CalloutCOMObject::TabPosition CalloutCOMObject::FindTab(int id) const {
    const auto found = std::ranges::find(m_tabs, id, &CalloutTabEntry::id);
    if (found == m_tabs.end())
        throw Tesvil::exception("the callout has no such tab");
    return found;
}

// By the object and not by its id, which a tab of another callout may have too.
CalloutCOMObject::TabPosition CalloutCOMObject::FindTab(ICalloutTab* tab) const {
    const auto found = std::ranges::find(m_tabs, tab, [](const CalloutTabEntry& entry) { return entry.tab.Get(); });
    return FindTab(found == m_tabs.end() ? 0 : found->id);
}

ComPtr<ICalloutTab> CalloutCOMObject::ListNewTab(int id, TabPosition before) {
    const ComPtr<ICalloutTab> tab = CreateCalloutTabObject(*this, id);
    m_everyTab.push_back(tab.As<Private::ICalloutTabInternal>());
    m_tabs.insert(before, {id, tab});
    return tab;
}

HRESULT CalloutCOMObject::AddTab(BSTR title, ICalloutTab** tab) {
    if (!title)
        return E_INVALIDARG;
    return ApiResult(tab, [&] {
        const int id = GetEngineCallout().AddTab(std::wstring(BstrView(title)));
        return ListNewTab(id, m_tabs.end());
    });
}

HRESULT CalloutCOMObject::InsertTab(ICalloutTab* after, BSTR title, ICalloutTab** tab) {
    if (!title)
        return E_INVALIDARG;
    return ApiResult(tab, [&] {
        const int afterId = after ? FindTab(after)->id : 0;
        const int id = GetEngineCallout().InsertTab(afterId, std::wstring(BstrView(title)));
        return ListNewTab(id, after ? FindTab(afterId) + 1 : m_tabs.cbegin());
    });
}

HRESULT CalloutCOMObject::RemoveTab(ICalloutTab* tab, VARIANT_BOOL* removed) {
    if (!tab)
        return E_INVALIDARG;
    const ComPtr<ICallout> self = this;
    return ApiResult(removed, [&] {
        // Off the list first: those who hear of the tab's end may change the list, or try to remove the tab again.
        const auto position = FindTab(tab);
        const int id = position->id;
        m_tabs.erase(position);
        return GetEngineCallout().RemoveTab(id);
    });
}

HRESULT CalloutCOMObject::get_ActiveTab(ICalloutTab** tab) {
    return ApiResult(tab, [&] { return FindTab(GetEngineCallout().GetActiveTab())->tab; });
}

HRESULT CalloutCOMObject::putref_ActiveTab(ICalloutTab* tab) {
    return ApiCall([&] {
        RequireArgument(tab);
        return GetEngineCallout().ActivateTab(FindTab(tab)->id) ? S_OK : E_FAIL;
    });
}

HRESULT CalloutCOMObject::GetTabIterator(VeskHidden::ICalloutTabIteratorPriv** iterator) {
    return ApiResult(iterator, [&] { return MakeObject<CalloutTabIteratorCOMObject>(this); });
}
