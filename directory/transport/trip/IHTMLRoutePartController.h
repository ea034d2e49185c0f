#pragma once

#include <cstdint>
#include <string>
#include <string_view>

class MapView;
class PublicTransportRoutePath;

/// The view's HTML is printed too.
enum class RoutePartOutput { View, ClipboardHtml, ClipboardText };

/// The links of a way's card are this prefix and a number, which the card and its parts draw from one count.
constexpr std::wstring_view kRoutePartLink = L"vesk_showroute_part:";

class LinkIds {
public:
    static constexpr std::uint32_t kWholeWay = 0;

    std::uint32_t Next() { return ++m_last; }

private:
    std::uint32_t m_last = kWholeWay;
};

/// A piece of a way by public transport: an end, a station, or a ride.
class IHTMLRoutePartController {
public:
    virtual ~IHTMLRoutePartController() = default;

    virtual void WriteHtml(std::wstring& out, bool expanded, RoutePartOutput output) const = 0;
    /// Adds its stretches and stops, if it has any.
    virtual void AddToRoutePath(PublicTransportRoutePath&) const {}

    /// Highlights what the link stands for. False for a link that is not its own.
    virtual bool SelectOnMap(std::uint32_t linkId, PublicTransportRoutePath& path) const = 0;
    /// Brings that into view, once the whole way is on the path that the map shows.
    virtual void FocusOnMap(MapView& map, PublicTransportRoutePath& path) const = 0;
};
