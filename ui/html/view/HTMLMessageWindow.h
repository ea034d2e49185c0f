#pragma once

#include "platform/windows/WindowObject.h"
#include "ui/html/view/HTMLFunctors.h"

#include <cstdint>
#include <deque>
#include <map>
#include <memory>

class ElementHTMLite;

/// The hidden window, shared by all elements, that calls their owners from the message loop and runs their timers.
/// For the user-interface thread only.
class HTMLMessageWindow : public WindowObject, public std::enable_shared_from_this<HTMLMessageWindow> {
public:
    /// What an element's HandleMouseMessage receives for a timer: the id in wParam, the element in lParam.
    static constexpr UINT kTickMessage = WM_USER + 125;

    /// Counts one more element; the first makes the window. Throws tstd::umsgexception when that fails.
    static HTMLMessageWindow* Acquire();

    /// Drops what waits for the element; the last element destroys the window.
    void Release(const ElementHTMLite* element);

    void PostCall(const ElementHTMLite* element, std::unique_ptr<IHTMLFunctor> functor);

    /// One tick after `elapse` ms; as soon as possible for less than 15. Dropped when 256 timers are running.
    void SetTimer(ElementHTMLite* element, UINT id, UINT elapse);

    void RemoveCalls(const ElementHTMLite* element);
    void RemoveElement(const ElementHTMLite* element);

private:
    struct Call {
        std::uint64_t number;
        const ElementHTMLite* element;
        std::unique_ptr<IHTMLFunctor> functor;
    };

    struct Tick {
        std::uint64_t number;
        ElementHTMLite* element;
        UINT id;
    };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnRunCalls();
    void OnRunTicks();
    void OnTimer(UINT_PTR windowTimerId);
    static void Deliver(const Tick& tick);

    // Entries stay queued until their turn, so RemoveElement reaches those of a running batch. Their numbers tell a
    // batch from what is posted while it runs.
    std::deque<Call> m_pendingCalls;
    std::deque<Tick> m_pendingTicks;
    std::uint64_t m_lastNumber = 0;
    std::map<UINT_PTR, Tick> m_activeTimers;
    int m_elementCount = 0;
};
