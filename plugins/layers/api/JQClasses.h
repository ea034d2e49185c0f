#pragma once

#include "api/idl/Geometry.h"
#include "plugins/shared/api/Implementor.h"
#include "plugins/shared/api/MapRecords.h"

#include <span>

// The plug-in's side of the program's plug-in API, on what plugins/shared/api/Implementor.h tells.
//
// A handler's last parameter, when it is a reference, is a value that the handler may change. The program never learns
// of an exception in a handler: it gets the answer that it would have got without the handler.

namespace LumoLayer {

class TJQImplementor : public Implementor {
public:
    /// Takes over the settings and handlers of an object of the same class.
    virtual void Assign(const TJQImplementor& source);
    void ClearEvents() override { OnReleased = nullptr; }
    /// Leaves OnReleased.
    void Abandon() override;

    /// The plug-in's own.
    std::wstring ID;
    /// Nobody holds the object any more. It is still whole, but must not be kept.
    std::function<void(TJQImplementor&)> OnReleased;

protected:
    ~TJQImplementor() override = default;
    void BeforeDestruction() noexcept override;
};

/// For Assign: takes over one part of the source's members, if it has that part.
template <class Settings>
void TakeSettings(Settings& target, const TJQImplementor& source) {
    if (const auto* settings = dynamic_cast<const Settings*>(&source))
        target = *settings;
}

/// Calls a handler for the program.
template <class... Parameters, class... Arguments>
void Notify(const std::function<void(Parameters...)>& handler, Arguments&&... arguments) {
    ApiCall([&] { Fire(handler, std::forward<Arguments>(arguments)...); });
}

/// What a handler makes of the value, which it gets as its last parameter.
template <class Value, class... Parameters, class... Arguments>
Value Adjusted(Value value, const std::function<void(Parameters...)>& handler, Arguments&&... arguments) {
    Value changed = value;
    const HRESULT result = ApiCall([&] { Fire(handler, std::forward<Arguments>(arguments)..., changed); });
    return SUCCEEDED(result) ? changed : value;
}

/// Where the program keeps an implementor, with the calls that add and remove it.
template <class Collection, auto kAdd, auto kRemove>
class Registration {
public:
    /// Takes it away from its former place first. E_INVALIDARG without a new one, else the program's result.
    template <class Item>
    HRESULT Add(const ComPtr<Collection>& collection, Item* item) {
        if (!collection)
            return E_INVALIDARG;
        Remove(item);
        const HRESULT result = (collection.Get()->*kAdd)(item);
        if (SUCCEEDED(result))
            m_collection = collection;
        return result;
    }

    template <class Item>
    void Remove(Item* item) {
        if (const ComPtr<Collection> collection = std::exchange(m_collection, nullptr))
            (collection.Get()->*kRemove)(item);
    }

    /// Null while the item isn't registered.
    const ComPtr<Collection>& Get() const { return m_collection; }

private:
    ComPtr<Collection> m_collection;
};

/// The left and the upper edge belong to the rectangle, the others don't.
constexpr bool PointInRect(const TMapPointRec& point, const TMapRectRec& rect) {
    return point.X >= rect.MinX && point.Y >= rect.MinY && point.X < rect.MaxX && point.Y < rect.MaxY;
}

constexpr TMapRectRec BoundsOfPoints(std::span<const TMapPointRec> points) {
    return MapRectOfPoints(points);
}

/// Moves each edge outwards by half of that part of the size; the far ones a little more, as they move last.
void InflateRect(TMapRectRec& rect, double ratio);

/// Whether two objects of the program stand for the same record, or both for none.
bool SameDataRow(const ComPtr<IUnknown>& a, const ComPtr<IUnknown>& b);

} // namespace LumoLayer
