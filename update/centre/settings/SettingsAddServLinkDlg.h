#pragma once

#include "core/dialogs/CImageHyperLink.h"
#include "platform/windows/Input.h"
#include "ui/frame/dialogs/VeskModelessDialogBase.h"

class IListCustomServers;

/// "Добавить сервер", below the rows of the list. It has just the size of its link.
class SettingsAddServLinkDlg final : public VeskModelessDialogBase {
public:
    /// Throws when the window cannot be made.
    SettingsAddServLinkDlg(IListCustomServers& list, HWND parent);

    void Enable(bool enabled) const;
    /// Whether Tab leads to the link.
    void SetTabStop(bool isTabStop) const;
    void Focus() const { SetFocus(m_link.Handle()); }

private:
    bool OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override {}

    IListCustomServers& m_list;
    VeskUtil::CImageHyperLink m_link;
};
