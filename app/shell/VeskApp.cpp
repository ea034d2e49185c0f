#include "app/shell/VeskApp.h"

#include "api/host/BaseCollection.h"
#include "api/idl/Bases.h"
#include "api/util/ApiCall.h"
#include "api/util/VeskMessageLoopImitation.h"
#include "app/shell/HelpKey.h"
#include "app/shell/Switches.h"
#include "app/shell/cities/OpenCity.h"
#include "app/shell/cities/RecentCities.h"
#include "app/shell/start/RunningInstance.h"
#include "app/shell/start/StartMessages.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/CommonFrame.h"
#include "app/view/busy/BusyIndicator.h"
#include "app/view/options/RecentUsedBases.h"
#include "city/City.h"
#include "core/Exceptions.h"
#include "core/log/Log.h"
#include "data/file/vesk_data_file.h"
#include "map/ui/MapView.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/Input.h"
#include "platform/windows/InputHook.h"
#include "platform/windows/ThreadLoop.h"
#include "ui/frame/VeskPaintManager.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"
#include "ui/help/CHelpSvc.h"
#include "update/client/VeskUpdateContext.h"

#include <algorithm>
#include <ranges>

namespace {

bool ShowsOpenCity(const CommonFrame* frame) {
    return frame->GetViewContext() && !frame->IsClosing();
}

/// Whether the window is the frame, or lies in it or in a window that it owns.
bool BelongsTo(HWND window, const CommonFrame& frame) {
    for (HWND top = GetAncestor(window, GA_ROOT); top; top = GetAncestor(GetWindow(top, GW_OWNER), GA_ROOT))
        if (top == frame.Handle())
            return true;
    return false;
}

/// A modal dialog's loop runs inside a handler of its frame, which expects nothing else to change meanwhile.
bool RestsBelowDialog(const CommonFrame& frame) {
    return frame.IsClosing() || !IsWindowEnabled(frame.Handle());
}

/// A plug-in cannot put a filter into the loop, so its modeless dialogs get Tab, Enter and Escape here.
bool PassKeyToDialog(const MSG& message) {
    if (message.message < WM_KEYFIRST || message.message > WM_KEYLAST)
        return false;
    const HWND top = GetAncestor(message.hwnd, GA_ROOT);
    return top && GetClassNameW(top) == WC_DIALOG && IsDialogMessageW(top, &message);
}

/// An error in one turn of the loop must not cost the user the open cities and their settings.
template <class Step>
void Guarded(Step step) try {
    step();
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"VeskApp") << "Unhandled error in the message loop: " << error.what();
} catch (...) {
    // A plug-in may throw anything.
    VeskLog::Log<VeskLog::lvl::ERROR>(L"VeskApp") << "Unhandled error of an unknown type in the message loop";
}

} // namespace

VeskApp& VeskApp::Instance() {
    // Never destroyed: frames that end with the process still take themselves off its list.
    static VeskApp& app = *new VeskApp;
    return app;
}

void VeskApp::RegisterFrame(CommonFrame& frame) {
    if (std::ranges::count(m_frames, &frame))
        throw Tesvil::exception("frame already added");
    m_frames.push_back(&frame);
    if (frame.GetViewContext())
        m_withoutCityData = m_closing = false;
}

void VeskApp::UnregisterFrame(CommonFrame& frame) {
    if (std::erase(m_frames, &frame) && (HasFrames() || !m_endsWithLastFrame || !m_keptHelp.empty()))
        m_closing = false;
}

bool VeskApp::HasOpenCity() const {
    return std::ranges::any_of(m_frames, ShowsOpenCity);
}

void VeskApp::SetActiveFrame(CommonFrame& frame) {
    if (std::erase(m_frames, &frame))
        m_frames.push_back(&frame);
}

void VeskApp::OnFrameClosing(CommonFrame& closing) {
    const auto staysOpen = [&](const CommonFrame* frame) { return frame != &closing && ShowsOpenCity(frame); };
    if (std::ranges::count(m_frames, &closing) && std::ranges::none_of(m_frames, staysOpen))
        m_closing = true;
}

void VeskApp::RequestExit() const {
    ForEachFrame([](CommonFrame& frame) { PostMessageW(frame.Handle(), WM_CLOSE, 0, 0); });
    for (const auto& help : m_keptHelp)
        if (const HWND window = help->GetWindow())
            PostMessageW(window, WM_CLOSE, 0, 0);
}

void VeskApp::BringMainFrameForward() const {
    if (!BringRootWindowToFront())
        return;
    if (!HasFrames()) { // only a message or a dialog
        SetForegroundWindow(GetActiveWindow());
        return;
    }
    const HWND frame = GetMainFrame()->Handle();
    if (BaseViewThreadContext* context = GetMainFrame()->GetViewContext())
        return context->Activate();
    if (IsIconic(frame))
        ShowWindow(frame, SW_RESTORE);
    SetForegroundWindow(frame);
}

void VeskApp::CloseAllFrames() {
    m_endsWithLastFrame = true;
    m_keptHelp.clear();
    ForEachFrame([this](CommonFrame& frame) {
        m_closing = true; // however many stay open for now
        if (BaseViewThreadContext* context = frame.GetViewContext())
            context->ReleaseFrame(true);
        else
            frame.Destroy();
    });
    m_closing = true;
    DropReleased();
}

void VeskApp::ForEachFrame(const std::function<void(CommonFrame&)>& function) const {
    for (CommonFrame* frame : std::vector(m_frames))
        if (std::ranges::count(m_frames, frame))
            function(*frame);
}

void VeskApp::ForEachBaseView(const std::function<void(BaseViewThreadContext&)>& function) const {
    ForEachFrame([&](CommonFrame& frame) {
        if (BaseViewThreadContext* context = frame.GetViewContext())
            function(*context);
    });
}

bool VeskApp::IsBaseOpen(const std::wstring& fullName) const {
    bool isOpen = false;
    ForEachBaseView([&](BaseViewThreadContext& context) {
        VeskCore::IBaseReference* base = context.GetBaseReference();
        isOpen |= base && Ask(base, &VeskCore::IBaseReference::get_FullName) == fullName;
    });
    return isOpen;
}

std::vector<std::wstring> VeskApp::GetOpenFiles() const {
    std::vector<std::wstring> files;
    ForEachBaseView([&](BaseViewThreadContext& context) { files.push_back(context.GetCity().GetDataFile().path()); });
    return files;
}

void VeskApp::RefreshMaps() const {
    ForEachBaseView([](BaseViewThreadContext& context) {
        try {
            context.GetMapView().RefreshMap();
        } catch (const Tesvil::exception&) {
            // It is opening or closing.
        }
    });
}

bool VeskApp::GetLastBaseViewFrameRect(RECT& rect) const {
    for (const CommonFrame* frame : m_frames | std::views::reverse)
        if (frame->GetViewContext())
            return !IsIconic(frame->Handle()) && GetWindowRect(frame->Handle(), &rect);
    return false;
}

std::shared_ptr<void> VeskApp::MakeStartUpDlgGuard(HWND dialog) {
    m_startUpDialog = dialog;
    return {this, [](VeskApp* app) {
                app->m_startUpDialog = nullptr;
                if (app->m_instance)
                    app->m_instance->ResumePostponed();
            }};
}

bool VeskApp::BringRootWindowToFront() const {
    if (!m_startUpDialog)
        return true;
    SetForegroundWindow(m_startUpDialog);
    return false;
}

void VeskApp::KeepHelpWindow(std::shared_ptr<CHelpSvc> help) {
    m_keptHelp.push_back(std::move(help));
    // The user may read for long, and open a city meanwhile.
    if (!HasFrames())
        m_closing = false;
}

bool VeskApp::KeepsHelpWindow() {
    std::erase_if(m_keptHelp, [](const auto& help) { return !help->GetWindow(); });
    return !m_keptHelp.empty();
}

RecentUsedBases& VeskApp::GetRecentUsedBases() {
    if (!m_recentUsedBases)
        m_recentUsedBases = std::make_shared<RecentUsedBases>();
    return *m_recentUsedBases;
}

void VeskApp::AddRecentCity(const std::wstring& path, const std::wstring& city) {
    GetRecentUsedBases().Add(path);
    RecentUsedBases::SetCity(path, city);
    ForEachFrame([](CommonFrame& frame) {
        if (ShowsOpenCity(&frame)) {
            BaseViewThreadContext& context = *frame.GetViewContext();
            ListRecentCities(context.GetMainRibbonBar().GetAppMenu(), context.GetBaseReference());
        }
    });
}

void VeskApp::ReopenCity(BaseViewThreadContext& context) try {
    const std::wstring path = context.GetCity().GetDataFile().path();
    context.ReleaseFrame(false);
    GetBaseCollection()->Refresh();
    OpenCity(FindCity(path));
} catch (const _com_error&) {
    // The root object has told the user why.
}

BusyIndicator& VeskApp::GetBusyIndicator() {
    // Never destroyed: ExitInstance ends its thread, while the windows still work.
    static BusyIndicator& indicator = *new BusyIndicator;
    return indicator;
}

void VeskApp::ApplySkin() {
    if (!std::exchange(m_skinApplied, true) && !GetNoSkinSwitch())
        ApplyThemeToControls();
}

bool VeskApp::RunUntilIdle() {
    bool goesOn = true;
    Guarded([&] { goesOn = RunTurns([this] { DropReleased(); }); });
    return goesOn;
}

bool VeskApp::RunTurns(const std::function<void()>& afterEach) {
    Platform::SetThreadLoop({.handle = [this](MSG& message) { Guarded([&] { Dispatch(message); }); },
                             .onIdle = [this] { return OnIdle(); }});
    // The loops of dialogs leave no key to Dispatch.
    const InputHook helpKey([this](const MSG& message) {
        bool taken = false;
        Guarded([&] { taken = TakeHelpKey(message, m_frames); });
        return taken;
    });
    return Platform::RunLoopUntilIdle(afterEach);
}

void VeskApp::Dispatch(MSG& message) {
    // What a handler reads must not be another file's.
    for (const CommonFrame* frame : m_frames)
        if (BaseViewThreadContext* context = frame->GetViewContext())
            context->GetCity().GetDataFile().is_intact();
    if (!message.hwnd)
        OnUpdateMessage(message.message);
    if (PreTranslateMessage(message) || PassKeyToDialog(message))
        return;
    TranslateMessage(&message);
    DispatchMessageW(&message);
}

bool VeskApp::PreTranslateMessage(MSG& message) {
    const auto frame =
        std::ranges::find_if(m_frames, [&](CommonFrame* each) { return BelongsTo(message.hwnd, *each); });
    return frame != m_frames.end() && !RestsBelowDialog(**frame) && (*frame)->PreTranslateMessage(message);
}

bool VeskApp::OnIdle() {
    if (!m_closing) // the end has a question of its own
        ShowSettingsTrouble();
    bool more = false;
    if (const VeskUpdateContext* updates = GetUpdateContext())
        more = updates->GetMessageLoopImitation().OnIdle();
    ForEachFrame([&](CommonFrame& frame) {
        if (!RestsBelowDialog(frame))
            Guarded([&] { more |= frame.OnFrameIdle(); });
    });
    if (m_offersRestart && IsTimeToOfferRestart()) {
        m_offersRestart = false;
        RequestCloseForUpdate();
    }
    return more;
}

void VeskApp::ReleaseLater(std::shared_ptr<void> object) {
    m_released.push_back(std::move(object));
}

void VeskApp::DropReleased() {
    // A destructor may hand in more.
    while (!m_released.empty())
        std::exchange(m_released, {}).clear();
}
