#pragma once

#include "platform/windows/WindowObject.h"

#include <deque>

namespace LumoLayer {

/// Enter and Tab lead from one control to the next that can be used, and from the last one to the first. Shift+Tab
/// stays the dialog's, and leads out of the page.
class FocusOrder {
public:
    /// Of the calling thread. Once. An edit control gets the caret at its start, or all its text selected.
    void Attach(std::vector<HWND> controls, bool selectsText = false);

private:
    class Stop final : public WindowObject {
    public:
        Stop(const FocusOrder& order, HWND control) : m_order(order), m_control(control) {}

    private:
        LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

        const FocusOrder& m_order;
        const HWND m_control;
    };

    void GoOnFrom(HWND control) const;

    std::vector<HWND> m_controls;
    bool m_selectsText = false;
    std::deque<Stop> m_stops;
};

} // namespace LumoLayer
