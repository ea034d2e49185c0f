#pragma once

#include "update/engine/Connection.h"

#include <vector>

class TrayWindow;

namespace UpdateUtil {
class IPackagesInfoStorage;
}

/// Shows in the tray that there are updates, and tells of new ones by a balloon, once; where the desktop shows no
/// icons, each day until the user answers. The icon is there only after a successful check that found some. The
/// catalogue may end before the object, which is then no longer used.
class UpdateNotificationManager {
public:
    /// The action is for a click on the balloon.
    UpdateNotificationManager(UpdateUtil::IPackagesInfoStorage& catalogue, TrayWindow& tray,
                              std::function<void()> showUpdates);

    void UpdateTrayIcon();
    void HideTrayIcon();
    /// What the main program could not tell when it updated without windows. The action is for a click on it.
    void TellOfLastUpdate(std::function<void()> tryAgain);
    void SetBalloonsEnabled(bool enabled) { m_balloonsEnabled = enabled; }

private:
    void Refresh();
    void UpdateTooltip();
    void ShowUpdatesBalloon();
    void OnBalloonClick();
    void OnBalloonTimeout();

    UpdateUtil::IPackagesInfoStorage& m_catalogue;
    TrayWindow& m_tray;
    const std::function<void()> m_showUpdates;
    /// As of the last event.
    unsigned m_availableCount = 0;
    bool m_balloonsEnabled = true;
    std::vector<UpdateUtil::Connection> m_connections;
};
