#pragma once

#include "platform/windows/NotifyIcons.h"
#include "platform/windows/WindowObject.h"

#include <deque>

/// A hidden window, made by Create, that owns one icon in the desktop's tray. For that window's thread. Every action
/// may be empty, and may destroy the object.
class TrayWindow final : public WindowObject {
public:
    using Action = std::function<void()>;

    static constexpr std::size_t kLongestBalloonText = 256;
    struct BalloonItem {
        std::wstring title;
        std::wstring text; ///< Cut when it is longer than that.
        Action onClick;
        Action onTimeout;
        UINT displayTime = 0; ///< in milliseconds
        /// In place of `onTimeout` when its time has run out where no icon reminds of it: nobody may have seen it.
        Action onMissed;
        bool isOffer = false; ///< It lists what is on offer now: a newer one takes its place while it waits.
    };

    /// The menu is for a right click, and for a left click that no second one follows. `onClose` runs when the window
    /// is asked to close, and at the end of the session.
    TrayWindow(std::wstring baseTooltip, Action onMenu, Action onDoubleClick, Action onClose);
    ~TrayWindow() override;

    void SetIcon(HMODULE module, int resource);
    /// It stands on a line below the base text. While balloons are queued it waits for their end.
    void SetTooltip(const std::wstring& text);

    /// Does nothing until there are a window and a picture.
    void ShowIcon();
    void HideIcon();

    /// Whether the user can see the icon: it is shown, and the desktop has a tray.
    bool IsDocked() const;
    /// It runs when a tray has taken the icon, or has gone.
    void SetDockingAction(Action action) { m_onDockingChange = std::move(action); }

    /// Balloons appear one after the other, while the icon is shown. They wait for a user who is away; of those that
    /// say the same, only the last does. One that goes with the icon runs no action.
    void ShowBalloon(BalloonItem item);
    /// For when nothing is on offer any more, or the user sees it anyway. What is on the screen stays.
    void DropWaitingOffer();

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnIconEvent(UINT event);
    void DropWaiting(const std::function<bool(const BalloonItem&)>& isMeant);
    void ShowNextBalloon();
    void EndBalloon(UINT event);
    bool Notify(DWORD action, UINT flags);

    std::wstring m_baseTooltip;
    Action m_onMenu;
    Action m_onDoubleClick;
    Action m_onClose;
    Action m_onDockingChange;

    NOTIFYICONDATAW m_data;
    bool m_iconShown = false;
    /// The first is on the screen while m_balloonShown.
    std::deque<BalloonItem> m_balloons;
    bool m_balloonShown = false;
};
