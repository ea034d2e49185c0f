#pragma once

#include "ui/search/VeskSearchGroup.h"

/// The group "Как проехать?": a field for each end of the route with a button that sets it on the map, and the vehicles
/// in the search button's drop-down. Its launcher opens the dialog with all points of the route.
class VeskRouteSearchRibbonGroup final : public VeskSearchGroup {
public:
    /// Adds the controls; once, when the group stands on its tab.
    void Setup();

    /// Only when both fields agree.
    bool IsSearchEnabled() const override;

    void ShowRouteDialog();

private:
    struct Row;

    void SetDefaultQueryDescription() override;
    void OnSearchDone(VeskCore::ICriteriaSet& criteria) override;

    void AddFields();
    void AddMapButton(const Row& row);
    bool IsFieldReady(WORD id) const;

    bool IsPointToolActive(const Row& row) const;
    void TogglePointTool(const Row& row);

    static const Row kStartRow;
    static const Row kFinishRow;
};

/// Puts the group, with its icon and launcher but still without controls, on the search tab.
VeskRouteSearchRibbonGroup& CreateRouteSearchRibbonGroup(VeskRibbonTab& tab);
