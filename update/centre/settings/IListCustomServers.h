#pragma once

class SettingsCustomServerDlg;

/// What a row of the list of servers, and the link below them, ask of the list.
class IListCustomServers {
public:
    /// A new row, into which the user types at once.
    virtual void AddEmptyServer() = 0;
    /// Deletes the row.
    virtual void RemoveServer(const SettingsCustomServerDlg& row) = 0;
    /// The keyboard has come to the row.
    virtual void ShowServer(const SettingsCustomServerDlg& row) = 0;

protected:
    ~IListCustomServers() = default;
};
