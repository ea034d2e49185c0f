#pragma once

#include "map/engine/project/IJQMapLayer.h"

#include <span>

namespace jqMap {

struct FoundObject {
    int layerId;
    std::uint32_t objectId;
    bool operator==(const FoundObject&) const = default;
};

/// Fills the caller's array with the objects found, while places remain.
class LegacyIdentifyCallback final : public IIdentifyCallback {
public:
    explicit LegacyIdentifyCallback(std::span<FoundObject> places) : m_places(places) {}

    bool OnObject(const GeoObject& object) override;
    int GetCount() const { return static_cast<int>(m_count); }
    bool HasRoom() const { return m_count < m_places.size(); }

private:
    std::span<FoundObject> m_places;
    std::size_t m_count = 0;
};

/// Keeps the object that hides the others.
class TopmostIdentifyCallback final : public IIdentifyCallback {
public:
    bool OnObject(const GeoObject& object) override {
        m_object = &object;
        return true;
    }
    const GeoObject* GetObject() const { return m_object; }

private:
    const GeoObject* m_object = nullptr;
};

/// The number of objects written.
int IdentifyAtPoint(IJQMapProject& project, IJQDevice& device, const tagGeoPoint& point, double tolerance,
                    std::span<FoundObject> found);

/// Writes from the first index on. The number written, or -1 when the layer ended the search with places left.
int IdentifyAtPointInLayer(IJQMapLayer& layer, IJQDevice& device, const tagGeoPoint& point, double tolerance,
                           std::span<FoundObject> found, std::size_t firstIndex);

} // namespace jqMap
