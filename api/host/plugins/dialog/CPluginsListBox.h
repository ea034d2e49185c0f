#pragma once

#include "api/host/PluginManagerImpl.h"
#include "api/host/plugins/dialog/PluginInfoPresentationInDlg.h"
#include "platform/windows/WindowObject.h"

struct DRAWITEMSTRUCT;

/// Subclasses a list box with owner-drawn rows of varying height. It shows a page of HTML for each plug-in, and passes
/// the mouse on to those. The selected row also has the plug-in's description and buttons.
class CPluginsListBox final : public WindowObject, private PluginInfoPresentationInDlg::Owner {
public:
    explicit CPluginsListBox(std::shared_ptr<CHelpSvc> help) : m_help(std::move(help)) {}

    /// In this order. Without any, the list is disabled and says so.
    void FillList(const PluginShells& shells);

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    std::optional<LRESULT> OnReflected(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnRowInvalid(const PluginInfoPresentationInDlg& row, const RECT& area) override;
    void OnRowChanged() override;

    void Refresh();
    void PaintRow(const DRAWITEMSTRUCT& item) const;
    void PaintEmptyList() const;
    /// To the row under the point; false when there is none.
    bool PassMouse(UINT message, WPARAM wParam, POINT point) const;
    void AddParts(WindowParts& parts) const;

    int RowCount() const { return static_cast<int>(m_rows.size()); }
    /// Negative when there is none.
    int SelectedRow() const;
    /// Where the row's page lies in the client area.
    RECT PageRect(int row) const;

    std::shared_ptr<CHelpSvc> m_help;
    std::vector<std::unique_ptr<PluginInfoPresentationInDlg>> m_rows;
};
