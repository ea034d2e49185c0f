#include "ui/search/RouteExtendedSettingsDialog.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/dialogs/DialogItems.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/StringResource.h"
#include "directory/DirectoryCollection.h"
#include "directory/pane/DirectoryPane.h"
#include "map/ui/RouteSearchState.h"
#include "platform/windows/ComboBox.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/HeldKeys.h"
#include "platform/windows/Input.h"
#include "platform/windows/Swipe.h"
#include "strings/RouteSearchText.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/frame/VeskPaintManager.h"
#include "ui/search/routes/RouteCustomizeSearchDlg.h"
#include "ui/search/routes/RouteStopRows.h"

namespace {

constexpr int kVehicle = 1086;
constexpr int kAddStop = 1114;
constexpr int kClear = 1132;
constexpr int kReverse = 1088;
constexpr int kOptions = 1129;
constexpr int kLine = 1130;

constexpr UINT kAddStopImage = 679;
constexpr UINT kReverseImage = 727;

// Posted once for a burst of changes
constexpr UINT kShowChanges = WM_USER + 1;
constexpr UINT kChangesShown = WM_USER + 2;

// In pixels
constexpr int kGapBelowFrame = 20;
constexpr int kGapAtLine = 10;

DialogTemplate MakeTemplate() {
    using namespace DialogItems;
    const auto text = [](UINT id) { return LoadStringResource(id); };

    DialogTemplate layout{
        .caption = text(RouteSearchText::kOpenDialog),
        .width = 218,
        .height = 183,
        .items = {Make(WC_COMBOBOX, kVehicle, {}, {7, 7, 204, 14}, WS_TABSTOP | CBS_DROPDOWNLIST),
                  Button(IDOK, text(RouteSearchText::kSearch), {91, 162, 66, 14}),
                  Button(IDCANCEL, text(RouteSearchText::kClose), {161, 162, 50, 14}),
                  Label(kAddStop, text(RouteSearchText::kAddStop), {7, 26, 130, 10}),
                  Label(kClear, text(RouteSearchText::kClear), {161, 26, 50, 10}, SS_RIGHT),
                  Label(kReverse, text(RouteSearchText::kReverse), {7, 140, 130, 10}),
                  Label(kOptions, text(RouteSearchText::kOptions), {161, 140, 50, 10}, SS_RIGHT),
                  Label(kLine, {}, {7, 155, 204, 1}, SS_ETCHEDHORZ),
                  Hidden(Make(WC_BUTTON, RouteStopRows::kFrameId, {}, {7, 40, 204, 90}, BS_GROUPBOX))},
        .helpPage = L"routes.html#stops"};
    RouteStopRows::AddItemsTo(layout);
    return layout;
}

/// Returns their lower edge.
int MoveDownTo(std::initializer_list<HWND> controls, int top) {
    int bottom = top;
    for (const HWND control : controls) {
        const RECT rect = RectInParent(control);
        MoveWindow(control, rect.left, top, Width(rect), Height(rect), TRUE);
        bottom = std::max(bottom, top + Height(rect));
    }
    return bottom;
}

} // namespace

RouteExtendedSettingsDialog::RouteExtendedSettingsDialog(BaseViewThreadContext& context, RouteSearchState& state)
    : m_context(context), m_state(state) {}

RouteExtendedSettingsDialog::~RouteExtendedSettingsDialog() {
    Destroy();
}

RouteStopList& RouteExtendedSettingsDialog::GetStopList() const {
    return m_state.GetStopList();
}

// Opening and closing

bool RouteExtendedSettingsDialog::Attach() {
    if (!Handle() && !CreateBesideMap())
        return false;

    m_rows->Rewind();
    Update(true);
    ShowWindow(Handle(), SW_SHOW);
    SetFocus(Handle());
    return true;
}

bool RouteExtendedSettingsDialog::CreateBesideMap() {
    const VeskBaseViewFrame* frame = m_context.GetFrame();
    if (!frame || !Create(MakeTemplate(), frame->Handle(), &m_context.GetMessageLoopImitation()))
        return false;

    const RECT column = WindowRectOf(m_context.GetDirectoryCollection().GetPane().Handle());
    const int left = std::min(column.left, WindowRectOf(frame->Handle()).right - Width(WindowRectOf(Handle())));
    SetWindowPos(Handle(), nullptr, left, column.top, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    return true;
}

bool RouteExtendedSettingsDialog::OnInitDialog() {
    for (const std::wstring& caption : m_state.GetTransportTypeCaptions())
        SendMessageW(Item(kVehicle), CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(caption.c_str()));

    CreateLinks();
    m_rows = std::make_unique<RouteStopRows>(m_context, m_state, Handle(), Item(kVehicle));
    GetStopList().AddListener(this);
    return true;
}

void RouteExtendedSettingsDialog::CreateLinks() {
    constexpr std::pair<int, UINT> kLinks[] = {
        {kAddStop, kAddStopImage}, {kClear, 0}, {kReverse, kReverseImage}, {kOptions, 0}};
    const COLORREF colour = GetVeskPaintManager().GetThemeColor(L"LumoRouteSettingsDialog", L"LinkColor");

    for (const auto& [id, image] : kLinks) {
        VeskUtil::CImageHyperLink& link = *m_links.emplace_back(std::make_unique<VeskUtil::CImageHyperLink>());
        link.SubclassWindow(Item(id));
        link.SetHyperLinkExtendedStyle(HLINK_COMMANDBUTTON | HLINK_UNDERLINEHOVER | HLINK_NOTOOLTIP | HLINK_IMAGELEFT);
        link.SetColors(colour, colour);
        link.SetHoverColor(colour);
        if (image)
            link.SetImage(image);
    }
}

/// The window ends with its frame, and the fields must not outlive that.
void RouteExtendedSettingsDialog::OnDestroy() {
    GetStopList().RemoveListener(this);
    m_rows.reset();
    m_links.clear();
    m_changePosted = false;
}

// Following the list

void RouteExtendedSettingsDialog::OnStopsChanged() {
    if (std::exchange(m_changePosted, true))
        return;
    PostMessageW(Handle(), kShowChanges, 0, 0);
    PostMessageW(Handle(), kChangesShown, 0, 0);
}

void RouteExtendedSettingsDialog::Update(bool force) {
    const int bottomBefore = m_rows->GetFrame().bottom;

    if (const int vehicle = m_state.GetTransportTypeIndex();
        vehicle != SendMessageW(Item(kVehicle), CB_GETCURSEL, 0, 0))
        SendMessageW(Item(kVehicle), CB_SETCURSEL, vehicle, 0);
    m_rows->Refresh(force);
    if (force || m_rows->GetFrame().bottom != bottomBefore)
        PlaceLowerControls();
    UpdateControlStates();
}

void RouteExtendedSettingsDialog::UpdateControlStates() {
    const RouteStopList& list = GetStopList();
    EnableWindow(Item(IDOK), m_rows->HasBothEnds());
    EnableWindow(Item(kReverse), list.IsReady());
    EnableWindow(Item(kAddStop), !list.IsPublicTransport());
    EnableWindow(Item(kClear), m_rows->HasAnyPoint());
}

void RouteExtendedSettingsDialog::PlaceLowerControls() {
    int bottom = MoveDownTo({Item(kReverse), Item(kOptions)}, m_rows->GetFrame().bottom + kGapBelowFrame);
    bottom = MoveDownTo({Item(kLine)}, bottom + kGapAtLine);
    bottom = MoveDownTo({Item(IDOK), Item(IDCANCEL)}, bottom + kGapAtLine);

    const RECT window = WindowRectOf(Handle());
    const int height = Height(window) - Height(ClientRectOf(Handle())) + bottom + RectInParent(Item(kVehicle)).top;
    SetWindowPos(Handle(), nullptr, 0, 0, Width(window), height, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    InvalidateRect(Handle(), nullptr, TRUE);
}

// What the user does

INT_PTR RouteExtendedSettingsDialog::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (!m_rows)
        return VeskModelessDialogBase::OnMessage(message, wParam, lParam);

    switch (message) {
    case WM_DESTROY: OnDestroy(); return FALSE;
    case WM_SETFOCUS: PassFocusOn(); return TRUE;
    case WM_PAINT: m_rows->PaintFrame(PaintScope(Handle())); return TRUE;
    case WM_VSCROLL: m_rows->OnScroll(LOWORD(wParam)); return TRUE;
    case WM_MOUSEWHEEL: m_rows->OnWheel(GET_WHEEL_DELTA_WPARAM(wParam), PointFromLParam(lParam)); return TRUE;
    case WM_SWIPE: return m_rows->OnSwipe(GET_WHEEL_DELTA_WPARAM(wParam));
    case kShowChanges: Update(false); return TRUE;
    case kChangesShown:
        m_changePosted = false;
        m_rows->FocusPendingRow();
        UpdateControlStates();
        return TRUE;
    case WM_COMMAND:
        if (OnCommand(LOWORD(wParam), HIWORD(wParam)))
            return TRUE;
        break;
    }
    return VeskModelessDialogBase::OnMessage(message, wParam, lParam);
}

bool RouteExtendedSettingsDialog::OnCommand(int id, int event) {
    if (event == EN_CHANGE)
        UpdateControlStates();
    if (id != kVehicle || event != CBN_SELCHANGE)
        return event == BN_CLICKED && (OnLink(id) || m_rows->OnClicked(id));

    m_state.SelectTransportType(static_cast<int>(SendMessageW(Item(kVehicle), CB_GETCURSEL, 0, 0)));
    Update(false);
    return true;
}

bool RouteExtendedSettingsDialog::OnLink(int id) {
    switch (id) {
    case kAddStop:
        SetFocus(Item(id));
        m_rows->AppendStop();
        return true;
    case kReverse:
        SetFocus(Item(id));
        GetStopList().Reverse();
        return true;
    case kClear:
        m_rows->Rewind();
        m_state.ClearRoute();
        return true;
    case kOptions: RouteCustomizeSearchDlg(GetStopList(), Handle()).DoModal(); return true;
    default: return false;
    }
}

void RouteExtendedSettingsDialog::OnOK() {
    m_rows->FinishTyping();
    m_state.RunRouteSearch();
}

BOOL RouteExtendedSettingsDialog::PreTranslateMessage(MSG* message) {
    const bool isTab = message->message == WM_KEYDOWN && message->wParam == VK_TAB;
    if (isTab && m_rows && IsChild(Handle(), message->hwnd) && OnTab(IsKeyHeld(VK_SHIFT)))
        return TRUE;
    return VeskModelessDialogBase::PreTranslateMessage(message);
}

/// Tab visits all points, also those that are scrolled away.
bool RouteExtendedSettingsDialog::OnTab(bool backwards) {
    const int afterRows = IsWindowEnabled(Item(IDOK)) ? IDOK : IDCANCEL;
    if (GetFocus() == Item(backwards ? afterRows : kVehicle))
        return m_rows->TabInto(backwards);
    return m_rows->TabToHiddenPoint(backwards);
}

/// The dialog gets the keyboard when it opens, and from a control that goes. What is typed next is an address.
void RouteExtendedSettingsDialog::PassFocusOn() {
    if (!m_rows->FocusEmptyRow())
        SetFocus(Item(IDOK));
}
