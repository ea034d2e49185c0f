#include "ui/help/window/HelpWindow.h"

#include "chm/ChmFile.h"
#include "core/drawing/WindowPainting.h"
#include "core/links/OpenUrl.h"
#include "core/log/Log.h"
#include "core/text/StringResource.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "strings/EngineText.h"
#include "strings/HelpText.h"
#include "ui/frame/VeskPaintManager.h"

namespace {

constexpr SIZE kFirstSize{720, 600};
constexpr POINT kLeastSize{360, 240};
constexpr int kToolBarMargin = 4;
constexpr int kLongestHistory = 100;

} // namespace

HelpWindow::HelpWindow() {
    if (!Create({.style = WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN,
                 .rect = {0, 0, kFirstSize.cx, kFirstSize.cy},
                 .centred = true,
                 .className = L"VeskHelpWindow"}))
        throw std::runtime_error("can't create help window");

    m_commandBars = std::make_unique<CXTPCommandBars>(Handle(), GetVeskPaintManager());
    if (!m_toolBar.Create(*m_commandBars, Handle()))
        throw std::runtime_error("can't create help tool bar");
    for (const UINT command : {HelpText::kBack, HelpText::kForward, HelpText::kDefaultPage})
        AddButton(command);

    m_view = std::make_unique<HelpPageView>(Handle(), std::bind_front(&HelpWindow::OnLink, this));
    Layout();
}

HelpWindow::~HelpWindow() {
    Destroy();
}

void HelpWindow::AddButton(UINT command) {
    CXTPControl& button = m_toolBar.GetControls().AddButton(command, LoadStringResource(command));
    button.SetImage(CXTPImage::FromResource(nullptr, command));
    button.SetStyle(ButtonStyle::IconAndCaption);
}

bool HelpWindow::TellingFailure(HWND owner, const std::function<bool()>& show) {
    UINT text = HelpText::kPageMissing;
    try {
        if (show())
            return true;
    } catch (const std::runtime_error& error) {
        VeskLog::Log<VeskLog::lvl::ERROR>(L"Help") << "Can't show a page: " << error.what();
        text = HelpText::kFileDamaged;
    }
    MessageBoxW(owner, LoadStringResource(text).c_str(), LoadStringResource(EngineText::kProgramName).c_str(),
                MB_TASKMODAL | MB_ICONERROR);
    return false;
}

bool HelpWindow::ShowTopic(std::shared_ptr<ChmFile> file, const std::wstring& topic, UINT title) {
    if (m_current >= 0 && m_history[m_current].file->GetImage() == file->GetImage())
        file = m_history[m_current].file;
    return GoTo({file, title, ResolveHelpLink(L"/", topic.empty() ? file->GetDefaultPage() : topic)});
}

bool HelpWindow::GoTo(Visit visit) {
    if (!Load(visit))
        return false;
    if (!visit.address.fragment.empty())
        m_view->ScrollToFragment(visit.address.fragment);
    if (m_current >= 0 && m_history[m_current].file == visit.file && m_history[m_current].address == visit.address)
        return true;

    m_history.resize(m_current + 1);
    if (std::ssize(m_history) == kLongestHistory)
        m_history.erase(m_history.begin());
    m_current = static_cast<int>(m_history.size());
    m_history.push_back(std::move(visit));
    UpdateButtons();
    return true;
}

bool HelpWindow::GoInHistory(int steps) {
    const int target = m_current + steps;
    if (target < 0 || target >= std::ssize(m_history))
        return true;
    if (!Load(m_history[target]))
        return false;

    m_view->ScrollTo(m_history[target].scrollPosition);
    m_current = target;
    UpdateButtons();
    return true;
}

bool HelpWindow::Load(const Visit& visit) {
    if (m_current >= 0)
        m_history[m_current].scrollPosition = m_view->GetScrollPosition();
    if (!m_view->Load(visit.file, visit.address.path))
        return false;

    const std::wstring page = m_view->GetTitle();
    SetWindowTextW(Handle(), ((page.empty() ? L"" : page + L" — ") + LoadStringResource(visit.title)).c_str());
    return true;
}

void HelpWindow::UpdateButtons() {
    CXTPControls& buttons = m_toolBar.GetControls();
    buttons.FindControl(HelpText::kBack)->SetEnabled(m_current > 0);
    buttons.FindControl(HelpText::kForward)->SetEnabled(m_current + 1 < std::ssize(m_history));
}

LRESULT HelpWindow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_GETMINMAXINFO)
        reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize = kLeastSize;
    if (m_history.empty())
        return WindowObject::OnMessage(message, wParam, lParam);

    switch (message) {
    case WM_SIZE: Layout(); return 0;
    case WM_SETFOCUS: SetFocus(m_view->Handle()); return 0;
    case WM_COMMAND: OnCommand(LOWORD(wParam)); return 0;
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN: return OnKey(message, wParam) ? 0 : WindowObject::OnMessage(message, wParam, lParam);
    case WM_PAINT: {
        const PaintScope dc(Handle());
        const BarColours& colours = GetVeskPaintManager().GetColours();
        const RECT client = ClientRectOf(Handle());
        const int line = client.bottom - ClientRectOf(m_view->Handle()).bottom - 1;
        FillSolidRect(dc, {0, 0, client.right, line}, colours.bar);
        FillSolidRect(dc, {0, line, client.right, line + 1}, colours.line);
        return 0;
    }
    default: return WindowObject::OnMessage(message, wParam, lParam);
    }
}

void HelpWindow::Layout() {
    const RECT client = ClientRectOf(Handle());
    const int barBottom = kToolBarMargin + m_toolBar.CalcSize(client.right - 2 * kToolBarMargin).cy;
    MoveWindowTo(m_toolBar.Handle(), {kToolBarMargin, kToolBarMargin, client.right - kToolBarMargin, barBottom});
    MoveWindowTo(m_view->Handle(), {0, barBottom + kToolBarMargin + 1, client.right, client.bottom});
}

bool HelpWindow::OnKey(UINT message, WPARAM key) {
    const bool alt = message == WM_SYSKEYDOWN;
    if (alt ? key == VK_LEFT : key == VK_BACK)
        OnCommand(HelpText::kBack);
    else if (alt && key == VK_RIGHT)
        OnCommand(HelpText::kForward);
    else if (alt && key == VK_HOME)
        OnCommand(HelpText::kDefaultPage);
    else if (key == VK_ESCAPE)
        PostMessageW(Handle(), WM_CLOSE, 0, 0);
    else
        return false;
    return true;
}

void HelpWindow::OnCommand(UINT command) {
    TellingFailure(Handle(), [&] {
        switch (command) {
        case HelpText::kBack: return GoInHistory(-1);
        case HelpText::kForward: return GoInHistory(1);
        case HelpText::kDefaultPage: return ShowTopic(m_history[m_current].file, {}, m_history[m_current].title);
        default: return true;
        }
    });
}

void HelpWindow::OnLink(const std::wstring& link) {
    if (IsOutsideLink(link)) {
        OpenUrl(link);
        return;
    }
    const Visit& from = m_history[m_current];
    TellingFailure(Handle(), [&] { return GoTo({from.file, from.title, ResolveHelpLink(from.address.path, link)}); });
}
