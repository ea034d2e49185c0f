#pragma once

#include "core/dialogs/ModalDialog.h"
#include "update/settings/LocalTime.h"
#include "update/settings/ServerList.h"

class VeskUpdateContext;

/// "Настройки обновления". It only holds the values: its caller reads them from the settings before, and stores them
/// afterwards. The connection's settings are stored at once, by a dialog of their own.
class VeskUpdateSettingsDlg final : public ModalDialog {
public:
    using ServerList = UpdateUtil::RegistryHelper::ServerList;

    struct UpdateMode {
        bool autoInstall = true;
        bool autoCheck = true;
        bool showNotifications = true;
    };

    VeskUpdateSettingsDlg(VeskUpdateContext& context, HWND owner);
    ~VeskUpdateSettingsDlg() override;

    void SetUseAlternativeServers(bool alternative);
    /// A null or empty list is not taken.
    void SetCustomServers(const ServerList& servers);
    void SetUpdateMode(UpdateMode mode);
    void SetPeriod(UpdateUtil::UpdatePeriod period);

    // After DoModal

    bool IsChanged() const;
    bool AreServersChanged() const;
    bool IsConnectionChanged() const;

    /// Never null.
    ServerList GetCustomServers() const;
    /// Also that there are some.
    bool UsesCustomServers() const;
    UpdateMode GetUpdateMode() const;
    UpdateUtil::UpdatePeriod GetPeriod() const;

private:
    DialogTemplate GetTemplate() const override;

    VeskUpdateContext& m_context;
    bool m_alternativeServers = false;
    ServerList m_servers = std::make_shared<std::vector<std::wstring>>();
    UpdateMode m_mode;
    UpdateUtil::UpdatePeriod m_period = UpdateUtil::UpdatePeriod::Daily;
};
