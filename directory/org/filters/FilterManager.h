#pragma once

#include "directory/org/DirectoryOrg.h"
#include "directory/org/filters/UserFilters.h"

namespace UserFilters {
class BranchReader;
}

/// The user's filters over the result of one search: the list that is being edited, and the one that was last applied.
class DirectoryOrg::FilterManager {
public:
    /// Both must outlive it.
    FilterManager(DirectoryOrg& directory, const OrgSearchResult& result);
    ~FilterManager();

    /// A card is told of each Apply until it is removed.
    void AddCard(CellCtl& card);
    void RemoveCard(const CellCtl& card);

    /// The first call reads the branches of the whole result, to learn the choices.
    UserFilters::FilterList& GetWorking();
    /// Adds the choices that time has brought since then, as when firms open.
    void LookAtClock();
    /// Empty before the first Apply.
    const UserFilters::FilterList& GetApplied() const { return m_applied; }
    bool NoneChecked() const { return UserFilters::NoneChecked(m_working); }
    /// How many organisations the applied list lets through.
    std::size_t GetVisibleCount() const;

    /// Marks the branches that pass the working list, and tells whether the card stays in the list.
    bool CheckCard(FoundOrg& card);
    /// Brings cards, count and map into line with the working list. With `clear`, that is unchecked first.
    void Apply(bool clear);

private:
    UserFilters::BranchReader& GetReader();

    DirectoryOrg& m_directory;
    const OrgSearchResult& m_result;
    /// Empty until it is first asked for.
    UserFilters::FilterList m_working;
    UserFilters::FilterList m_applied;
    /// One place for each organisation of the result.
    std::vector<CellCtl*> m_cards;
    std::unique_ptr<UserFilters::BranchReader> m_reader;
};
