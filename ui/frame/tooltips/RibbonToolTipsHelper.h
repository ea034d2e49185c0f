#pragma once

#include "ui/frame/tooltips/EmbeddedToolTipInfo.h"

#include <memory>

namespace XTPExt {
class VeskCommandBars;
}

/// Gives a window that draws its own content the frame's tooltips. It may outlive the frame.
class RibbonToolTipsHelper {
public:
    class IToolTipsHandler {
    public:
        /// What to say about a point of the window's client area, in which the record's rectangle lies too; or null.
        virtual std::shared_ptr<EmbeddedToolTipInfo> GetToolTip(POINT point) = 0;

    protected:
        ~IToolTipsHandler() = default;
    };

    /// The handler must outlive the helper. Throws Tesvil::exception when there is no such window.
    RibbonToolTipsHelper(XTPExt::VeskCommandBars& commandBars, HWND window, IToolTipsHandler* handler);
    RibbonToolTipsHelper(const RibbonToolTipsHelper&) = delete;
    RibbonToolTipsHelper& operator=(const RibbonToolTipsHelper&) = delete;
    ~RibbonToolTipsHelper() { HideTip(); }

    /// The window offers each of its messages here. None is consumed.
    void FilterToolTipMessage(UINT message, WPARAM wParam, LPARAM lParam);

    /// Hides this window's tip, or forgets the one that is about to show.
    void HideTip();

private:
    std::weak_ptr<XTPExt::VeskCommandBars> m_commandBars;
    HWND m_window;
    IToolTipsHandler* m_handler;
};
