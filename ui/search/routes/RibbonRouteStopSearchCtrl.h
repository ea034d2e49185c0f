#pragma once

#include "map/ui/RouteStopList.h"
#include "ui/search/fields/RibbonSearchControl.h"
#include "ui/search/routes/RouteStopField.h"

class RouteSearchState;

/// The ribbon's field for one end of the route. Its current row is written into that point at once, and it shows what
/// others write there. Either of the two fields gives the criteria of the whole route.
class RibbonRouteStopSearchCtrl : public RibbonSearchControl, private IRouteSettingsStopsChangeListener {
public:
    enum class End { Start, Finish };

    ~RibbonRouteStopSearchCtrl() override;

    using RibbonSearchControl::Initialize;
    void Initialize(const SearchControlSetup& setup, RouteSearchState& state, End end,
                    std::weak_ptr<RibbonRouteStopSearchCtrl> paired);

    CXTPControlPtr Clone(bool recursive = false) const override {
        return CloneAs<RibbonRouteStopSearchCtrl>(recursive);
    }
    void Copy(const CXTPControl& source, bool recursive) override;
    void OnRemoved() override;

    /// Clears the whole route.
    void Clear() override;
    /// Both fields have a text. Whether the city has such places turns out with the search.
    bool SearchEnabled() const override;
    std::wstring GetUnfoundText() const override;
    bool FillCriteriaSet(VeskCore::ICriteriaSet* criteria) override;
    std::wstring SearchCaption() const override;
    std::wstring SearchDescription() const override;

    void OnItemChosen(bool withText) override;
    void OnSearchKey() override;
    PopupCtrlItemPtr GetSpecialItem(const std::wstring& text) override;
    void RegisterResultKinds() override { RegisterRouteStopResultKinds(*this); }

private:
    void OnStopsChanged() override;

    RouteStopList& GetStopList() const;
    int GetStopIndex() const;
    void ApplyChosenItem();
    void LeaveRoute();

    // Each is called for the field and all its copies.
    void ShowPoint(int index);
    void BeginWriting(int index);
    void EndWriting(const ChosenStopWriter& writer);

    RouteSearchState* m_state = nullptr;
    End m_end = End::Start;
    bool m_listens = false; ///< Only the original does, for its copies too.
    std::weak_ptr<RibbonRouteStopSearchCtrl> m_paired;
    ChosenStopWriter m_writer;
    /// A car route whose end the field has emptied ends at the next point. The field goes on to write the emptied one,
    /// until somebody else changes the route.
    std::optional<int> m_writtenIndex;
};
