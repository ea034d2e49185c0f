#include "ui/search/routes/RouteSettingsSearchCtrl.h"

#include "core/drawing/WindowPainting.h"
#include "map/ui/RouteSearchState.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/Input.h"
#include "platform/windows/controls/Look.h"
#include "ui/frame/VeskPaintManager.h"

RouteSettingsSearchCtrl::RouteSettingsSearchCtrl(BaseViewThreadContext& context, RouteSearchState& route)
    : m_context(context), m_route(route), m_list(route.GetStopList()) {}

RouteSettingsSearchCtrl::~RouteSettingsSearchCtrl() {
    m_list.RemoveListener(this);
    SetPopupListener(nullptr);
    DeletePopupBehavior();
}

void RouteSettingsSearchCtrl::Init(std::shared_ptr<UniSearchClientCustomized> client) {
    EnableWindow(Handle(), client != nullptr);

    UniSearchPopupControlBehavior& behavior = CreatePopupBehavior();
    behavior.SetSearchContext(this, std::move(client));
    behavior.AttachPopupCtrl(this);
    SetPopupListener(this);
}

// The point

void RouteSettingsSearchCtrl::BindToStop(int index) {
    m_index = index;
    if (m_list.IsValidIndex(index))
        m_list.AddListener(this);
    else
        m_list.RemoveListener(this);

    if (m_list.GetStopTitle(index) != GetText())
        OnStopsChanged();
}

void RouteSettingsSearchCtrl::OnStopsChanged() {
    ShowStop(*this, *GetBehavior(), m_list, m_index);
}

void RouteSettingsSearchCtrl::OnTextChanged() {
    GetBehavior()->OnTextChanged();
    SendMessageW(GetParent(Handle()), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(Handle()), EN_CHANGE),
                 reinterpret_cast<LPARAM>(Handle()));
}

void RouteSettingsSearchCtrl::OnItemChosen(bool withText) {
    GetBehavior()->OnItemChosen(withText);
    if (m_index >= 0)
        ApplyChosenItem();
}

void RouteSettingsSearchCtrl::ApplyChosenItem() {
    m_list.MuteListenerOnce(this);
    m_writer.Write(*this, m_list, m_index);
    m_list.AddListener(this);
}

void RouteSettingsSearchCtrl::FinishTyping() {
    if (!IsEditFocused())
        return;

    GetBehavior()->FinishTyping();
    GetBehavior()->CancelQuery();
}

void RouteSettingsSearchCtrl::OnSearchKey() {
    PassSearchKey(*this, *GetBehavior(), m_list.IsReady());
}

void RouteSettingsSearchCtrl::OnEnter() {
    m_route.RunRouteSearch();
}

// The window

LRESULT RouteSettingsSearchCtrl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_MOUSEWHEEL && !IsPopupVisible())
        return SendMessageW(GetParent(Handle()), message, wParam, lParam);

    const LRESULT answer = VeskPopupCtrl::OnMessage(message, wParam, lParam);
    if (message == WM_NCPAINT && !IsEditFocused())
        PaintBorder();
    return answer;
}

void RouteSettingsSearchCtrl::PaintBorder() const {
    const RECT window = WindowRectOf(Handle());
    const HDC dc = GetWindowDC(Handle());
    Platform::StrokeRoundedRect(dc, {0, 0, Width(window), Height(window)}, Platform::kControlRadius,
                                GetVeskPaintManager().GetThemeColor(L"Toolbar", L"ControlEditBorder"));
    ReleaseDC(Handle(), dc);
}
