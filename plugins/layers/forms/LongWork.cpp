#include "plugins/layers/forms/LongWork.h"

#include "platform/windows/Input.h"
#include "platform/windows/ProgressBar.h"
#include "platform/windows/ThreadLoop.h"
#include "plugins/layers/forms/Form.h"

#include <atomic>
#include <exception>

namespace LumoLayer {
namespace {

constexpr int kText = 10;
constexpr int kBar = 11;

constexpr UINT_PTR kLookTimer = 1;
constexpr UINT_PTR kTurnTimer = 2;
constexpr UINT kLook = 100;
constexpr DWORD kPatience = 1000;

const DialogTemplate& Layout() {
    static const DialogTemplate layout{.caption = L"Дополнительные слои",
                                       .width = 360,
                                       .height = 76,
                                       .items = {{WC_STATIC, L"", kText, SS_ENDELLIPSIS | SS_NOPREFIX, 12, 10, 336, 20},
                                                 {PROGRESS_CLASS, L"", kBar, 0, 12, 42, 228, 16},
                                                 {WC_BUTTON, L"Остановить", IDCANCEL, WS_TABSTOP, 252, 38, 96, 24}},
                                       .inPixels = true};
    return layout;
}

} // namespace

class LongWork::Window final : public Form {
public:
    Window(HWND owner, const std::wstring& text, std::function<bool()> isWanted)
        : m_isWanted(std::move(isWanted)), m_isUnseen(text.empty()) {
        Create(Layout(), owner);
        SetText(kText, text);
        SetTimer(Handle(), kLookTimer, kLook, nullptr);
    }

    void Tell(std::size_t done, std::size_t all) {
        m_done = done;
        m_all = all;
    }
    void End() {
        m_hasEnded = true;
        ShowWindow(Handle(), SW_HIDE);
    }
    bool HasEnded() const { return m_hasEnded; }
    bool IsWanted() {
        if (!HasEnded() && !m_isWanted())
            End();
        return !HasEnded();
    }

    bool Await(HANDLE thread) const { return Platform::WaitInLoop({.objects = {thread}, .standsAlone = m_isUnseen}); }

    /// All that waits is handled before a timer is.
    void GiveTurn(const WorkPace& pace) {
        if (HasEnded() || GetTickCount() - m_turnStart < pace.own)
            return;
        m_isOthersTurn = true;
        SetTimer(Handle(), kTurnTimer, pace.theirs, nullptr);
        const auto goesOn = [this] { return m_isOthersTurn && !HasEnded(); };
        if (!Platform::WaitInLoop({.goesOn = goesOn, .owner = Handle(), .standsAlone = m_isUnseen}))
            End();
        IsWanted();
        m_turnStart = GetTickCount();
    }

private:
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_DESTROY)
            m_hasEnded = true;
        if (message != WM_TIMER)
            return Form::OnMessage(message, wParam, lParam);
        if (wParam == kLookTimer)
            return Look(), TRUE;
        KillTimer(Handle(), kTurnTimer);
        m_isOthersTurn = false;
        return TRUE;
    }

    void OnCommand(int id, int) override {
        if (id == IDCANCEL)
            End();
    }

    void Look() {
        if (!IsWanted())
            return;
        const std::size_t all = m_all;
        SendMessageW(Item(kBar), PBM_SETPOS, all ? m_done * 100 / all : 0, 0);
        if (!m_isUnseen && GetTickCount() - m_start >= kPatience)
            ShowWindow(Handle(), SW_SHOWNA); // the user goes on typing where he is
    }

    const std::function<bool()> m_isWanted;
    const bool m_isUnseen;
    const DWORD m_start = GetTickCount();
    DWORD m_turnStart = m_start;
    bool m_isOthersTurn = false;

    // Of both threads
    std::atomic<std::size_t> m_done = 0;
    std::atomic<std::size_t> m_all = 0;
    std::atomic<bool> m_hasEnded = false;
};

LongWork::LongWork(HWND owner, const std::wstring& text, std::function<bool()> isWanted)
    : m_window(std::make_unique<Window>(owner, text, std::move(isWanted))) {}

LongWork::LongWork(std::function<bool()> isWanted, WorkPace pace)
    : m_window(std::make_unique<Window>(nullptr, L"", std::move(isWanted))), m_pace(pace) {}

LongWork::~LongWork() = default;

void LongWork::Run(const std::function<void(const OnProgress& onProgress)>& part) {
    std::exception_ptr failure;
    const HANDLE thread = CreateThread([&] {
        try {
            part([&](std::size_t done, std::size_t all) {
                m_window->Tell(done, all);
                return !HasEnded();
            });
        } catch (...) {
            failure = std::current_exception();
        }
    });
    if (!m_window->Await(thread)) {
        m_window->End();
        WaitForSingleObject(thread, INFINITE);
    }
    CloseHandle(thread);
    if (failure)
        std::rethrow_exception(failure);
}

bool LongWork::GoOn(std::size_t done, std::size_t all) {
    m_window->Tell(done, all);
    m_window->GiveTurn(m_pace);
    return !HasEnded();
}

bool LongWork::HasEnded() const {
    return m_window->HasEnded();
}

bool LongWork::IsWanted() {
    return m_window->IsWanted();
}

} // namespace LumoLayer
