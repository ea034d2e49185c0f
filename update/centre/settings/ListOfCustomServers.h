#pragma once

#include "update/centre/settings/IListCustomServers.h"
#include "update/centre/settings/SettingsAddServLinkDlg.h"
#include "update/centre/settings/SettingsCustomServerDlg.h"

#include <vector>

/// The user's own update servers, a row for each, with a link below them that adds one. It scrolls.
class ListOfCustomServers final : public WindowObject, public IListCustomServers {
public:
    /// Takes the place of a control, also in the tab order. The context outlives it. Throws when a window cannot be
    /// made.
    ListOfCustomServers(HWND placeholder, const VeskUpdateContext& context);

    void AddServer(const std::wstring& address);
    void AddEmptyServer() override;
    void RemoveServer(const SettingsCustomServerDlg& row) override;
    void ShowServer(const SettingsCustomServerDlg& row) override;

    /// As the rows show them, and in their normal form.
    std::vector<std::wstring> GetAddresses() const;
    /// False when a row has refused its address, and told why.
    bool AcceptsAddresses() const;
    void Enable(bool enabled);

private:
    using Rows = std::vector<std::unique_ptr<SettingsCustomServerDlg>>;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    Rows::const_iterator Find(const SettingsCustomServerDlg& row) const;
    void Relayout();
    void ScrollTo(int position);

    const VeskUpdateContext& m_context;
    const std::shared_ptr<VeskUtil::ConnectionOptions> m_connection;
    Rows m_rows;
    std::unique_ptr<SettingsAddServLinkDlg> m_addLink;
};
