#pragma once

#include "core/dialogs/CImageHyperLink.h"
#include "map/ui/RouteStopList.h"
#include "ui/frame/dialogs/VeskModelessDialogBase.h"

class BaseViewThreadContext;
class RouteSearchState;
class RouteStopRows;

/// "Как проехать?": the vehicle and all points of the route. It keeps nothing itself: each edit goes straight into the
/// list of points, and it shows whatever the list holds. Closing only hides it.
class RouteExtendedSettingsDialog final : public VeskModelessDialogBase, private IRouteSettingsStopsChangeListener {
public:
    /// The state's list must outlive the dialog.
    RouteExtendedSettingsDialog(BaseViewThreadContext& context, RouteSearchState& state);
    ~RouteExtendedSettingsDialog() override;

    /// Shows it, from the route's first point, with the keyboard in the first empty field. False when the window cannot
    /// be made.
    bool Attach();
    void Close() { OnCancel(); }

    BOOL PreTranslateMessage(MSG* message) override;

private:
    bool OnInitDialog() override;
    /// Searches; the dialog stays.
    void OnOK() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnStopsChanged() override;

    bool CreateBesideMap();
    void CreateLinks();
    void OnDestroy();
    bool OnCommand(int id, int event);
    bool OnLink(int id);
    bool OnTab(bool backwards);
    void PassFocusOn();

    /// Shows the list as it is now.
    void Update(bool force);
    void UpdateControlStates();
    void PlaceLowerControls();

    HWND Item(int id) const { return GetDlgItem(Handle(), id); }
    RouteStopList& GetStopList() const;

    BaseViewThreadContext& m_context;
    RouteSearchState& m_state;
    // Only while there is a window.
    std::unique_ptr<RouteStopRows> m_rows;
    std::vector<std::unique_ptr<VeskUtil::CImageHyperLink>> m_links;
    bool m_changePosted = false;
};
