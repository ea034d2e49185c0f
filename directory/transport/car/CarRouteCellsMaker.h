#pragma once

#include "directory/transport/DirectoryTransport.h"

/// Makes the cards of one car route. They keep its storage, so that the history can show them again.
class DirectoryTransport::CarRouteCellsMaker {
public:
    CarRouteCellsMaker(DirectoryTransport& directory, CellControllers& cells, RouteStorage storage)
        : m_directory(directory), m_cells(cells), m_storage(std::move(storage)) {}

    /// Appends the header, the advert, the totals, a card for each stop and the links below them, and counts the
    /// search. False, with nothing appended, for a route of fewer than two stops.
    bool MakeCells();

private:
    void AddAdvertAndStatistics();

    DirectoryTransport& m_directory;
    CellControllers& m_cells;
    RouteStorage m_storage;
};

/// The card above the results by public transport, which offers the other vehicles.
ComPtr<VeskCore::IDirectoryViewCellController> CreateRouteDoCarSearchCell(DirectoryTransport& directory);
