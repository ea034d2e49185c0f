#pragma once

#include "directory/IDirectoryInternal.h"
#include "directory/grid/DirectoryViewGrid.h"
#include "directory/pane/PanePage.h"
#include "directory/pane/SearchHistory.h"

class VeskDirectoryService;

/// The page of a directory: the number of its results, a plug-in's own tool bar, and the grid.
class DirectoryPage final : public PanePage {
public:
    /// One of the program's own directories, or a plug-in's IDirectoryCustom. Throws for anything else.
    DirectoryPage(DirectoryPane& pane, const ComPtr<VeskCore::IDirectory>& directory);
    ~DirectoryPage() override;

    ComPtr<VeskCore::IDirectory> GetDirectory() const { return GetObject().As<VeskCore::IDirectory>(); }
    /// True only for a plug-in's directory that allows its removal.
    bool CanSwitchOff() const;
    /// Gives an IDirectoryEx its service.
    void OfferService();

    /// Changes nothing on the page. A failure is logged; it gives, as no cells do, the card that says so. What a
    /// plug-in has given until then stays below that.
    PageResults Search(const SearchQuery& query);
    /// Gives the directory the state that belongs to results from the history.
    void RestoreState(const PageResults& results);

    // Showing takes two steps, since each page announces the counts of the others.

    void SetResults(std::shared_ptr<const CellControllers> cells);
    /// Asks the results anew whether they are filtered out.
    void Recount();
    /// See DirectoryViewGrid::SetCells.
    void ShowCells(CellControllers announcements, std::optional<GridPosition> position);

    /// Shows the only result on the map, if it is a map object: one that the criteria name, or with `evenIfSearchHit`
    /// any. A failure is logged.
    void ShowLoneMapObject(bool evenIfSearchHit) const;

    /// The results that are not filtered out. Never null.
    const std::shared_ptr<const CellControllers>& GetCells() const { return m_passed; }
    DirectoryViewGrid& GetGrid() { return m_grid; }

    int GetMinWidth() const override;
    int GetCount() const override { return m_count; }
    /// Whether its cells lead on from a search without results.
    bool HasOffer() const;
    /// Whether its results are places that a text names beside a rubric.
    bool HasPlacesBesideRubric() const;
    void Close() override;

private:
    /// Puts the card first that tells why there are no results, or not all.
    void AddNotice(CellControllers& cells, const wchar_t* templateName, const SearchQuery& query) const;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    RECT GetCountRect() const;
    void Layout();
    void OnPaint();

    ComPtr<Private::IDirectoryInternal> m_directory; ///< null after Close
    DirectoryViewGrid m_grid;
    std::unique_ptr<VeskDirectoryService> m_service;
    std::shared_ptr<const CellControllers> m_results;
    std::shared_ptr<const CellControllers> m_passed;
    int m_count = 0;
    std::wstring m_countText;
};
