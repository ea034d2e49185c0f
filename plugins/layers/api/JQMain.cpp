#include "plugins/layers/api/JQMain.h"

#include "plugins/shared/api/HostValues.h"

using namespace VeskCore;

namespace LumoLayer {

/// Receives the frame's events for a view, from Connect to Disconnect.
class TJQBaseViewEvents final : public Object<BaseViewFrameEventsSink> {
public:
    explicit TJQBaseViewEvents(TJQBaseView& owner) : m_owner(owner) {}

    void Connect() { AtlAdvise(m_owner.Frame.Get(), this, _IBaseViewFrameEvents::kIid, &m_cookie); }
    void Disconnect() {
        if (m_cookie)
            AtlUnadvise(m_owner.Frame.Get(), _IBaseViewFrameEvents::kIid, m_cookie);
    }

private:
    void OnActivate() override { Notify(m_owner.OnActivate, m_owner); }
    void OnDeactivate() override { Notify(m_owner.OnDeactivate, m_owner); }
    void OnBeforeViewModeChange(BaseFrameViewMode mode) override { Notify(m_owner.OnBeforeViewChange, m_owner, mode); }
    void OnAfterViewModeChange(BaseFrameViewMode mode) override { Notify(m_owner.OnAfterViewChange, m_owner, mode); }

    TJQBaseView& m_owner;
    DWORD m_cookie = 0;
};

TJQBaseView::TJQBaseView(ComPtr<IBaseViewThread> view)
    : View(std::move(view)), Frame(Ask(View, &IBaseViewThread::get_Frame)),
      Reference(Ask(View, &IBaseViewThread::get_BaseReference)), m_events(MakeObject<TJQBaseViewEvents>(*this)) {
    m_events->Connect();
}

TJQBaseView::~TJQBaseView() {
    m_events->Disconnect();
}

std::wstring TJQBaseView::GetBaseFileName() const {
    const std::wstring path = Ask(Reference, &IBaseReference::get_FullPath);
    const std::wstring name = path.substr(path.find_last_of(L"\\/") + 1);
    const std::size_t dot = name.rfind(L'.');
    return dot == name.npos ? name : name.substr(0, name.find(name.substr(dot)));
}

void TJQPlugin::Assign(const TJQImplementor& source) {
    TJQImplementor::Assign(source);
    TakeSettings<TJQPluginEvents>(*this, source);
}

void TJQPlugin::ClearEvents() {
    TJQImplementor::ClearEvents();
    TJQPluginEvents::operator=({});
}

HRESULT TJQPlugin::QueryInterface(const IID& iid, void** result) {
    auto given = result ? Adjusted(ComPtr<IUnknown>(), OnGetInterface, *this, iid) : nullptr;
    if (!given)
        return ExtendedObject::QueryInterface(iid, result);
    *result = given.Detach();
    return S_OK;
}

HRESULT TJQPlugin::Initialize(IVesk* root, IBaseViewThread* view) {
    if (!root || !view)
        return E_INVALIDARG;
    HRESULT result = S_OK;
    Fire(OnInitialize, *this, root, view, result);
    return result;
}

HRESULT TJQPlugin::Stop() {
    Notify(OnTerminate, *this);
    return S_OK;
}

HRESULT TJQPlugin::get_XMLInfo(BSTR* info) {
    static constexpr const wchar_t* kInfo =
        L"<vesk_plugin_info><requirements><requirement_api>API-1.1</requirement_api></requirements></vesk_plugin_info>";
    return ApiResult(info, [&] { return TextForHost(Adjusted(std::wstring(kInfo), OnGetInfo, *this)); });
}

void TJQPluginEx::Assign(const TJQImplementor& source) {
    TJQPlugin::Assign(source);
    if (const auto* plugin = dynamic_cast<const TJQPluginEx*>(&source))
        OnOptionDialog = plugin->OnOptionDialog;
}

void TJQPluginEx::ClearEvents() {
    TJQPlugin::ClearEvents();
    OnOptionDialog = nullptr;
}

HRESULT TJQPluginEx::OptionDialog(VARIANT_BOOL* result) {
    return ApiResult(result, [&] { return Adjusted(true, OnOptionDialog, *this); });
}

} // namespace LumoLayer
