#pragma once

#include "api/idl/Directory.h"
#include "platform/objects/ComPtr.h"

class CXTPControlPopup;
class CXTPPopupBar;
class DirectoryPage;
class DirectoryPane;

/// The menu of the button "Справочники": an entry with a check box for each directory. Choosing one shows its page, or
/// switches off a page that is on and allows it.
class DirectoryListDropDown {
public:
    /// The button must outlive this. Throws std::runtime_error when it has no menu.
    DirectoryListDropDown(DirectoryPane& pane, CXTPControlPopup& button);

    void AddPage(DirectoryPage& page, int position);
    /// Nothing happens for a directory that has no entry.
    void RemovePage(const ComPtr<VeskCore::IDirectory>& directory);

private:
    DirectoryPane& m_pane;
    CXTPPopupBar* m_menu;
};
