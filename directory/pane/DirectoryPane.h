#pragma once

#include "api/util/LoopRegistration.h"
#include "api/util/Wrappers.h"
#include "directory/pane/DirectorySearch.h"
#include "platform/windows/WindowObject.h"

class DirectoryCOMObject;
class DirectoryToolBar;
class PanePage;

/// The window in the side column: the tool bar, and below it the active page. A page's object stays valid, though
/// closed, as long as the pane's does, so that a cell or a plug-in may remove the page that is calling it.
class DirectoryPane final : public WindowObject, private CMessageFilter {
public:
    /// Becomes the first pane of the context's frame.
    explicit DirectoryPane(BaseViewThreadContext& context);
    ~DirectoryPane() override;

    /// Closes all pages, cuts off the API's object and destroys the window.
    void Close();
    bool IsOpen() const { return m_open; }
    /// Nobody will see what a search finds.
    bool IsCityClosing() const;

    BaseViewThreadContext& GetContext() const { return m_context; }
    DirectorySearch& GetSearch() { return m_search; }
    DirectoryCOMObject& GetCOMObject();

    // Pages stand in the plain order of their placement codes. Adding throws when the tag is taken.

    void AddDirectory(const ComPtr<VeskCore::IDirectory>& directory);
    void AddCustomPage(const ComPtr<VeskCore::ICustomPage>& page);
    void RemovePage(PanePage& page);
    void SwitchPage(DirectoryPage& page, bool on);

    /// Null when there is none.
    PanePage* FindPage(const std::wstring& tag) const;
    PanePage* FindPage(IUnknown* object) const;
    /// Those that are switched on.
    std::vector<DirectoryPage*> GetDirectoryPages() const;

    /// Null only without pages.
    PanePage* GetActivePage() const { return m_active; }
    /// Switches it on if need be. The focus follows from the page before.
    void ActivatePage(PanePage& page);

    void SetAnimationEnabled(bool enabled);
    /// After a change of counts or of the history.
    void UpdateToolBar();

private:
    void Insert(std::unique_ptr<PanePage> page);
    void LeavePage(PanePage& page);
    BOOL PreTranslateMessage(MSG* message) override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Layout();

    BaseViewThreadContext& m_context;
    std::vector<std::unique_ptr<PanePage>> m_pages;
    std::vector<std::unique_ptr<PanePage>> m_closedPages;
    PanePage* m_active = nullptr;
    DirectorySearch m_search{*this};
    std::unique_ptr<DirectoryToolBar> m_toolBar;
    std::optional<FilterRegistration> m_filter;
    WrapperContentBase<DirectoryPane, DirectoryCOMObject> m_apiObject{*this};
    bool m_open = true;
    bool m_animated = false;
};
