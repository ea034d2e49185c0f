#pragma once

#include "map/ui/RouteStopList.h"

#include <memory>

class BaseViewThreadContext;
class IRoutePath;
class RouteExtendedSettingsDialog;
class VeskSearchGroup;

namespace VeskCore {
struct IPopupMenu;
struct IRasterSet;
} // namespace VeskCore

namespace VeskRouting {
struct PriorityPosition;
}

/// The hub of a view's route search: it owns the points and the dialog that edits them, and turns them into a search
/// of the directory, which finds the route and shows it. For the UI thread.
class RouteSearchState {
public:
    explicit RouteSearchState(BaseViewThreadContext& context);
    ~RouteSearchState();

    RouteStopList& GetStopList() { return m_stops; }

    /// Also turns to the page of transport. Does nothing in a city without either network.
    void RunRouteSearch();
    /// Empties the points, searches, and takes the route off the map.
    void ClearRoute();

    /// The index, in the path that the map shows, of the point whose marker covers the place; or -1.
    int HitTestStop(jqMap::tagGeoPoint point) const;
    bool HitTestPriority(jqMap::tagGeoPoint point, VeskRouting::PriorityPosition& position) const;

    // Editing the route on the map

    /// The place where the user points, as a point of the route.
    RouteStopEntry GetPointedStop(jqMap::tagGeoPoint point) const;
    /// The title of a via point there.
    std::wstring GetViaPointTitle(jqMap::tagGeoPoint point) const;
    /// Every edit of a path on the map ends with it. A commit stores the path's points and searches, which may replace
    /// the path; `moved` is the point that has just been moved. A preview repaints.
    void FinishEdit(IRoutePath& path, bool commit, const RouteStopEntry& moved = {});

    /// The pictures of the transport page and the markers of a route's points; always the same object.
    ComPtr<VeskCore::IRasterSet> GetTransportRasterSet();

    // The transport types that the city has, by their index: public transport first, then those of cars.

    std::vector<std::wstring> GetTransportTypeCaptions() const;
    int GetTransportTypeIndex() const;
    void SelectTransportType(int index);
    /// An entry for each. Choosing one also has the group search, if there is one; it must outlive the menu.
    ComPtr<VeskCore::IPopupMenu> MakeTransportTypeMenu(VeskSearchGroup* group);

    void ShowSettingsDialog();
    /// These two do nothing while the dialog has no window.
    void CloseSettingsDialog();
    void EnableSettingsDialog(bool enable);

private:
    BaseViewThreadContext& m_context;
    RouteStopList m_stops;
    ComPtr<VeskCore::IRasterSet> m_transportRasters;
    std::shared_ptr<RouteExtendedSettingsDialog> m_dialog; ///< Made when it is first shown.
};
