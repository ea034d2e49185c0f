#pragma once

#include "map/ui/RouteStopList.h"
#include "ui/search/routes/RouteStopField.h"

class RouteSearchState;

/// The field of one row of the dialog "Как проехать?". Its current row is written into the point to which it is bound,
/// and it shows what others write there. Its parent gets EN_CHANGE when the user changes the text.
class RouteSettingsSearchCtrl final : public VeskPopupCtrl,
                                      public UniSearchControlCallbackBase,
                                      private IVeskPopupCtrlCallback,
                                      private IRouteSettingsStopsChangeListener {
public:
    static constexpr int kUnbound = -2;

    /// The route must outlive the field.
    RouteSettingsSearchCtrl(BaseViewThreadContext& context, RouteSearchState& route);
    ~RouteSettingsSearchCtrl() override;

    /// Once, after Create. Without a client the field is disabled.
    void Init(std::shared_ptr<UniSearchClientCustomized> client);

    void BindToStop(int index);
    int GetStopIndex() const { return m_index; }

    /// Takes what has been typed, as leaving the field does; for a field that is about to show another point.
    void FinishTyping();

    /// Searches the route.
    void OnEnter() override;
    PopupCtrlItemPtr GetSpecialItem(const std::wstring& text) override { return MakeCoordinatesItem(m_context, text); }
    void RegisterResultKinds() override { RegisterRouteStopResultKinds(*this); }
    BaseViewThreadContext& GetBaseViewContext() const override { return m_context; }

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void PaintBorder() const;

    void OnTextChanged() override;
    void OnItemChosen(bool withText) override;
    void OnSearchKey() override;
    void OnPopupShown(bool shown) override { GetBehavior()->OnPopupShown(shown); }
    void OnSetFocus(HWND previous) override { GetBehavior()->OnSetFocus(previous); }
    void OnKillFocus(HWND next) override { GetBehavior()->OnKillFocus(next); }
    void OnContextMenu(int x, int y) override { GetBehavior()->OnContextMenu(x, y); }

    void OnStopsChanged() override;
    void ApplyChosenItem();

    BaseViewThreadContext& m_context;
    RouteSearchState& m_route;
    RouteStopList& m_list;
    int m_index = kUnbound;
    ChosenStopWriter m_writer;
};
