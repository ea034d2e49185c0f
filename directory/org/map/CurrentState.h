#pragma once

#include "directory/org/DirectoryOrg.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <vector>

class FoundBuildingsBlock;
class MapView;
struct FoundOrg;
class OrgSearchResult;

/// The current search for organisations as the map shows it: the buildings of its branches are selected and marked,
/// and their callouts get the tab of organisations. For the UI thread.
class DirectoryOrg::CurrentState {
public:
    /// Registers its marks and its tab with the map.
    explicit CurrentState(MapView& map);
    ~CurrentState();

    /// Replaces marks, selection and logos; null only takes them away. With `mayMoveMap` the map comes to the buildings
    /// when none of them is in view. Damaged map data cost only the marks and the selection.
    void Show(std::shared_ptr<const OrgSearchResult> result, bool mayMoveMap);
    /// After the user's filters have changed which branches of the shown result pass.
    void OnFiltersApplied();
    /// After a change of the shown result's `openCards`.
    void OnOpenCardsChanged();
    /// Whether the buildings of all open cards stand out, and those of the card that was opened last.
    void SetHighlight(bool opened, bool lastOpened);

    /// Those that the search has found in the building, each once. They live as long as the result is shown.
    std::vector<const FoundOrg*> GetOrganisations(std::uint32_t building) const;

    /// Takes marks and tab from the map, if that is still there. Afterwards nothing is shown any more.
    void Close();

private:
    /// An organisation with a branch in a building.
    struct Hit {
        std::uint32_t building;
        bool advertised;
        const FoundOrg* organisation;
    };
    /// All those of one building.
    using BuildingHits = std::span<const Hit>;

    /// Null after Close, and once the map window has gone.
    MapView* FindMap() const;
    void Refresh(bool mayMoveMap);
    void CollectHits();
    void SelectBuildings(MapView& map) const;
    void MarkBuildings();
    void MarkOpenCards();
    void MarkAsUsual(std::uint32_t building, BuildingHits hits);
    BuildingHits FindHits(std::uint32_t building) const;
    void ForEachBuilding(const std::function<void(std::uint32_t building, BuildingHits hits)>& visit) const;
    void ShowBuildings(MapView& map) const;
    bool IsInView(MapView& map) const;
    /// Of the found buildings, where the map is now.
    bool IsAnyMarkSeen() const;

    ComPtr<MapInfoController> m_controller;
    /// Null after Close.
    ComPtr<FoundBuildingsBlock> m_block;

    std::shared_ptr<const OrgSearchResult> m_result;
    /// By building.
    std::vector<Hit> m_hits;
    /// The buildings whose marks stand out now.
    std::vector<std::uint32_t> m_highlighted;
    bool m_highlightOpened = false;
    bool m_highlightLastOpened = true;
};
