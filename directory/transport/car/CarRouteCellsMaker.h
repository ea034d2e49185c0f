#pragma once

#include "directory/DirectoryCollection.h"
#include "routing/car/directions/IDrivingDirection.h"

class DirectoryTransport;

/// Makes the cards of one car route. They keep the route, so that the history can show them again.
class CarRouteCellsMaker {
public:
    CarRouteCellsMaker(DirectoryTransport& directory, CellControllers& cells, VeskRouting::DirectionsPtr route)
        : m_directory(directory), m_cells(cells), m_route(std::move(route)) {}

    /// Appends the header, the advert, the totals, a card for each stop and the links below them, and counts the
    /// search. False, with nothing appended, for a route of fewer than two stops.
    bool MakeCells();

private:
    void AddAdvertAndStatistics();

    DirectoryTransport& m_directory;
    CellControllers& m_cells;
    VeskRouting::DirectionsPtr m_route;
};

/// The card above the results by public transport, which offers the other vehicles.
ComPtr<VeskCore::IDirectoryViewCellController> CreateRouteDoCarSearchCell(DirectoryTransport& directory);
