#pragma once

/// What a ribbon group with search fields offers to the folders below it.
class ISearchingGroup {
public:
    /// Of the main search, on the search tab.
    static constexpr const wchar_t* kMainGroupTag = L"Vesk.Search.Main";

    /// Searches for what its fields hold now.
    virtual void DoSearch() = 0;

protected:
    ~ISearchingGroup() = default;
};
