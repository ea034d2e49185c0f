#pragma once

#include "map/engine/geometry/GeoObject.h"
#include "routing/car/directions/CodeInstructions.h"
#include "routing/car/route/IRouteItem.h"

#include <ctime>
#include <functional>
#include <memory>
#include <string>

namespace VeskRouting {

/// A stop, or an instruction with the stretch of the route that follows it.
class IDirectionItem {
public:
    virtual ~IDirectionItem() = default;

    /// That of its first stop that has one.
    virtual const std::wstring& GetName() const = 0;
    /// For the user interface; the router leaves it empty.
    virtual const std::wstring& GetText() const = 0;
    virtual void SetText(std::wstring text) = 0;
    /// One line for all its segments, and a point for each stop and U-turn.
    virtual const jqMap::GeoObject& GetGeometry() const = 0;
    virtual void SetGeometry(const jqMap::GeoObject& geometry) = 0;
    virtual int GetTotal(Metric metric) const = 0;
    /// Null for a stop.
    virtual InstructionPtr GetInstruction() const = 0;
    virtual void SetInstruction(InstructionPtr instruction) = 0;
    virtual RouteItemKind GetFirstItemKind() const = 0;
    /// Throws Tesvil::exception for a segment without geometry.
    virtual void AddRouteItem(RouteItemPtr item) = 0;
    virtual int GetRouteItemCount() const = 0;
    /// Throws std::out_of_range for an index that is not below the count.
    virtual RouteItemPtr GetRouteItem(int index) const = 0;
};

using DirectionItemPtr = std::shared_ptr<IDirectionItem>;

/// A car route as it is shown. It needs neither the router nor the city file to stay valid.
class IDrivingDirection {
public:
    virtual ~IDrivingDirection() = default;

    virtual int GetCount() const = 0;
    /// Null for an index out of range.
    virtual DirectionItemPtr GetItem(int index) const = 0;
    virtual void Clear() = 0;
    virtual void AddItem(DirectionItemPtr item) = 0;
    virtual const std::tm& GetDepartureTime() const = 0;

    /// A set of numbers for the user interface.
    virtual void AddMark(int mark) = 0;
    virtual void RemoveMark(int mark) = 0;
    virtual bool HasMark(int mark) const = 0;
    virtual void ClearMarks() = 0;

    virtual void ForEach(const std::function<void(DirectionItemPtr)>& visit) const = 0;
    virtual int GetTotal(Metric metric) const = 0;
};

using DirectionsPtr = std::shared_ptr<IDrivingDirection>;

DirectionItemPtr CreateDirectionItem();
DirectionsPtr CreateDrivingDirection(const std::tm& departure);

} // namespace VeskRouting
