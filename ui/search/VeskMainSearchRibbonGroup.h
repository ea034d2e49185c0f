#pragma once

#include "ui/search/VeskSearchGroup.h"

class AdvancedSearchDialog;
struct AdvancedSearchState;

namespace CoolRubricator {
class CCoolRubricatorDlg;
}

/// The group "Основной поиск": the fields "Что" and "Где", the circle on the map as a third criterion, and the ways to
/// the catalogue and to the advanced search. BaseViewThreadContext::GetMainSearchGroup finds it.
class VeskMainSearchRibbonGroup final : public VeskSearchGroup {
public:
    VeskMainSearchRibbonGroup();
    ~VeskMainSearchRibbonGroup() override;

    /// Adds the controls; once, when the group stands on its tab.
    void Setup();

    /// The catalogue's window is made when it is first shown, and then kept.
    void ShowRubricator(bool show);
    /// For the frame's first activation: shows it if the user wants that, or has not said and the city does.
    void ShowRubricatorOnStartup();

    /// To be called after every search. If the advanced search is open, the search was its own: the dialog ends, and
    /// the fields no longer show older criteria.
    void CloseAdvancedSearch();

    /// Returns what brings the texts of the fields back. It may outlive the group.
    std::function<void()> RememberFields() const;

    /// Adds the toggle that limits the search to advertisers, unless it is there.
    void AddAdvertisers();

    void OnIdleUpdate() override;

private:
    void SetDefaultQueryDescription() override;
    bool CanChangeGroupImage() const override { return false; }

    void AddRubricatorButton();
    void AddFields();
    void AddAdvancedSearchButton();

    bool IsRubricatorVisible() const;
    void ToggleRubricator();
    void OpenAdvancedSearch();
    /// Beside the catalogue's button; at no point while that is not shown.
    POINT GetAdvancedSearchPosition() const;

    ScopedCommandId m_advancedSearchId;
    std::shared_ptr<IVeskSearchControl> m_radius;
    std::unique_ptr<CoolRubricator::CCoolRubricatorDlg> m_rubricator;
    std::shared_ptr<AdvancedSearchState> m_advancedSearchState;
    std::weak_ptr<AdvancedSearchDialog> m_advancedSearch;
    bool m_advertisersAdded = false;
};

/// Puts the group, with its icon but still without controls, on the search tab.
VeskMainSearchRibbonGroup& CreateMainSearchRibbonGroup(VeskRibbonTab& tab);
