#pragma once

class CXTPControlPopup;
class CXTPPopupBar;
class DirectoryPage;
class DirectoryPane;
class PanePage;

/// The menu of the button "Справочники": an entry with a check box for each directory. Choosing one shows its page, or
/// switches off a page that is on and allows it.
class DirectoryListDropDown {
public:
    /// The button must outlive this. Throws std::runtime_error when it has no menu.
    DirectoryListDropDown(DirectoryPane& pane, CXTPControlPopup& button);

    void AddPage(DirectoryPage& page, int position);
    /// Nothing happens for a page that has no entry.
    void RemovePage(const PanePage& page);

private:
    DirectoryPane& m_pane;
    CXTPPopupBar* m_menu;
};
