#pragma once

#include "api/idl/Commands.h"
#include "directory/pane/DirectoryListDropDown.h"
#include "platform/ribbon/CXTPToolBar.h"
#include "ui/frame/commands/ItemCommandButton.h"

class DirectoryPane;
class PanePage;

/// Back and forward, a button for each page, and the list of directories, in one row. The active page's button has its
/// name, and all the room that the others leave; so no click on a button moves it away from the pointer. The others
/// show icon and count, or only the icon where a name would not fit otherwise.
class DirectoryToolBar final : public CXTPToolBar {
public:
    explicit DirectoryToolBar(DirectoryPane& pane);

    /// May wait for the page's owner, while other pages come and go.
    std::unique_ptr<ItemCommandButton> MakePageButton(const PanePage& page) const;
    /// The position is among the pages.
    void AddPage(PanePage& page, std::unique_ptr<ItemCommandButton> item, int position);
    void RemovePage(const PanePage& page);

    /// Shares the width out among the pages, and returns the height.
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
    /// Returns the room that all pages' buttons leave then; negative when they need more.
    int ShowAsInactive(int width, bool withCounts);
    /// Whether that room is enough for the name of any page.
    bool HasRoomForNames(int spare) const;
    void ShowAsActive(const PageButton& button, int width) const;
    void ShareEvenly(int spare) const;
    /// What its content needs.
    int WidthOf(const PageButton& button) const;
    void SetText(const PageButton& button, const std::wstring& caption, bool withCount) const;

    DirectoryPane& m_pane;
    std::vector<std::unique_ptr<ItemCommandButton>> m_historyButtons;
    std::vector<PageButton> m_pageButtons;
    std::optional<DirectoryListDropDown> m_list;
};
