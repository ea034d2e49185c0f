#include "ui/html/view/HTMLMessageWindow.h"

#include "core/Exceptions.h"
#include "platform/windows/Messages.h"
#include "ui/html/view/ElementHTMLite.h"

namespace {

constexpr UINT kRunCallsMessage = WM_USER + 258;
constexpr UINT kRunTicksMessage = WM_USER + 259;
constexpr UINT kShortestWindowTimer = 15;
constexpr UINT_PTR kLastWindowTimerId = 256;

std::shared_ptr<HTMLMessageWindow>& SharedWindow() {
    // Never destroyed: an element in static storage may release the window at any point of the exit.
    static auto* window = new std::shared_ptr<HTMLMessageWindow>;
    return *window;
}

template <class Entry, class Run>
void RunBatch(std::deque<Entry>& queue, std::uint64_t lastNumber, Run run) {
    while (!queue.empty() && queue.front().number <= lastNumber) {
        const Entry entry = std::move(queue.front());
        queue.pop_front();
        run(entry);
    }
}

} // namespace

HTMLMessageWindow* HTMLMessageWindow::Acquire() {
    if (!SharedWindow()) {
        auto window = std::make_shared<HTMLMessageWindow>();
        if (!window->Create())
            throw tstd::umsgexception(L"Error during create MessageWindow");
        SharedWindow() = std::move(window);
    }
    ++SharedWindow()->m_elementCount;
    return SharedWindow().get();
}

void HTMLMessageWindow::Release(const ElementHTMLite* element) {
    RemoveElement(element);
    if (--m_elementCount > 0)
        return;
    Destroy();
    SharedWindow().reset();
}

void HTMLMessageWindow::PostCall(const ElementHTMLite* element, std::unique_ptr<IHTMLFunctor> functor) {
    m_pendingCalls.push_back({++m_lastNumber, element, std::move(functor)});
    PostMessageW(Handle(), kRunCallsMessage, 0, 0);
}

void HTMLMessageWindow::SetTimer(ElementHTMLite* element, UINT id, UINT elapse) {
    const Tick tick{++m_lastNumber, element, id};
    if (elapse < kShortestWindowTimer) {
        m_pendingTicks.push_back(tick);
        PostMessageW(Handle(), kRunTicksMessage, 0, 0);
        return;
    }
    for (UINT_PTR windowTimerId = 1; windowTimerId <= kLastWindowTimerId; ++windowTimerId) {
        if (m_activeTimers.try_emplace(windowTimerId, tick).second) {
            ::SetTimer(Handle(), windowTimerId, elapse, nullptr);
            return;
        }
    }
}

void HTMLMessageWindow::RemoveCalls(const ElementHTMLite* element) {
    std::erase_if(m_pendingCalls, [element](const Call& call) { return call.element == element; });
}

void HTMLMessageWindow::RemoveElement(const ElementHTMLite* element) {
    RemoveCalls(element);
    const auto belongs = [element](const Tick& tick) { return tick.element == element; };
    std::erase_if(m_pendingTicks, belongs);
    for (auto& [windowTimerId, tick] : m_activeTimers) {
        if (belongs(tick))
            tick.element = nullptr;
    }
}

LRESULT HTMLMessageWindow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // A call may destroy the last element, and with it the window.
    const auto alive = weak_from_this().lock();
    switch (message) {
    case kRunCallsMessage: OnRunCalls(); return 0;
    case kRunTicksMessage: OnRunTicks(); return 0;
    case WM_TIMER: OnTimer(wParam); return 0;
    default: return WindowObject::OnMessage(message, wParam, lParam);
    }
}

void HTMLMessageWindow::OnRunCalls() {
    RunBatch(m_pendingCalls, m_lastNumber, [](const Call& call) { call.functor->Invoke(); });
}

void HTMLMessageWindow::OnRunTicks() {
    RunBatch(m_pendingTicks, m_lastNumber, Deliver);
}

void HTMLMessageWindow::OnTimer(UINT_PTR windowTimerId) {
    KillTimer(Handle(), windowTimerId);
    if (const auto timer = m_activeTimers.extract(windowTimerId))
        Deliver(timer.mapped());
}

void HTMLMessageWindow::Deliver(const Tick& tick) {
    if (tick.element)
        tick.element->HandleMouseMessage({}, kTickMessage, tick.id, reinterpret_cast<LPARAM>(tick.element));
}
