#pragma once

#include "app/connection/ConnectionOptions.h"
#include "platform/windows/WindowObject.h"
#include "ui/frame/dialogs/VeskModelessDialogBase.h"

class IListCustomServers;
class VeskUpdateContext;

namespace UpdateHelpers {
class IUpdateServerChecker;
}

/// Begins with "http://", which it gets if need be. An address that has it already loses its final slashes.
std::wstring NormalizeServerAddress(std::wstring address);

/// One of the user's own update servers: its address, and whether it answers.
class SettingsCustomServerDlg final : public VeskModelessDialogBase {
public:
    /// The list owns the row; the others outlive it too. Throws when the window cannot be made.
    SettingsCustomServerDlg(const std::wstring& address, IListCustomServers& list, HWND parent,
                            const VeskUpdateContext& context, const VeskUtil::ConnectionOptions& connection);
    ~SettingsCustomServerDlg() override;

    /// In the normal form and without final slashes, whatever the field shows.
    std::wstring GetAddress() const;

    /// Updates come over "http" alone. Tells a user who has typed "https", and leads back to the address.
    bool AcceptsAddress() const;

    /// Fits the controls to that width, and returns the height that they need.
    int Layout(int width) const;
    void Enable(bool enabled) const;
    void FocusAddress() const;

private:
    /// Escape, and Enter in the address, would else end the settings.
    class Control final : public WindowObject {
    public:
        explicit Control(const SettingsCustomServerDlg& row) : m_row(row) {}

    private:
        LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

        const SettingsCustomServerDlg& m_row;
    };

    bool OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override {}
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCheck();

    IListCustomServers& m_list;
    const VeskUpdateContext& m_context;
    const VeskUtil::ConnectionOptions& m_connection;
    Control m_addressField{*this};
    Control m_checkButton{*this};
    std::shared_ptr<UpdateHelpers::IUpdateServerChecker> m_checker;
    /// An answer that outlives the row finds it gone.
    std::shared_ptr<SettingsCustomServerDlg> m_lifetime{this, [](SettingsCustomServerDlg*) {}};
};
