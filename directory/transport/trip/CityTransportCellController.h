#pragma once

#include "directory/transport/cells/ExpandableTransportCell.h"
#include "directory/transport/trip/Trip.h"

/// The card of one way by public transport. Collapsed it lists the stations; expanded, also the lines between them.
/// Each of its links puts the way on the map, in place of what was there.
class CityTransportCellController final
    : public ExtendedObject<ExpandableTransportCell, VeskCore::IDirectoryClipboardViewCellController> {
public:
    /// The first card of a search adds its way to the map when it first comes into a grid.
    static ComPtr<VeskCore::IDirectoryViewCellController> Create(DirectoryTransport& directory, Trip trip,
                                                                 bool expanded, bool first);

    CityTransportCellController(DirectoryTransport& directory, Trip trip, bool expanded, bool first);

    HRESULT OnAttach(VeskCore::IDirectoryViewCell* cell) override;
    HRESULT OnLink(BSTR link) override;
    HRESULT FillContextMenu(BSTR, VeskCore::IMenu*) override { return S_OK; }

    HRESULT MakeClipboardContentText(BSTR* text) override;
    HRESULT MakeClipboardContentHTML(BSTR* html) override;

private:
    std::wstring MakeHtml() override;

    HRESULT ShowPart(std::optional<std::uint32_t> linkId) const;
    void ShowWithLine(std::uint32_t route) const;
    void AddPartsToMap() const;
    /// The map's path, emptied of all but its ends.
    std::shared_ptr<PublicTransportRoutePath> ResetPath() const;

    Trip m_trip;
    bool m_isFirst;
    bool m_showOnAttach;
};
