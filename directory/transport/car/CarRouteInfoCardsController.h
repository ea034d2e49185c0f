#pragma once

#include "api/map/CalloutTabEvents.h"
#include "directory/transport/DirectoryTransport.h"
#include "routing/car/directions/IDrivingDirection.h"

#include <set>
#include <string_view>

/// The callouts of a car route's directions. Each marks its stretch of the route, and has arrows to its neighbours.
class DirectoryTransport::CarRouteInfoCardsController {
public:
    static constexpr std::wstring_view kLinkPrefix = L"vesk_show_dir_part_infocard:";

    /// The arrow of a callout that was clicked.
    enum class Arrow { kLeft, kRight, kNone };

    /// Does not use the directory yet. Destroy it before the view's map goes.
    explicit CarRouteInfoCardsController(DirectoryTransport& directory);

    /// Takes what follows the prefix. Throws when that does not begin with a number.
    void OnPartCardLink(std::wstring_view rest);
    /// Of the router's present route; an index outside it does nothing. The pointer follows the arrow, so that a user
    /// can click on.
    void ShowPartCard(int index, Arrow arrow);
    /// Closes them all, the pinned ones too.
    void ClearCards();

private:
    class CalloutTabEventHandlerCallback;

    void Highlight(VeskRouting::IDrivingDirection& route, int index);
    ComPtr<VeskCore::ICallout> OpenPartCard(const VeskRouting::DirectionsPtr& route, int index);
    void OnPartCardClosed(VeskRouting::IDrivingDirection& route, int index);

    DirectoryTransport& m_directory;
    std::set<int> m_openParts;
    int m_highlightedPart = -1;
    CalloutTabEventContainer m_handlers;
};
