#pragma once

#include "directory/transport/trip/IHTMLRoutePartController.h"
#include "map/engine/geometry/GeoPoint.h"

#include <vector>

class City;

/// The start of a way, or its end.
class TerminalPoint final : public IHTMLRoutePartController {
public:
    enum Kind { kStart, kEnd };

    TerminalPoint(Kind kind, jqMap::tagGeoPoint point, std::wstring title, std::uint32_t linkId)
        : m_kind(kind), m_point(point), m_title(std::move(title)), m_linkId(linkId) {}

    void WriteHtml(std::wstring& out, bool expanded, RoutePartOutput output) const override;
    bool SelectOnMap(std::uint32_t linkId, PublicTransportRoutePath& path) const override;
    void FocusOnMap(MapView& map, PublicTransportRoutePath& path) const override;

private:
    Kind m_kind;
    jqMap::tagGeoPoint m_point;
    std::wstring m_title;
    std::uint32_t m_linkId;
};

/// A station at which the traveller gets on or off, or to which a walk leads.
class Station final : public IHTMLRoutePartController {
public:
    enum class Kind {
        FirstBoarding,
        FirstWalk,
        Transfer,       ///< from one ride to the next
        TransferOnFoot, ///< from a ride to a walk
        WalkedTo,
        LastAlighting,
        LastWalkedTo,
    };

    /// The callout opens at `stop`, one of the station's stop points.
    Station(City& city, Kind kind, std::uint32_t station, std::uint32_t stop, std::uint32_t linkId);

    const std::wstring& GetName() const { return m_name; }
    /// What tells it from another station of the trip with the same name.
    void AddSurroundings(const std::wstring& text) { m_name += L" (" + text + L")"; }

    void WriteHtml(std::wstring& out, bool expanded, RoutePartOutput output) const override;
    bool SelectOnMap(std::uint32_t linkId, PublicTransportRoutePath& path) const override;
    void FocusOnMap(MapView& map, PublicTransportRoutePath& path) const override;

private:
    City& m_city;
    std::wstring m_label;
    std::wstring m_name;
    std::vector<std::uint32_t> m_stops;
    std::uint32_t m_stop;
    std::uint32_t m_linkId;
};

/// The station's rows of "ctr_st_stop".
std::vector<std::uint32_t> GetStopsOfStation(City& city, std::uint32_t station);
