#pragma once

#include "api/util/values/SearchKeywords.h"
#include "platform/objects/ComPtr.h"

#include <memory>
#include <string>
#include <vector>

class BaseViewThreadContext;
class DirectoryPane;

namespace VeskCore {
struct ICriteriaSet;
struct IDirectory;
struct IDirectoryCollection;
struct IDirectoryViewCellController;
} // namespace VeskCore

using CellControllers = std::vector<ComPtr<VeskCore::IDirectoryViewCellController>>;

/// The directories of an open city, as the rest of the program sees them: one search runs through all, and each shows
/// its results on a page of the side column. README.md tells how the parts fit. For the UI thread.
class DirectoryCollection final : public SearchKeywords {
public:
    static constexpr const wchar_t* kOrgPageTag = L"Vesk.DirPage.Org";
    static constexpr const wchar_t* kTransportPageTag = L"Vesk.DirPage.Transport";
    static constexpr const wchar_t* kMapObjPageTag = L"Vesk.DirPage.MapObj";

    explicit DirectoryCollection(BaseViewThreadContext& context);
    ~DirectoryCollection();

    /// Takes the side column of the context's frame and makes the program's own pages, which are still empty.
    void Open();
    /// Drops cells, history and pages. Before Open and after Close there are no pages, and a search does nothing.
    void Close();

    /// Every page searches with a read-only copy of the criteria, and the first that has results shows unless the
    /// active one has. The description is criteria XML. With `noHistory` the search replaces the current step of the
    /// history. A page's failure is logged and shown there as no results. A search that a directory starts while it is
    /// searching runs afterwards.
    void Search(const ComPtr<VeskCore::ICriteriaSet>& criteria, const std::wstring& caption,
                const std::wstring& description, bool noHistory = false);
    /// The history's first step: the search for "vesk_initial", under the invitation to search.
    void ShowFirstStep();

    /// Of the search that is shown, or is just running. The criteria are read-only, and null before the first search.
    ComPtr<VeskCore::ICriteriaSet> GetCurrentCriteria() const;
    std::wstring GetSearchCaption() const;
    std::wstring GetSearchDescription() const;
    /// The description as plain text, not escaped.
    std::wstring MakeSearchDescriptionText(bool withCaption) const;

    /// Throws "page not found".
    ComPtr<VeskCore::IDirectory> GetDirectory(const std::wstring& tag) const;
    /// Null when there is none.
    ComPtr<VeskCore::IDirectory> GetPageDirectory(const std::wstring& tag) const;
    /// Throws "page not found".
    void ActivatePage(const ComPtr<VeskCore::IDirectory>& directory);

    /// The active page's results that the user's filters let through, also those beyond "show more". Never null.
    std::shared_ptr<const CellControllers> GetActivePageCells() const;
    /// Asks every result anew whether it is filtered out, counts again and repaints.
    void RefreshPages();

    void SetAnimationEnabled(bool enabled);

    /// The collection in the plug-in API, which is an ICustomPageCollection too. It answers E_FAIL after Close.
    /// Throws while there are no pages.
    ComPtr<VeskCore::IDirectoryCollection> GetCOMObject();

    /// For the directory's own parts, tests and benchmarks. Throws while there are no pages.
    DirectoryPane& GetPane() const;

private:
    BaseViewThreadContext& m_context;
    /// Outlives Close, for a cell's link may close the view.
    std::unique_ptr<DirectoryPane> m_pane;
};
