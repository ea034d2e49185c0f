#include "app/view/OpenFrames.h"

#include "api/idl/Bases.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/CommonFrame.h"
#include "core/Exceptions.h"
#include "platform/windows/Input.h"
#include "ui/help/CHelpSvc.h"

#include <algorithm>
#include <ranges>

OpenFrames& OpenFrames::Instance() {
    // Never destroyed: frames that end with the process still take themselves off the list.
    static OpenFrames& frames = *new OpenFrames;
    return frames;
}

void OpenFrames::RegisterFrame(CommonFrame& frame) {
    if (std::ranges::count(m_frames, &frame))
        throw Tesvil::exception("frame already added");
    m_frames.push_back(&frame);
    BeSeen();
    if (frame.GetViewContext()) {
        m_withoutCityData = false;
        EndClosing();
    }
}

void OpenFrames::UnregisterFrame(CommonFrame& frame) {
    if (std::erase(m_frames, &frame) && (HasFrames() || !m_endsProgram || !m_keptHelp.empty()))
        EndClosing();
}

void OpenFrames::SetActiveFrame(CommonFrame& frame) {
    if (std::erase(m_frames, &frame))
        m_frames.push_back(&frame);
}

void OpenFrames::OnFrameClosing(CommonFrame& closing) {
    const auto staysOpen = [&](const CommonFrame* frame) { return frame != &closing && frame->ShowsOpenCity(); };
    if (std::ranges::count(m_frames, &closing) && std::ranges::none_of(m_frames, staysOpen) && m_promise.expired())
        m_stage = std::max(m_stage, Stage::Closing);
}

void OpenFrames::EndClosing() {
    if (m_stage == Stage::Closing)
        m_stage = Stage::Running;
}

CommonFrame* OpenFrames::GetLastBaseViewFrame() const {
    const auto last = std::ranges::find_if(m_frames | std::views::reverse, &CommonFrame::GetViewContext);
    return last != m_frames.rend() ? *last : nullptr;
}

void OpenFrames::ForEachFrame(const std::function<void(CommonFrame&)>& function) const {
    for (CommonFrame* frame : std::vector(m_frames))
        if (std::ranges::count(m_frames, frame))
            function(*frame);
}

void OpenFrames::ForEachBaseView(const std::function<void(BaseViewThreadContext&)>& function) const {
    ForEachFrame([&](CommonFrame& frame) {
        if (BaseViewThreadContext* context = frame.GetViewContext())
            function(*context);
    });
}

bool OpenFrames::HasOpenCity() const {
    return std::ranges::any_of(m_frames, &CommonFrame::ShowsOpenCity);
}

bool OpenFrames::IsBaseOpen(const std::wstring& fullName) const {
    bool isOpen = false;
    ForEachBaseView([&](BaseViewThreadContext& context) {
        VeskCore::IBaseReference* base = context.GetBaseReference();
        isOpen |= base && Ask(base, &VeskCore::IBaseReference::get_FullName) == fullName;
    });
    return isOpen;
}

bool OpenFrames::GetLastBaseViewFrameRect(RECT& rect) const {
    const CommonFrame* frame = GetLastBaseViewFrame();
    return frame && !IsIconic(frame->Handle()) && GetWindowRect(frame->Handle(), &rect);
}

void OpenFrames::KeepHelpWindow(std::shared_ptr<CHelpSvc> help) {
    m_keptHelp.push_back(std::move(help));
    // The user may read for long, and open a city meanwhile.
    if (!HasFrames())
        EndClosing();
}

bool OpenFrames::HasWindows() {
    std::erase_if(m_keptHelp, [](const auto& help) { return !help->GetWindow(); });
    return HasFrames() || !m_keptHelp.empty() || !m_promise.expired();
}

std::shared_ptr<void> OpenFrames::PromiseCity() {
    std::shared_ptr<void> promise = m_promise.lock();
    if (!promise)
        m_promise = promise = std::make_shared<char>();
    return promise;
}

bool OpenFrames::BringRootWindowToFront() const {
    if (!m_windowInFront)
        return true;
    SetForegroundWindow(m_windowInFront);
    return false;
}

void OpenFrames::BringMainFrameForward() const {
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

void OpenFrames::RequestExit() const {
    ForEachFrame([](CommonFrame& frame) { PostMessageW(frame.Handle(), WM_CLOSE, kExit, 0); });
    for (const auto& help : m_keptHelp)
        if (const HWND window = help->GetWindow())
            PostMessageW(window, WM_CLOSE, 0, 0);
}

void OpenFrames::CloseAll() {
    m_stage = Stage::Ending;
    m_keptHelp.clear();
    ForEachFrame([](CommonFrame& frame) {
        if (BaseViewThreadContext* context = frame.GetViewContext())
            context->ReleaseFrame(true);
        else
            frame.Destroy();
    });
}

void OpenFrames::EndUpdating() {
    if (m_stage == Stage::Updating)
        m_stage = Stage::Running;
}
