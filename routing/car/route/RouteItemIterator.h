#pragma once

#include "routing/car/route/IRoute.h"

namespace VeskRouting {

/// A place in a route, which must outlive it.
class RouteItemIterator {
public:
    RouteItemIterator(const IRoute& route, int index) : m_route(&route), m_index(index) {}

    const RouteItemPtr& operator*() const { return m_route->GetItem(m_index); }
    const IRouteItem* operator->() const { return (**this).get(); }
    RouteItemIterator operator+(int items) const { return {*m_route, m_index + items}; }
    RouteItemIterator operator-(int items) const { return {*m_route, m_index - items}; }
    RouteItemIterator& operator++() { return *this = *this + 1; }
    bool operator==(const RouteItemIterator&) const = default;

private:
    const IRoute* m_route;
    int m_index;
};

/// Both throw Tesvil::exception for null.
RouteItemIterator RouteBegin(const RoutePtr& route);
RouteItemIterator RouteEnd(const RoutePtr& route);

/// Walks the items of one class within a stretch of a route: those for which the test holds.
template <class Item, bool (*Test)(RouteItemIterator)>
class ItemKindIterator {
public:
    /// Stands on the first such item, or at the end.
    ItemKindIterator(RouteItemIterator first, RouteItemIterator end) : m_current(first), m_end(end) {
        while (m_current != m_end && !Test(m_current))
            ++m_current;
    }

    RouteItemIterator Position() const { return m_current; }
    /// Null at the end of the stretch.
    const Item* Get() const { return m_current == m_end ? nullptr : static_cast<const Item*>((*m_current).get()); }
    const Item& operator*() const { return *Get(); }
    const Item* operator->() const { return Get(); }

    ItemKindIterator Next() const { return m_current == m_end ? *this : ItemKindIterator(m_current + 1, m_end); }
    /// There must be such an item before this one.
    ItemKindIterator Previous() const {
        RouteItemIterator before = m_current - 1;
        while (!Test(before))
            before = before - 1;
        return {before, m_end};
    }
    ItemKindIterator& operator++() { return *this = Next(); }
    bool operator==(const ItemKindIterator& other) const { return m_current == other.m_current; }

private:
    RouteItemIterator m_current;
    RouteItemIterator m_end;
};

template <RouteItemKind Kind>
bool IsOfKind(RouteItemIterator item) {
    return item->GetType() == Kind;
}

using SegmentIterator = ItemKindIterator<IRouteSegment, IsOfKind<kSegmentItem>>;
using StopIterator = ItemKindIterator<IRouteStop, IsOfKind<kStopItem>>;

} // namespace VeskRouting
