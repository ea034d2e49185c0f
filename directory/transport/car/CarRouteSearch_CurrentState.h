#pragma once

#include "api/idl/Menus.h"
#include "directory/transport/DirectoryTransport.h"
#include "routing/car/directions/IDrivingDirection.h"

#include <iosfwd>

class RouteStopList;

/// One car route that was found, as all its cards share it. It reads the storage of its own search, whatever the router
/// has computed since; without a route there, every answer is empty. A point and an instruction are both named by their
/// index among the items of the directions. What needs the view throws once that has closed.
///
/// The writing of descriptions is in CarRouteDescription.cpp, and their forms in RouteWriter.h.
class DirectoryTransport::CarRouteSearch_CurrentState
    : public std::enable_shared_from_this<CarRouteSearch_CurrentState> {
public:
    class PreviewCommand_ToggleMapVisbility;

    /// A route point together with the instructions that lead from it to the next.
    struct PointSummary {
        int instructionCount = 0;
        int length = 0;   ///< map units
        int duration = 0; ///< seconds
    };

    CarRouteSearch_CurrentState(DirectoryTransport& directory, RouteStorage storage);
    ~CarRouteSearch_CurrentState();

    DirectoryTransport& GetDirectory() const { return *m_directory.Get(); }
    BaseViewThreadContext& GetContext() const { return m_directory->GetContext(); }

    VeskRouting::DirectionsPtr GetDirections() const { return m_storage->GetCarRoute(); }
    /// The indexes of the route points, from start to finish.
    std::vector<int> GetRoutePoints() const;
    /// All 0 for an item that is no route point.
    PointSummary GetPointSummary(int point) const;
    /// Those before the item, which makes it a point's number from 0.
    int CountRoutePoints(int item) const;

    // Names of the directory's pictures, and the link that opens an item's callout.

    /// The arrow of a turn; empty for other items.
    static std::wstring MakeImageSrcByRoute(const VeskRouting::IDirectionItem& item);
    static std::wstring MakePointMarkerImage(int pointNumber);
    static std::wstring MakePartLink(int item);

    /// For which moment the user had the route reckoned, unless that was the moment of the search. To be asked as the
    /// cards are made: it reads the view's points, which the next search changes.
    std::wstring GetRoadStateText() const;
    /// For print: from where to where, how far and how long.
    void WriteRouteHeader(std::wostream& out) const;
    /// With `details` a point is followed by its instructions. Nothing is written for a pinned card.
    void WritePointDescription(VeskCore::CellAdditionalContentType kind, std::wostream& out, int point, bool details);
    void WriteRouteDescription(VeskCore::CellAdditionalContentType kind, std::wostream& out, bool details);

    /// Always the same object.
    PreviewCommand_ToggleMapVisbility& GetDetailMapToggle();
    void AddCopyRouteCommand(VeskCore::IControlSet* menu);
    void CopyWholeRoute();

    // Each of these searches again.

    void ClearRoutePriorities();
    /// Of the search that the directory shows.
    void FindBackwardRoute();
    void ClearRoute();

private:
    /// The view's points, which the next search changes.
    RouteStopList& GetStopList() const;
    void WritePoints(VeskCore::CellAdditionalContentType kind, std::wostream& out, const std::vector<int>& points,
                     bool details);

    ComPtr<DirectoryTransport> m_directory;
    RouteStorage m_storage;
    ComPtr<PreviewCommand_ToggleMapVisbility> m_detailMapToggle;
};

using CarRouteState = DirectoryTransport::CarRouteSearch_CurrentState;
