#pragma once

#include "platform/Types.h"

#include <cstddef>

namespace jqMap {

class GeoRect;
struct tagGeoPoint;

/// Converts between map units and the pixels of one device. While the device antialiases, pixels that come out are
/// those of its double-size bitmap; points that go in are always single-size, like mouse positions.
class IJQDeviceTransformation {
public:
    /// No converted coordinate lies farther from zero.
    static constexpr int kCoordinateLimit = 500000;

    virtual ~IJQDeviceTransformation() = default;

    virtual void DeviceRectToMap(const RECT& device, GeoRect& map) const = 0;
    virtual void DeviceToMap(const POINT* device, tagGeoPoint* map, std::size_t count) const = 0;
    virtual void MapRectToDevice(const GeoRect& map, RECT& device) const = 0;
    /// Two views of one scale differ by the same whole number of pixels for every point.
    virtual void MapToDevice(const tagGeoPoint* map, POINT* device, std::size_t count) const = 0;
    virtual double DeviceLengthToMap(double pixels) const = 0;
    virtual double MapLengthToDevice(double length) const = 0;

    /// The denominator: 10000 means 1:10000.
    virtual int GetScale() const = 0;
    virtual void GetVisibleRect(GeoRect& visible) const = 0;
    /// (0, 0, width, height), doubled while antialiasing.
    virtual RECT& GetDeviceRect(RECT& rect) const = 0;
};

/// Adds buffers that collect the converted parts of one shape. A pointer into a buffer is good until it changes.
class IJQDeviceBufferedTransformation : public IJQDeviceTransformation {
public:
    virtual tagGeoPoint* DeviceToMapBuffered(const POINT* points, std::size_t count) = 0;
    virtual tagGeoPoint* GetMapBuffer() = 0;
    virtual std::size_t GetMapBufferCount() const = 0;

    virtual void ResetParts() = 0;
    /// Both return the first converted point of the new part and do not clip.
    virtual POINT* SetSinglePart(const tagGeoPoint* points, std::size_t count) = 0;
    virtual POINT* AppendPart(const tagGeoPoint* points, std::size_t count) = 0;
    /// Both append at most one part, cut to the area of the last PrepareClip, and return its number of points.
    virtual int AppendClippedPolygon(const tagGeoPoint* points, std::size_t count) = 0;
    virtual int AppendClippedPolyline(const tagGeoPoint* points, std::size_t count) = 0;
    virtual POINT* GetDevicePoints() = 0;
    virtual std::size_t GetDevicePointCount() const = 0;
    virtual int* GetPartSizes() = 0;
    virtual std::size_t GetPartCount() const = 0;

    /// Shifts the rectangle into the map's extent, or cuts it to the extent where it is larger.
    virtual GeoRect& ConstrainToExtent(GeoRect& result, const GeoRect& rect) const = 0;
    /// What the device would show with that centre and scale.
    virtual GeoRect& GetRectAroundPoint(GeoRect& result, const tagGeoPoint& center, int scale) const = 0;
    /// Clips from now on 20 mm outside the device; the result is that area within the map's extent.
    virtual GeoRect& PrepareClip(GeoRect& result, const GeoRect* area = nullptr) = 0;
};

class IJQDeviceInfo {
public:
    /// (0, 0, width, height) in tenths of a millimetre, rounded to whole millimetres.
    virtual RECT& GetPhysicalRect(RECT& rect) const = 0;
    /// (0, 0, width, height), doubled while antialiasing.
    virtual RECT& GetPixelRect(RECT& rect) const = 0;

protected:
    ~IJQDeviceInfo() = default;
};

/// A symbol designed for the reference scale is enlarged by reference / scale, the scale being first held between
/// minimum and maximum. Zero means no reference, no bound, and on a map device the scale that it shows.
struct SymbolScale {
    int reference = 0;
    int maximum = 0;
    int minimum = 0;
    int scale = 0;
    bool operator==(const SymbolScale&) const = default;
};

/// For sizes that do not follow the map's scale.
inline constexpr SymbolScale kFixedSymbolScale{};

/// Turns symbol sizes, which are tenths of a millimetre, into pixels. A null scale stands for the device's own.
class IJQDeviceGraphLibScale {
public:
    virtual int ScaleLengthAtLeastOne(int length, const SymbolScale* scale = nullptr) const = 0;
    virtual int ScaleLengthNonZero(int length, const SymbolScale* scale = nullptr) const = 0;
    /// The even width of a pen that reaches so far to each side; 0 for no length.
    virtual int ScaleEvenWidth(int length, const SymbolScale* scale = nullptr) const = 0;
    /// From pixels of an ordinary screen to pixels of this device.
    virtual void ScalePointByDpi(POINT& result, const POINT& point) = 0;
    virtual int ScaleLength(int length, const SymbolScale* scale = nullptr) const = 0;
    /// A map device also turns y over: in pictures it grows upwards.
    virtual void ScalePoints(POINT* points, std::size_t count, const SymbolScale* scale = nullptr) const = 0;
    virtual void ScaleRect(POINT* corners, const SymbolScale* scale = nullptr) const = 0;
    virtual int ToDevicePixels(int tenths) const = 0;
    virtual int FromDevicePixels(int pixels) const = 0;
    virtual void SetSymbolScale(const SymbolScale& scale) = 0;
    virtual const SymbolScale* GetSymbolScale() const = 0;

protected:
    ~IJQDeviceGraphLibScale() = default;
};

class IJQDeviceGraphic {
public:
    /// May be null.
    virtual HDC GetDC() const = 0;
    /// The 32-bit pixels being drawn, lowest row first, sized as IJQDeviceInfo::GetPixelRect; or null.
    virtual void* GetBits() const = 0;
    virtual void EndDraw() = 0;

protected:
    ~IJQDeviceGraphic() = default;
};

/// What the map is drawn on. Every facet but the information may be null. For one thread at a time.
class IJQDevice {
public:
    virtual ~IJQDevice() = default;

    virtual IJQDeviceBufferedTransformation* GetTransform() = 0;
    virtual IJQDeviceInfo* GetInfo() = 0;
    virtual IJQDeviceGraphLibScale* GetGraphLibScale() = 0;
    virtual IJQDeviceGraphic* GetGraphic() = 0;
};

/// Null when the device cannot be drawn on.
inline HDC DeviceContextOf(IJQDevice& device) {
    const IJQDeviceGraphic* graphic = device.GetGraphic();
    return graphic ? graphic->GetDC() : nullptr;
}

} // namespace jqMap
