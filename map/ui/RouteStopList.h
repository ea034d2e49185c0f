#pragma once

#include "api/idl/Database.h"
#include "map/engine/geometry/GeoPoint.h"
#include "platform/objects/ComPtr.h"

#include <string>
#include <vector>

class City;
class LocationResolver;

namespace VeskCore {
struct ICriteriaSet;
}

/// A point of the route, with as much as is known of it.
struct RouteStopEntry {
    bool HasPoint() const { return point.x != jqMap::kNoCoordinate && point.y != jqMap::kNoCoordinate; }
    bool IsEmpty() const { return !HasPoint() && !feature && stationId == 0; }
    /// It has only the text that the user typed for it, and that names no place of the city.
    bool IsUnfound() const { return IsEmpty() && !name.empty(); }

    jqMap::tagGeoPoint point{jqMap::kNoCoordinate, jqMap::kNoCoordinate};
    ComPtr<VeskCore::IFeature> feature{};
    std::uint32_t stationId = 0;
    /// Both are plain text: the name stands in the fields, the title in captions.
    std::wstring name{};
    std::wstring title{};
    /// The tag of the car router's point.
    std::uint32_t stopId = 0;
};

class IRouteSettingsStopsChangeListener {
public:
    virtual ~IRouteSettingsStopsChangeListener() = default;
    virtual void OnStopsChanged() = 0;
};

/// What the user has chosen for the route search of a view: the points from start to finish, the kind of transport and
/// the options of a car route. There are always two entries or more, which may be empty. For the UI thread.
///
/// Where an index is "resolved", -1 is the last entry. Every change of the points or the transport type tells the
/// listeners; none of them searches.
class RouteStopList {
public:
    /// The transport type of public transport. Any other is the code of a row of "route_tr_type".
    static constexpr const wchar_t* kPublicTransport = L"transport";
    static constexpr int kShortestRoute = 0;
    static constexpr int kFastestRoute = 1;

    /// A link that repeats the search with another kind of transport. Both are plain text.
    struct SearchAlternate {
        /// kSearchAlternateLink and a transport type.
        std::wstring link;
        std::wstring word;
    };

    static constexpr std::wstring_view kSearchAlternateLink = L"search_alternate:";

    RouteStopList(City& city, LocationResolver& places);

    int GetCount() const { return static_cast<int>(m_entries.size()); }
    bool IsValidIndex(int index) const { return index >= -1 && index < GetCount(); }
    /// Throws std::out_of_range.
    const RouteStopEntry& GetEntry(int index) const { return m_entries.at(index); }
    /// The name of the resolved entry; empty when there is none.
    std::wstring GetStopTitle(int index) const;
    /// Also beyond the entries.
    bool IsStopEmpty(int index) const;
    bool IsEmpty() const;

    /// The ends of the search. For a car they are the outermost entries that are filled, or were to be. For public
    /// transport they stay where they were when it was chosen, until entries are added or removed.
    int GetStartIndex() const;
    int GetFinishIndex() const;
    /// Whether both ends are there.
    bool IsReady() const;

    // The location resolver fills in what a new point lacks, and a stop id of 0 is replaced by one never used before.

    void SetStart(RouteStopEntry entry);
    void SetFinish(RouteStopEntry entry);
    /// Before the last entry.
    void InsertStop(RouteStopEntry entry);
    /// As the new finish.
    void AppendStop(RouteStopEntry entry);
    /// Throws std::out_of_range when the index does not resolve; the next three answer false.
    void SetStopPoint(int index, jqMap::tagGeoPoint point, const std::wstring& name, const std::wstring& title);
    bool SetStopFeature(int index, const ComPtr<VeskCore::IFeature>& feature, std::uint32_t stationId,
                        const std::wstring& name);
    /// The text that was not found, if there is one, stays in the entry.
    bool ClearStop(int index, const std::wstring& unfoundText = {});
    /// One of only two entries is emptied instead.
    bool RemoveStop(int index);
    bool SwapStops(int index, int offset);
    /// Drops the empty entries too. False unless the list is ready.
    bool Reverse();
    void Clear();

    const std::wstring& GetTransportType() const { return m_transportType; }
    bool IsPublicTransport() const { return m_transportType == kPublicTransport; }
    /// A type that the city lacks is replaced by one that it has.
    void SetTransportType(const std::wstring& type);
    /// To the car type that was chosen last, or else the city's first.
    void ResetToCarType();

    int GetRouteCriterion() const { return m_routeCriterion; }
    void SetRouteCriterion(int criterion) { m_routeCriterion = criterion; }
    /// An automation date; 0 is the moment of the search.
    double GetRoadStateTime() const { return m_roadStateTime; }
    void SetRoadStateTime(double time) { m_roadStateTime = time; }

    /// Plain text that begins with a small letter.
    std::wstring GetTransportCaption() const;
    /// These three are criteria XML. The caption of an end without a title is empty.
    std::wstring GetStartCaption() const;
    std::wstring GetFinishCaption() const;
    std::wstring GetDescription() const;

    /// The kinds of transport that the city has, but for those types. None without a road network.
    std::vector<SearchAlternate> GetSearchAlternates(const std::vector<std::wstring>& excludedTypes) const;
    /// The same as HTML links between commas. The style may be empty.
    std::wstring MakeSearchAlternateLinks(const std::vector<std::wstring>& excludedTypes,
                                          const std::wstring& style) const;

    /// Both answer false after a failure, and leave in the set what they have written by then.
    bool WriteCriteria(const ComPtr<VeskCore::ICriteriaSet>& criteria) const;
    bool MakeSearchCriteria(const ComPtr<VeskCore::ICriteriaSet>& criteria, std::wstring& caption,
                            std::wstring& description) const;

    /// Listeners may come and go during a notification.
    void AddListener(IRouteSettingsStopsChangeListener* listener);
    void RemoveListener(IRouteSettingsStopsChangeListener* listener);
    /// It misses the next notification.
    void MuteListenerOnce(IRouteSettingsStopsChangeListener* listener);

private:
    struct Listener {
        IRouteSettingsStopsChangeListener* object;
        bool muted = false;
    };

    struct Ends {
        int start;
        int finish;
    };

    int Resolve(int index) const;
    RouteStopEntry Complete(RouteStopEntry entry);
    Ends FindEnds() const;
    Ends GetEnds() const { return IsPublicTransport() ? m_publicTransportEnds : FindEnds(); }
    void OnCountChanged();
    void TakeTransportType(std::wstring type);
    void PrepareRoutes() const;
    void Notify();

    City& m_city;
    LocationResolver& m_places;
    std::vector<RouteStopEntry> m_entries;
    std::vector<Listener> m_listeners;
    std::wstring m_transportType = kPublicTransport;
    std::wstring m_lastCarType;
    int m_routeCriterion = kFastestRoute;
    double m_roadStateTime = 0;
    Ends m_publicTransportEnds{0, 1};
    std::uint32_t m_lastStopId = 0;
};
