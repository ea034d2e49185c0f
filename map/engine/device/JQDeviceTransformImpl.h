#pragma once

#include "map/engine/device/ClipVector.h"
#include "map/engine/device/IJQDevice.h"
#include "map/engine/device/KeptGround.h"
#include "map/engine/device/Oversampling.h"
#include "map/engine/geometry/GeoMatrix.h"

#include <optional>
#include <vector>

namespace jqMap {

class IJQMapProject;

/// What a transform needs to know of its map.
struct MapSpace {
    GeoRect extent;
    int xAxis = 2; ///< 1 up, 2 right, 4 down, 8 left
    int yAxis = 1;
    double unitFactor = 0.01; ///< metres per map unit
    int startScale = 10000;

    static MapSpace Of(const IJQMapProject& project);
};

/// The rectangle shifted into the area. Along an axis on which it is no shorter, it becomes all of it.
GeoRect ShiftedInto(const GeoRect& rect, const GeoRect& area);

/// The map transform of one device. The two facets of the device must outlive it.
class JQDeviceTransformImpl final : public IJQDeviceBufferedTransformation,
                                    private IJQClipEngineDataReceiver,
                                    public GeoMatrix {
public:
    /// No view shows more detail.
    static constexpr int kNearestScale = 1400;

    /// Shows the whole extent. An x axis or unit factor that makes no sense gives way to the default.
    JQDeviceTransformImpl(const MapSpace& space, const RECT& rect, const IJQDeviceInfo& info,
                          const IJQDeviceGraphLibScale& symbolScale);
    JQDeviceTransformImpl(const JQDeviceTransformImpl&) = delete;
    JQDeviceTransformImpl& operator=(const JQDeviceTransformImpl&) = delete;

    void DeviceRectToMap(const RECT& device, GeoRect& map) const override;
    void DeviceToMap(const POINT* device, tagGeoPoint* map, std::size_t count) const override;
    void MapRectToDevice(const GeoRect& map, RECT& device) const override;
    void MapToDevice(const tagGeoPoint* map, POINT* device, std::size_t count) const override;
    double DeviceLengthToMap(double pixels) const override;
    double MapLengthToDevice(double length) const override;
    int GetScale() const override;
    void GetVisibleRect(GeoRect& visible) const override { visible = m_part.value_or(m_visible); }
    RECT& GetDeviceRect(RECT& rect) const override;

    tagGeoPoint* DeviceToMapBuffered(const POINT* points, std::size_t count) override;
    tagGeoPoint* GetMapBuffer() override { return m_mapPoints.data(); }
    std::size_t GetMapBufferCount() const override { return m_mapPoints.size(); }
    void ResetParts() override;
    POINT* SetSinglePart(const tagGeoPoint* points, std::size_t count) override;
    POINT* AppendPart(const tagGeoPoint* points, std::size_t count) override;
    int AppendClippedPolygon(const tagGeoPoint* points, std::size_t count) override;
    int AppendClippedPolyline(const tagGeoPoint* points, std::size_t count) override;
    POINT* GetDevicePoints() override { return m_devicePoints.data(); }
    std::size_t GetDevicePointCount() const override { return m_devicePointCount; }
    int* GetPartSizes() override { return m_partSizes.data(); }
    std::size_t GetPartCount() const override { return m_partSizes.size(); }

    GeoRect& ConstrainToExtent(GeoRect& result, const GeoRect& rect) const override;
    GeoRect& GetRectAroundPoint(GeoRect& result, const tagGeoPoint& center, int scale) const override;
    GeoRect& PrepareClip(GeoRect& result, const GeoRect* area = nullptr) override;

    const Oversampling& GetOversampling() const { return m_oversampling; }
    /// Neither the visible rectangle nor the scale changes.
    void SetOversampling(const Oversampling& oversampling);
    /// Keeps the scale and the map point at the top left corner.
    void SetDeviceRect(const RECT& rect);
    /// Shows all of the rectangle, centred. One that differs in size from the visible one only by rounding is a move:
    /// the scale then stays exactly as it is.
    void Fit(const GeoRect& map);
    void ShowSameAs(const JQDeviceTransformImpl& other);
    double MapUnitsPerPixel(int scale) const;

    double GetResolution() const { return m_resolution; }
    /// Among the pixels that are drawn.
    PixelOrigin GetOrigin() const;
    /// Until it is called without one, only this part of the drawn pixels counts as visible.
    void ShowOnly(const RECT* part);

private:
    struct Size {
        double x;
        double y;
    };

    int OnClippedData(const tagGeoPoint* points, std::size_t count) override;
    int AppendClipped(const tagGeoPoint* points, std::size_t count, bool closed);
    bool IsXHorizontal() const;
    Size PixelsAlongMapAxes() const;
    double PixelsPerMetre() const;
    void UpdateMatrix(double x1, double y1, double x2, double y2);

    const MapSpace m_space;
    const IJQDeviceInfo& m_info;
    const IJQDeviceGraphLibScale& m_symbolScale;
    GeoRect m_visible;
    std::optional<GeoRect> m_part;
    RECT m_deviceRect;
    double m_resolution = 1.0; ///< map units per single-size pixel
    Oversampling m_oversampling;
    double m_singleSizePixelsPerMetre = 0; ///< kept while the device reports the size that it draws

    std::vector<POINT> m_devicePoints; ///< only grows
    std::size_t m_devicePointCount = 0;
    std::vector<tagGeoPoint> m_mapPoints;
    std::vector<int> m_partSizes;
    ClipVector m_clip{*this};
};

} // namespace jqMap
