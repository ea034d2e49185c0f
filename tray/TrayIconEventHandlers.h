#pragma once

#include "platform/Types.h"

class CVeskTrayNotifyApp;

namespace UpdateUtil {
class IPackagesInfoStorage;
}

/// What the user does with the tray icon. Both must outlive the object.
class TrayIconEventHandlers {
public:
    TrayIconEventHandlers(const CVeskTrayNotifyApp& app, const UpdateUtil::IPackagesInfoStorage& catalogue)
        : m_app(app), m_catalogue(catalogue) {}

    /// Never while an older update client owns the updates.
    bool AreUpdatesAvailable() const;

    void ShowTrayMenu() const;
    void OnTrayDoubleClick() const;
    void OnQuit() const;

private:
    /// The chosen command, or 0.
    int ChooseCommand() const;
    void FillMenu(HMENU menu) const;

    const CVeskTrayNotifyApp& m_app;
    const UpdateUtil::IPackagesInfoStorage& m_catalogue;
};
