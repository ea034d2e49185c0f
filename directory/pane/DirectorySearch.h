#pragma once

#include "directory/pane/SearchHistory.h"

class DirectoryPage;
class DirectoryPane;

/// Runs searches through the pane's directories, and brings their results to the pages: new ones, and those of the
/// history. Directories and cells may call back while it works, and may remove pages or close the view.
class DirectorySearch {
public:
    explicit DirectorySearch(DirectoryPane& pane) : m_pane(pane) {}

    /// See DirectoryCollection::Search. The criteria may be null.
    void Search(SearchQuery query, bool noHistory);
    /// Of the search that is shown or running; empty before the first.
    const SearchQuery& GetQuery() const { return m_query; }

    /// -1 is back and 1 is forward.
    bool CanMove(int direction) const { return !m_busy && m_history.CanMove(direction); }
    void Move(int direction);

    /// Counts anew on every page, which keeps its place.
    void RefreshPages();

    /// A page that was added or switched on gets the search that is shown.
    void OnPageJoined(DirectoryPage& page);
    /// Nothing is kept of the results of a page that was removed or switched off.
    void OnPageLeft(DirectoryPage& page);
    void Clear();

private:
    struct Request {
        SearchQuery query;
        bool noHistory;
    };

    template <class Work>
    void RunExclusively(Work work);
    void Run(const Request& request);
    void LeaveStep();
    void SetQuery(const SearchQuery& query);
    void FillStep(SearchStep& step);
    void ShowStep(SearchStep& step);
    void ChoosePage();
    void ShowLoneMapObject() const;
    void ShowAndFly() const;
    CellControllers AnnounceOthers(const DirectoryPage& page) const;

    DirectoryPane& m_pane;
    SearchHistory m_history;
    SearchQuery m_query;
    std::deque<Request> m_waiting;
    bool m_busy = false;
};
