#pragma once

#include "core/dialogs/CImageHyperLink.h"
#include "core/dialogs/ModalDialog.h"
#include "update/settings/LocalTime.h"
#include "update/settings/ServerList.h"

class ListOfCustomServers;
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
    enum class Method { Automatic, AutomaticSilent, OnlyCheck, Manual };

    struct Choice {
        Method method = Method::Automatic;
        bool alternativeServers = false;
        UpdateUtil::UpdatePeriod period = UpdateUtil::UpdatePeriod::Daily;
        ServerList servers = std::make_shared<std::vector<std::wstring>>();
    };

    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnClicked(int id) override;
    void OnOK() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    void AttachLinks();
    void UpdateControls();
    void EditConnectionSettings();

    static bool IsAutomatic(Method method) { return method <= Method::AutomaticSilent; }
    Method GetAutomaticMethod() const { return m_showNotifications ? Method::Automatic : Method::AutomaticSilent; }
    bool AreAddressesChanged() const { return *m_choice.servers != *m_initial.servers; }

    VeskUpdateContext& m_context;
    Choice m_choice;
    Choice m_initial; ///< As the dialog has opened.
    bool m_showNotifications = false;
    bool m_connectionChanged = false;
    VeskUtil::CImageHyperLink m_connectionLink;
    VeskUtil::CImageHyperLink m_journalLink;
    VeskUtil::CImageHyperLink m_helpLink;
    std::unique_ptr<ListOfCustomServers> m_serverList;
};
