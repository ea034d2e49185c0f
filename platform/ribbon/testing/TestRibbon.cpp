#include "platform/ribbon/testing/TestRibbon.h"

#include "platform/windows/controls/Look.h"

namespace {

constexpr SIZE kFrameSize{1000, 700};

} // namespace

std::optional<CommandState> TestRibbon::Bars::GetCommandState(UINT id) {
    return states.contains(id) ? std::optional(states[id]) : std::nullopt;
}

LRESULT TestRibbon::Ribbon::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    paints += message == WM_PAINT;
    return CXTPRibbonBar::OnMessage(message, wParam, lParam);
}

TestRibbon::TestRibbon()
    : m_frame(std::bind_front(&TestRibbon::OnFrameMessage, this),
              {.style = WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN, .rect = {0, 0, kFrameSize.cx, kFrameSize.cy}}),
      m_view(std::bind_front(&TestRibbon::OnViewMessage, this),
             {.style = WS_CHILD | WS_VISIBLE, .rect = {0, 200, 1920, kFrameSize.cy}, .parent = m_frame.Handle()}),
      m_bars(m_frame.Handle(), m_paint) {
    m_ribbon.Create(m_bars, m_frame.Handle());
    m_ribbon.GetApplicationButton().SetCaption(L"Меню");
    AddTab(L"Поиск");

    ShowWindow(m_frame.Handle(), SW_SHOW);
    SetFocus(m_view.Handle());
    Resize(kFrameSize.cx);
}

CXTPRibbonTab& TestRibbon::AddTab(const std::wstring& caption) {
    const auto tab = std::make_shared<CXTPRibbonTab>();
    tab->SetCaption(caption);
    m_ribbon.InsertTab(tab);
    return *tab;
}

CXTPRibbonGroup& TestRibbon::AddGroup(const std::wstring& caption) {
    const auto group = std::make_shared<CXTPRibbonGroup>();
    group->SetCaption(caption);
    m_ribbon.GetTabs().back()->InsertGroup(group);
    return *group;
}

CXTPImagePtr TestRibbon::Icon(int side) {
    return CXTPImage::FromPixels({side, side}, std::vector<DWORD>(side * side, 0xFF204080));
}

CXTPPopupBar& TestRibbon::OpenPopup() {
    if (!m_ribbon.GetPoppedUp())
        throw std::logic_error("no popup is open");
    return *m_ribbon.GetPoppedUp()->GetCommandBar();
}

POINT TestRibbon::MiddleOf(const CXTPControl& control) {
    m_drive.Settle();
    return Platform::CentreOf(control.GetScreenRect());
}

void TestRibbon::Click(const CXTPControl& control, MouseButton button) {
    m_drive.Click(MiddleOf(control), button);
}

void TestRibbon::TapKeys(std::initializer_list<int> keys) {
    for (const int key : keys)
        m_drive.TapKey(key);
}

void TestRibbon::Resize(int width) {
    MoveWindow(m_ribbon.Handle(), 0, 0, width, CXTPRibbonBar::kHeight, TRUE);
    m_drive.ResizeWindow(m_frame.Handle(), {width, kFrameSize.cy});
}

void TestRibbon::Idle() {
    m_drive.Settle();
    m_bars.OnIdleUpdate();
    m_drive.Settle();
}

LRESULT TestRibbon::OnFrameMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_COMMAND && lParam == 0)
        m_commands.push_back(LOWORD(wParam));
    return DefWindowProcW(window, message, wParam, lParam);
}

LRESULT TestRibbon::OnViewMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    m_viewClicks += message == WM_LBUTTONDOWN;
    m_viewKeys += message == WM_KEYDOWN || message == WM_CHAR;
    return DefWindowProcW(window, message, wParam, lParam);
}
