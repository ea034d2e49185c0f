#pragma once

#include "api/idl/Commands.h"
#include "directory/pane/DirectoryListDropDown.h"
#include "platform/ribbon/CXTPToolBar.h"
#include "ui/frame/commands/ItemCommandButton.h"

class DirectoryPane;
class PanePage;

/// Back and forward, a button for each page, and the list of directories. The active page's button has its caption;
/// the others show only icon and count, so that all fit the column.
class DirectoryToolBar final : public CXTPToolBar {
public:
    explicit DirectoryToolBar(DirectoryPane& pane);

    /// The position is among the pages.
    void AddPage(PanePage& page, int position);
    void RemovePage(const PanePage& page);

    /// Follows the pane at once, without waiting for an idle turn.
    void Update();

    /// The height at that width. To save a row, the active page's button loses its icon, or its caption if it has a
    /// count, and the bar its separator.
    int FitInto(int width);

    /// Takes the commands out of the view, and destroys the window.
    void Close();

private:
    struct PageButton {
        PanePage* page;
        std::unique_ptr<ItemCommandButton> item;
    };

    CXTPControl& AddHistoryButton(const ComPtr<VeskCore::ICommandAction>& command);
    CXTPControlPopup& AddListButton();
    void DescribePages() const;
    void SetText(const PageButton& button, const std::wstring& caption) const;
    void SetCaption(const PageButton& button, const std::wstring& caption) const;

    DirectoryPane& m_pane;
    std::vector<std::unique_ptr<ItemCommandButton>> m_historyButtons;
    std::vector<PageButton> m_pageButtons;
    std::optional<DirectoryListDropDown> m_list;
};
