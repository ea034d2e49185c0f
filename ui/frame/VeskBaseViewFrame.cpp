#include "ui/frame/VeskBaseViewFrame.h"

#include "api/util/DelayedAction.h"
#include "app/shell/VeskApp.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/CityFileWatch.h"
#include "app/view/DependentCOMObjectList.h"
#include "app/view/OpenFrames.h"
#include "app/view/ProgramTray.h"
#include "app/view/StartUpProgress.h"
#include "app/view/options/RuntimeOptions.h"
#include "city/City.h"
#include "core/drawing/WindowPainting.h"
#include "core/log/Log.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "feedback/FeedbackRepository.h"
#include "map/ui/MapView.h"
#include "map/ui/RouteSearchState.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/HelpPage.h"
#include "platform/windows/Input.h"
#include "print/VeskPrintPreview.h"
#include "stat/counting/BaseStatCollector.h"
#include "stat/counting/RecordAdders.h"
#include "strings/CityFileText.h"
#include "strings/EngineText.h"
#include "strings/FrameText.h"
#include "ui/frame/FrameModeSwitcher.h"
#include "ui/frame/commands/VeskCommandBars.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"
#include "ui/frame/view/CriteriaLine.h"
#include "ui/frame/view/VeskBaseView.h"
#include "ui/search/VeskMainSearchRibbonGroup.h"

namespace {

constexpr UINT kRunPostedAction = WM_USER + 100;
constexpr UINT kAfterFirstActivation = WM_USER + 101;
/// The second parameter of a WM_CLOSE that the frame has posted to itself.
constexpr LPARAM kFromLoop = 1;
constexpr SIZE kPreferredSize{1280, 800};
/// A desktop maximises no window whose least size, with the title, is larger than the screen; and a laptop that loses a
/// monitor moves the window to a smaller one.
constexpr POINT kLeastSize{320, 240};
constexpr int kWindowStepPercent = 10;
constexpr int kMostFramesAside = 30;

/// The size that the frame has until the user gives it another, when it is not maximised.
RECT InitialRect() {
    RECT desktop{};
    SystemParametersInfoW(SPI_GETWORKAREA, 0, &desktop, 0);
    const auto fitting = [](LONG preferred, LONG available) { return std::min(preferred, available * 9 / 10); };
    return {0, 0, fitting(kPreferredSize.cx, Width(desktop)), fitting(kPreferredSize.cy, Height(desktop))};
}

/// Whether it reaches no farther than that beyond the other.
bool IsNear(const RECT& rect, RECT other, int dx, int dy) {
    InflateRect(&other, dx, dy);
    return MoveInto(other, rect) == rect;
}

/// Whether a frame's rectangle is worth keeping and restoring.
bool IsNearTheScreen(const RECT& rect) {
    const RECT screen = WorkAreaOf(rect);
    return IsNear(rect, screen, Width(screen), Height(screen));
}

/// False when the wheel is to stay with the window that has the focus.
bool SendWheelUnderPointer(const MSG& message) {
    const HWND target = WindowFromPoint(PointFromLParam(message.lParam));
    if (!target || GetCapture() || GetWindowThreadProcessId(target, nullptr) != GetCurrentThreadId())
        return false;
    if (IsWindowEnabled(GetAncestor(target, GA_ROOT)))
        SendMessageW(target, WM_MOUSEWHEEL, message.wParam, message.lParam);
    return true;
}

} // namespace

VeskBaseViewFrame::VeskBaseViewFrame(BaseViewThreadContext& context) : m_context(&context) {}

VeskBaseViewFrame::~VeskBaseViewFrame() = default;

void VeskBaseViewFrame::Create() {
    if (StartUpProgress* progress = m_context->GetStartUpProgress())
        progress->ReportStep(FrameText::kCreatingWindow, kWindowStepPercent);
    if (!WindowObject::Create({.style = WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN,
                               .rect = InitialRect(),
                               .centred = true,
                               .className = L"VeskBaseViewFrame"}))
        throw std::runtime_error("can't create main frame");

    // Each part may ask the context for those before it, and the view's parts for the view.
    m_commandBars = std::make_unique<XTPExt::VeskCommandBars>(*m_context, Handle());
    m_ribbon = std::make_unique<VeskMainRibbonBar>(*m_context, *m_commandBars);
    m_criteriaLine = std::make_unique<CriteriaLine>(Handle(), [this] { Layout(); });
    m_view = std::make_unique<VeskBaseView>(*m_context, Handle());
    Layout();
    m_view->CreatePanes();
    m_printPreview = std::make_unique<VeskPrintPreview>(*m_context, Handle());
    m_ribbon->CreateRibbon();
    UpdateTitle();
}

bool VeskBaseViewFrame::PlaceAsSaved() {
    RuntimeOptions* options = m_context->GetRuntimeOptions();
    const RECT saved = options ? options->GetLastWindowRectangle()->Get() : RECT{};
    if (IsRectEmpty(&saved) || !IsNearTheScreen(saved))
        return false;
    const RECT place = FindFreePlace(saved);
    if (place != saved) {
        m_shiftedFrom = saved;
        m_shiftedTo = place;
    }
    MoveWindowTo(Handle(), place);
    return true;
}

/// One that lay exactly over another city's frame would seem to have replaced it. The monitor of the wanted place may
/// have gone.
RECT VeskBaseViewFrame::FindFreePlace(const RECT& wanted) {
    const auto isHeld = [&](int step) {
        m_heldStep.emplace((L"VeskFrame" + std::to_wstring(step)).c_str(), 0);
        return m_heldStep->IsRefused();
    };
    const auto isTaken = [&](const RECT& place) {
        return std::ranges::any_of(OpenFrames::Instance().GetFrames(), [&](const CommonFrame* frame) {
            const RECT other = WindowRectOf(frame->Handle());
            return frame != this && frame->ShowsOpenCity() && other.left == place.left && other.top == place.top;
        });
    };
    const int shift = GetSystemMetrics(SM_CYCAPTION);
    RECT area = WorkAreaOf(wanted);
    area.top += shift;
    const int dx = wanted.right + shift <= area.right ? shift : -shift;
    const int dy = wanted.bottom + shift <= area.bottom ? shift : -shift;

    const bool isSeen = IsNear(wanted, area, Width(wanted) - shift, Height(wanted) - shift);
    RECT place = isSeen ? wanted : MoveInto(area, wanted);
    for (int step = 0; step < kMostFramesAside && (isHeld(step) || isTaken(place)); ++step) {
        OffsetRect(&place, dx, dy);
        place = MoveInto(area, place);
    }
    return place;
}

void VeskBaseViewFrame::ActivateFrame(int showCommand) {
    if (showCommand == -1)
        showCommand = IsIconic(Handle()) ? SW_RESTORE : SW_SHOW;
    ShowWindow(Handle(), showCommand);
    if (IsWindowVisible(Handle()) && !IsIconic(Handle()))
        SetActiveWindow(Handle());
}

void VeskBaseViewFrame::OnShown() {
    if (m_closesOnceShown)
        PostMessageW(Handle(), WM_CLOSE, 0, kFromLoop);
}

void VeskBaseViewFrame::DestroyFrame() {
    m_showShutDownDialog = false;
    Destroy();
}

VeskBaseView& VeskBaseViewFrame::GetView() const {
    if (!m_view || !m_view->Handle())
        throw std::runtime_error("view is absent");
    return *m_view;
}

MapView& VeskBaseViewFrame::GetMapView() const {
    return GetView().GetMapView();
}

CriteriaLine& VeskBaseViewFrame::GetCriteriaLine() const {
    GetView();
    return *m_criteriaLine;
}

CXTPImageManager& VeskBaseViewFrame::GetImageManager() const {
    return m_commandBars->GetImageManager();
}

bool VeskBaseViewFrame::IsInPrintPreview() const {
    return m_context && m_context->GetViewModeSwitch().GetMode() == VeskCore::BaseFrameViewModePrintPreview;
}

HWND VeskBaseViewFrame::GetMainPane() const {
    return IsInPrintPreview() ? m_printPreview->Handle() : m_view->Handle();
}

void VeskBaseViewFrame::ShowPrintPreview(bool show) {
    const bool hasFocus = IsChild(Handle(), GetFocus());
    if (show) {
        m_focusBeforePreview = hasFocus ? GetFocus() : nullptr;
        m_context->ShowRubricator(false);
        m_context->GetRouteSearchState().CloseSettingsDialog();
    }
    GetMapView().ShowToolWindows(!show);
    if (Feedback::FeedbackRepository* feedback = m_context->GetFeedbackRepository())
        feedback->ShowMapErrorDialog(!show);
    m_ribbon->SetPrintPreviewMode(show);
    ShowWindow(m_printPreview->Handle(), show ? SW_SHOW : SW_HIDE);
    ShowWindow(m_criteriaLine->Handle(), show ? SW_HIDE : SW_SHOW);
    ShowWindow(m_view->Handle(), show ? SW_HIDE : SW_SHOW);
    Layout();
    if (!show && hasFocus)
        SetFocus(IsWindowVisible(m_focusBeforePreview) ? m_focusBeforePreview : m_view->Handle());
    SetCursor(LoadCursorW(nullptr, IDC_ARROW)); // a pointer that rests would keep the picture of the map's tool
}

void VeskBaseViewFrame::FocusView() {
    GetView();
    m_commandBars->ClosePopups();
    SetFocus(GetMainPane());
}

void VeskBaseViewFrame::PostOnIdle(DelayedAction& action, int parameter) {
    m_awaitingIdle = {&action, parameter};
}

void VeskBaseViewFrame::CancelPostOnIdle(const DelayedAction& action) {
    if (m_awaitingIdle.action == &action)
        m_awaitingIdle = {};
    std::erase_if(m_posted, [&](const PostedAction& posted) { return posted.action == &action; });
}

void VeskBaseViewFrame::RunPostedAction() {
    if (m_posted.empty())
        return;
    const PostedAction posted = m_posted.front();
    m_posted.erase(m_posted.begin());
    posted.action->Run(posted.parameter);
}

void VeskBaseViewFrame::OnActionAdded(IUnknown* action, WORD id) {
    m_commandBars->OnActionAdded(action, id);
}

void VeskBaseViewFrame::OnActionRemoved(WORD id) {
    m_commandBars->OnActionRemoved(id);
}

void VeskBaseViewFrame::OnBannerClick(const BannerClick& click) const {
    ExtStat::AddExclusiveRecord(*m_context, click.organisation, static_cast<int>(click.kind));
    if (m_bannerHandler)
        m_bannerHandler(click);
}

void VeskBaseViewFrame::SetDirectoryLeft(bool left) {
    GetView().SetSideColumnLeft(left);
}

void VeskBaseViewFrame::SetAnimationEnabled(bool enabled) {
    m_commandBars->SetAnimationEnabled(enabled);
}

bool VeskBaseViewFrame::PreTranslateMessage(MSG& message) {
    if (message.message == WM_MOUSEWHEEL && SendWheelUnderPointer(message))
        return true;
    return m_messageLoop.PreTranslateMessage(&message);
}

bool VeskBaseViewFrame::OnFrameIdle() {
    // While plug-ins start, one of them may wait in the loop.
    if (!m_context || !m_view || m_context->GetStartUpProgress())
        return false;
    if (m_awaitingIdle.action) {
        m_posted.push_back(std::exchange(m_awaitingIdle, {}));
        PostMessageW(Handle(), kRunPostedAction, 0, 0);
    }
    if (!IsClosing()) // else a plug-in might always be asked, and never end
        m_commandBars->OnIdleUpdate();
    if (!m_context) // the window was closed while a plug-in was asked
        return false;
    UpdateTitle();
    return m_messageLoop.OnIdle();
}

LRESULT VeskBaseViewFrame::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_GETMINMAXINFO: reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize = kLeastSize; return 0;
    case WM_SIZE: OnSize(wParam); return 0;
    case WM_MOVE: RememberPlacement(); return 0;
    case WM_COMMAND: m_commandBars->RunCommand(LOWORD(wParam)); return 0;
    case WM_GETHELPPAGE:
        if (IsInPrintPreview())
            HelpPageOf(lParam) = L"print.html";
        return 0;
    case kRunPostedAction: RunPostedAction(); return 0;
    case kAfterFirstActivation: AfterFirstActivation(); return 0;
    case WM_SETFOCUS:
        if (m_view && !IsClosing()) {
            // A field of the ribbon that gives the focus up must not get it back.
            const bool isActivation = !IsChild(Handle(), reinterpret_cast<HWND>(wParam));
            const bool returns = isActivation && IsWindowVisible(m_focusBeforeDeactivation);
            SetFocus(returns ? m_focusBeforeDeactivation : GetMainPane());
        }
        return 0;
    case WM_CLOSE:
        if (RestartForUpdate::IsCloseForUpdate(wParam, lParam)) {
            VeskApp::Instance().GetRestart().AskToCloseForUpdate(*this);
            return 0;
        }
        if (lParam != kFromLoop) { // a plug-in may send it while the view asks it for something
            PostMessageW(Handle(), WM_CLOSE, wParam, kFromLoop);
            return 0;
        }
        m_closesOnceShown = m_context && !m_context->WasShown();
        if (m_closesOnceShown)
            return 0;
        break;
    case WM_ACTIVATE: OnActivate(LOWORD(wParam) != WA_INACTIVE); break;
    case WM_SHOWWINDOW:
        if (m_view && !IsClosing())
            GetMapView().OnFrameShow(wParam && !IsInPrintPreview());
        break;
    case WM_DESTROY: OnDestroy(); break;
    }
    return CommonFrame::OnMessage(message, wParam, lParam);
}

void VeskBaseViewFrame::OnActivate(bool active) {
    if (IsClosing())
        return;
    if (active) {
        if (!IsIconic(Handle()) && !std::exchange(m_markedActive, true)) {
            m_context->GetStatCollector().Start(GetMessageLoopImitation());
            m_context->FireOnActivate();
        }
        if (m_markedActive && !std::exchange(m_wasActive, true))
            PostMessageW(Handle(), kAfterFirstActivation, 0, 0);
        return;
    }
    m_focusBeforeDeactivation = IsChild(Handle(), GetFocus()) ? GetFocus() : nullptr;
    if (std::exchange(m_markedActive, false)) {
        m_context->GetStatCollector().Stop();
        m_context->FireOnDeactivate();
    }
}

void VeskBaseViewFrame::AfterFirstActivation() try {
    if (VeskMainSearchRibbonGroup* group = IsClosing() ? nullptr : m_context->GetMainSearchGroup())
        group->ShowRubricatorOnStartup();
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::ERROR>(L"VeskBaseViewFrame") << error.what();
}

void VeskBaseViewFrame::OnSize(UINT type) {
    if (type != SIZE_MINIMIZED) {
        Layout();
        RememberPlacement();
        if (GetActiveWindow() == Handle()) // the desktop may have activated it while it was still minimised
            OnActivate(true);
    } else if (ProgramTray::Instance().HidesMinimizedFrames())
        ShowWindow(Handle(), SW_HIDE);
}

void VeskBaseViewFrame::OnDestroy() {
    SetClosing();
    m_heldStep.reset();
    // Leaving the preview needs all that goes now. One that stayed would draw its document again when another city's
    // changes the printer.
    m_context->GetViewModeSwitch().SwitchMode(VeskCore::BaseFrameViewModeStandard);
    // The user may open the city again while the farewell window still holds this view.
    if (m_view)
        m_view->OnFrameClosing();
    m_context->OnFrameDestroying();
    m_context->CloseView(m_showShutDownDialog);

    // Only the windows and what they hold go now: a loop of the map or of a menu may still be running in the objects.
    m_awaitingIdle = {};
    m_posted.clear();
    if (m_view)
        m_view->Destroy();
    if (m_ribbon)
        m_ribbon->Close();

    if (DependentCOMObjectList* dependents = m_context->GetDependentObjects(false))
        dependents->DisconnectAll();
    std::exchange(m_context, nullptr)->OnFrameDestroyed();
}

void VeskBaseViewFrame::Layout() {
    if (!m_view || IsIconic(Handle()))
        return;
    const RECT client = ClientRectOf(Handle());
    const int ribbonBottom = VeskMainRibbonBar::kHeight;
    MoveWindowTo(m_ribbon->Handle(), {0, 0, client.right, ribbonBottom});
    // The map keeps its size meanwhile, for its extent is what is printed.
    if (IsInPrintPreview())
        return m_printPreview->MoveWindows(0, ribbonBottom, client.right, client.bottom);

    const int criteriaBottom = ribbonBottom + m_criteriaLine->GetHeight(client.right);
    MoveWindowTo(m_criteriaLine->Handle(), {0, ribbonBottom, client.right, criteriaBottom});
    MoveWindowTo(m_view->Handle(), {0, criteriaBottom, client.right, client.bottom});
}

/// A window manager may have put it a little aside, as for its borders.
bool VeskBaseViewFrame::IsOnlyShifted(const RECT& rect) const {
    const int most = GetSystemMetrics(SM_CYCAPTION);
    return Width(rect) == Width(m_shiftedTo) && Height(rect) == Height(m_shiftedTo) &&
           IsNear(rect, m_shiftedTo, most, most);
}

void VeskBaseViewFrame::RememberPlacement() const {
    RuntimeOptions* options = m_context ? m_context->GetRuntimeOptions() : nullptr;
    if (!options || !IsWindowVisible(Handle()) || IsIconic(Handle()))
        return;
    RECT rect{};
    if (!IsZoomed(Handle()))
        GetWindowRect(Handle(), &rect);
    if (IsNearTheScreen(rect))
        options->GetLastWindowRectangle()->Set(IsOnlyShifted(rect) ? m_shiftedFrom : rect);
}

void VeskBaseViewFrame::UpdateTitle() const {
    std::wstring title =
        m_context->GetCity().GetDataFile().get_header().name + L" — " + LoadStringResource(EngineText::kProgramName);
    if (GetMapView().GetView().HasDrawingFailed())
        title += L" (" + LoadStringResource(FrameText::kMapIncomplete) + L")";
    if (!m_context->GetFileWatch().IsIntact())
        title += L" (" + LoadStringResource(CityFileText::kChangedInTitle) + L")";
    else if (m_context->GetFileWatch().HasNewIssue())
        title += L" (" + LoadStringResource(CityFileText::kNewIssueInTitle) + L")";
    if (title != GetWindowTextW(Handle()))
        SetWindowTextW(Handle(), title.c_str());
}
