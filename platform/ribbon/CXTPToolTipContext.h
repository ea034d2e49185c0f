#pragma once

#include "platform/ribbon/CXTPImage.h"
#include "platform/windows/InputHook.h"
#include "platform/windows/WindowObject.h"

#include <optional>

class CXTPPaintManager;

struct ToolTip {
    std::wstring title; ///< bold
    std::wstring text;
    CXTPImagePtr image;
    RECT tool{}; ///< In the window's client area. The tip goes when the pointer leaves it.
};

/// Shows one tooltip at a time for any windows of its thread. A key, a mouse button or the wheel hides it.
class CXTPToolTipContext {
public:
    /// What there is to say about a point of the client area. An exception counts as nothing.
    using Source = std::function<std::optional<ToolTip>(POINT point)>;

    /// The paint manager must outlive the context.
    explicit CXTPToolTipContext(const CXTPPaintManager& paintManager);
    virtual ~CXTPToolTipContext();

    /// A window offers its messages here. When the pointer has rested on it for 500 ms, the source is asked. It is kept
    /// until then: whoever ends before its window does calls CancelTip.
    void FilterToolTipMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam, const Source& source);

    /// Shows or updates a tip at once, under its tool, and between the sides of `bounds` unless that is empty.
    void ShowTip(HWND window, const ToolTip& tip, const RECT& bounds = {});

    /// Also forgets a tip that is about to show.
    void HideTip();

    /// HideTip, if the tip is this window's.
    void CancelTip(HWND window);

    bool IsTipShown() const { return m_tipWindow != nullptr; }

private:
    void WatchInput(const MSG& message);
    void OnTimer();
    void Show(const ToolTip& tip, RECT anchor, const RECT& bounds);
    LRESULT OnTipMessage(HWND tipWindow, UINT message, WPARAM wParam, LPARAM lParam);

    const CXTPPaintManager& m_paintManager;
    HWND m_window = nullptr; ///< whose tip is shown or awaited
    Source m_source;
    POINT m_pointer{};              ///< in that window
    HWND m_pointerWindow = nullptr; ///< that window or a child of it
    std::optional<ToolTip> m_tip;
    CallbackWindow m_timerWindow;
    std::unique_ptr<CallbackWindow> m_tipWindow;
    InputHook m_hook;
};
