#include "app/shell/startup/StartUpWindow.h"

#include "api/host/plugins/PluginLoading.h"
#include "app/shell/start/StartAnew.h"
#include "app/shell/startup/ExecutionParams.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/StartUpProgress.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/Counts.h"
#include "core/text/FilledText.h"
#include "core/text/Replace.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "platform/drawing/Text.h"
#include "platform/windows/ComboBox.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/Input.h"
#include "platform/windows/ProgressBar.h"
#include "platform/windows/RoundedCorners.h"
#include "platform/windows/WindowIcons.h"
#include "platform/windows/WindowParts.h"
#include "strings/PluginText.h"
#include "strings/SplashText.h"
#include "strings/StartText.h"
#include "ui/frame/VeskPaintManager.h"

namespace {

constexpr UINT kNextPicture = 1072;
constexpr double kCornerRadius = 4.5;

constexpr int kLineFontHeight = 10;
constexpr int kButtonFontHeight = 12;

constexpr UINT_PTR kCountdownTimer = 4219;
constexpr UINT_PTR kPluginTimer = 4220;
constexpr int kSecond = 1000;
constexpr int kPatienceWithPlugins = 15 * kSecond;

/// A city that asks for more, as one that sets no countdown does, waits for the user.
constexpr std::uint32_t kLongestCountdown = std::numeric_limits<int>::max() / kSecond;

std::wstring CountdownText(int seconds) {
    std::wstring text = LoadStringResource(SplashText::kCountdown);
    ReplaceAll(text, L"{N_Seconds}", SecondCountText(seconds, false));
    return text;
}

} // namespace

StartUpDlg::Window::Window(ExecutionParams& params, Opening opening)
    : m_params(params), m_opening(std::move(opening)),
      m_busy(std::in_place, BaseViewThreadContext::GetBusyIndicator(), GetWindowCentre()),
      m_lineFont(MakeSplashFont(L"Arial", kLineFontHeight, FW_NORMAL)),
      m_buttonFont(MakeSplashFont(L"Tahoma", kButtonFontHeight, FW_BOLD)) {}

void StartUpDlg::Window::DoModal() {
    const DWORD chooserStyle = CBS_DROPDOWNLIST | CBS_OWNERDRAWVARIABLE | (m_params.allowChange ? 0 : WS_DISABLED);
    const DialogTemplate layout{
        .style = WS_POPUP | WS_CLIPCHILDREN,
        .items = {{.className = PROGRESS_CLASS, .id = kProgressBar},
                  {.className = WC_COMBOBOX, .id = kCityChooser, .style = chooserStyle, .hidden = true},
                  {WC_BUTTON, LoadStringResource(SplashText::kNext), kNextButton, BS_RIGHTBUTTON | WS_TABSTOP},
                  {WC_STATIC, m_params.bases.front().title, kCityLabel, SS_OWNERDRAW}},
        // No modal frame: the desktop would keep such a window above the articles that its pictures open.
        .exStyle = 0};
    DialogBoxIndirectW(layout, nullptr, std::bind_front(&Window::OnMessage, this));
}

INT_PTR StartUpDlg::Window::OnMessage(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_INITDIALOG: OnInitDialog(dialog); break;
    case WM_SHOWWINDOW: m_busy.reset(); break;
    case kStartUpProgressMessage: return OnProgress(*reinterpret_cast<const StartUpReport*>(wParam));
    case kRestartMessage: OnRestart(*reinterpret_cast<const Opening*>(wParam)); break;
    case WM_COMMAND: OnCommand(LOWORD(wParam), HIWORD(wParam)); break;
    case WM_TIMER: OnTimer(wParam); break;
    case WM_LBUTTONDOWN: OnLButtonDown(PointFromLParam(lParam)); break;
    case WM_LBUTTONUP: OnLButtonUp(PointFromLParam(lParam)); break;
    case WM_SETCURSOR: return OnSetCursor(reinterpret_cast<HWND>(wParam), LOWORD(lParam));
    case WM_ERASEBKGND: break;
    case WM_PAINT: OnPaint(); break;
    case WM_CTLCOLORBTN:
    case WM_CTLCOLORSTATIC:
        return reinterpret_cast<INT_PTR>(
            OnControlColour(reinterpret_cast<HWND>(lParam), reinterpret_cast<HDC>(wParam)));
    case WM_GETPARTS: AddParts(lParam); break;
    default: return FALSE;
    }
    return TRUE;
}

// Opening

void StartUpDlg::Window::OnInitDialog(HWND dialog) {
    m_dialog = dialog;
    m_progress.SubclassWindow(GetDlgItem(dialog, kProgressBar));
    m_chooser.emplace(GetDlgItem(dialog, kCityChooser), m_params.bases);
    m_label.emplace(GetDlgItem(dialog, kCityLabel), *m_chooser);
    SendDlgItemMessageW(dialog, kNextButton, WM_SETFONT, reinterpret_cast<WPARAM>(m_buttonFont.get()), 0);
    SendDlgItemMessageW(dialog, kNextButton, BM_SETIMAGE, 0,
                        reinterpret_cast<LPARAM>(LoadSharedIcon(nullptr, kNextPicture)));

    BeginLoading();
    SetTimer(dialog, kPluginTimer, kSecond, nullptr);
    m_params.thread.Publish(dialog);
}

void StartUpDlg::Window::OnRestart(const Opening& opening) {
    m_opening = opening;
    m_params.SetChosenBase(std::nullopt);
    BeginLoading();
}

void StartUpDlg::Window::BeginLoading() {
    m_state = State::Loading;
    m_heldClick.reset();
    m_operationLine.clear();
    EnableWindow(GetDlgItem(m_dialog, kNextButton), FALSE);
    SendMessageW(m_progress.Handle(), PBM_SETPOS, 0, 0);
    SetWindowTextW(m_dialog,
                   (m_params.bases[m_city].fullName + L" - " + LoadStringResource(SplashText::kSystemName)).c_str());

    BuildFace();
    LayOutControls();
    RedrawWindow(m_dialog, nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
}

void StartUpDlg::Window::BuildFace() {
    m_face = std::make_unique<StartUpFace>(*m_opening.file);
    m_face->CenterWindowOnDesktop(m_dialog);
    SetCornerRadius(m_dialog, kCornerRadius);
}

void StartUpDlg::Window::LayOutControls() const {
    const StartUpFace::Layout layout = m_face->GetLayout();
    MoveWindowTo(m_progress.Handle(), layout.progress);
    MoveWindowTo(GetDlgItem(m_dialog, kNextButton), layout.next);
    MoveWindowTo(m_label->Handle(), layout.city);
    // The rest of the height is for the dropped list.
    MoveWindow(m_chooser->Handle(), layout.city.left, layout.city.top, Width(layout.city), Height(m_face->Rect()),
               TRUE);
}

// Loading

bool StartUpDlg::Window::OnProgress(const StartUpReport& report) {
    if (m_state == State::Switching)
        return false;

    OfferToLeaveOutPlugin(false);
    SendMessageW(m_progress.Handle(), PBM_SETPOS, report.percent, 0);
    SetOperationLine(report.final ? report.text : report.text + L"…");
    if (report.final)
        OnLoadingFinished();
    if (const auto click = std::exchange(m_heldClick, std::nullopt))
        FollowLink(*click);
    return true;
}

void StartUpDlg::Window::OnLoadingFinished() {
    m_state = State::Finished;
    CloseChooser();
    const HWND next = GetDlgItem(m_dialog, kNextButton);
    EnableWindow(next, TRUE);
    SetForegroundWindow(m_dialog);
    SetFocus(next);

    const std::uint32_t seconds = m_opening.file->get_options().ssact;
    if (m_takenOver || seconds > kLongestCountdown)
        return;
    if (seconds == 0)
        return CloseIfFinished();
    SetTimer(m_dialog, kCountdownTimer, seconds * kSecond, nullptr);
    SetOperationLine(CountdownText(static_cast<int>(seconds)));
}

void StartUpDlg::Window::OnTimer(UINT_PTR timer) {
    if (timer == kCountdownTimer)
        return CloseIfFinished();
    if (const auto plugin = PluginLoading::FindSlow(kPatienceWithPlugins); plugin && m_state == State::Loading) {
        SetOperationLine(StringResourceWithName(PluginText::kNotAnswering, *plugin));
        OfferToLeaveOutPlugin(true);
    }
}

void StartUpDlg::Window::OfferToLeaveOutPlugin(bool offer) {
    if (std::exchange(m_offersToLeaveOut, offer) != offer)
        EnableWindow(GetDlgItem(m_dialog, kNextButton), offer);
}

void StartUpDlg::Window::StartWithoutPlugin() {
    m_state = State::Switching;
    OfferToLeaveOutPlugin(false);
    PluginLoading::GiveUp();
    StartAnew(m_params.bases[m_city].path);
}

void StartUpDlg::Window::SetOperationLine(std::wstring text) {
    m_operationLine = std::move(text);
    const RECT line = m_face->GetLayout().line;
    InvalidateRect(m_dialog, &line, FALSE);
}

void StartUpDlg::Window::CloseIfFinished() const {
    if (m_state != State::Finished)
        return;
    CloseChooser();
    EndDialog(m_dialog, 0);
}

// The choice of a city

void StartUpDlg::Window::OnCommand(int id, int event) {
    if (id == kNextButton && m_offersToLeaveOut)
        StartWithoutPlugin();
    else if (id == kNextButton || id == IDOK || id == IDCANCEL)
        CloseIfFinished();
    else if (id == kCityChooser && event == CBN_SELENDOK)
        OnCitySelected();
    else if (id == kCityChooser && event == CBN_CLOSEUP)
        CloseChooser();
}

void StartUpDlg::Window::OnCitySelected() {
    if (m_chooser->GetCity() == m_city)
        return;
    m_city = m_chooser->GetCity();
    m_state = State::Switching;
    SetWindowTextW(m_label->Handle(), m_params.bases[m_city].title.c_str());
    m_params.SetChosenBase(m_params.bases[m_city].path);
}

void StartUpDlg::Window::OpenChooser() {
    m_takenOver = true;
    KillTimer(m_dialog, kCountdownTimer);
    if (m_state == State::Finished)
        SetOperationLine(LoadStringResource(StartText::kLoaded));

    ShowWindow(m_label->Handle(), SW_HIDE);
    ShowWindow(m_chooser->Handle(), SW_SHOW);
    if (m_params.allowChange)
        SetFocus(m_chooser->Handle());
    SendMessageW(m_chooser->Handle(), CB_SHOWDROPDOWN, TRUE, 0);
}

void StartUpDlg::Window::CloseChooser() const {
    SendMessageW(m_chooser->Handle(), CB_SHOWDROPDOWN, FALSE, 0);
    ShowWindow(m_chooser->Handle(), SW_HIDE);
    ShowWindow(m_label->Handle(), SW_SHOW);
}

// The mouse

void StartUpDlg::Window::OnLButtonDown(POINT point) {
    if (m_state == State::Switching)
        return;
    if (IsInCityArea(point))
        OpenChooser();
    else
        SetCapture(m_dialog);
}

void StartUpDlg::Window::OnLButtonUp(POINT point) {
    if (GetCapture() != m_dialog)
        return;
    ReleaseCapture();

    const SplashLink* link = m_face->FindLink(point);
    if (link && m_state == State::Finished)
        FollowLink(*link);
    else if (link)
        m_heldClick = *link;
    else if (!IsInCityArea(point))
        CloseIfFinished();
}

bool StartUpDlg::Window::OnSetCursor(HWND window, int hitCode) const {
    POINT pointer{};
    GetCursorPos(&pointer);
    ScreenToClient(m_dialog, &pointer);
    const bool onClient = (window == m_dialog || window == m_chooser->Handle()) && hitCode == HTCLIENT;
    if (!onClient || !(m_face->FindLink(pointer) || IsInCityArea(pointer)))
        return false;
    SetCursor(LoadCursorW(nullptr, IDC_HAND));
    return true;
}

bool StartUpDlg::Window::IsInCityArea(POINT point) const {
    const RECT area = m_face->GetLayout().city;
    return PtInRect(&area, point);
}

void StartUpDlg::Window::FollowLink(const SplashLink& link) const {
    m_params.thread.PostToUiThread(std::bind_front(m_opening.follow, link));
}

// Painting

void StartUpDlg::Window::OnPaint() const {
    const PaintScope dc(m_dialog);
    m_face->Paint(dc);

    const jqMap::ScopedSelection font(dc, m_lineFont.get());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSplashColour(L"OperationLine"));
    RECT line = m_face->GetLayout().line;
    DrawTextW(dc, m_operationLine.c_str(), -1, &line, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

HBRUSH StartUpDlg::Window::OnControlColour(HWND control, HDC dc) {
    SetTextColor(dc, GetSplashColour(L"NextButtonText"));
    return m_face->GetBrushBehind(control, dc);
}

void StartUpDlg::Window::AddParts(LPARAM parts) const {
    for (const PictureEntry& picture : m_face->GetPictures())
        PartsOf(parts).push_back({.rect = picture.rect, .link = picture.link.article});
}
