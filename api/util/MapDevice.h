#pragma once

#include "api/idl/Map.h"
#include "api/idl/Rasters.h"
#include "platform/drawing/context/LentContext.h"
#include "platform/objects/ComPtr.h"

// The map engine's devices as objects of the API.

class MapDeviceComObject;

namespace jqMap {
class IJQDevice;
}

namespace VeskUtil {

namespace Private {

struct IMapDeviceInternal : VeskCore::IMapDevice {
    static constexpr IID kIid{0x08613A07, 0xA98B, 0x4F87, {0x9F, 0xC7, 0xEF, 0x5B, 0x8B, 0x68, 0xD2, 0xD2}};
    using Base = IMapDevice;

    /// Null once it has gone.
    virtual jqMap::IJQDevice* GetDevice() const = 0;
};

} // namespace Private

/// All members but the type, answered from GetDevice; E_FAIL while that is null.
class MapDeviceImpl : public Private::IMapDeviceInternal {
public:
    HRESULT get_SafeDC(HDC* dc) override;
    HRESULT get_DeviceRect(VeskCore::IDevRect** rect) override;
    HRESULT get_Scale(LONG* scale) override;
    HRESULT MapToDevice(VeskCore::IMapPoint* point, VeskCore::IDevPoint** result) override;
    HRESULT DeviceToMap(VeskCore::IDevPoint* point, VeskCore::IMapPoint** result) override;
    HRESULT MapToDeviceMeasure(double length, LONG* pixels) override;
    HRESULT DeviceToMapMeasure(LONG pixels, double* length) override;
};

/// The device behind the object; null for null, for a plug-in's own object, and when the device has gone.
jqMap::IJQDevice* ReadMapDevice(VeskCore::IMapDevice* device);

/// A device's object for one call of a plug-in, with its canvas (Platform::LentContext). If the plug-in keeps it, it
/// answers E_FAIL once the loan has ended.
class LentMapDevice {
public:
    LentMapDevice(jqMap::IJQDevice& device, VeskCore::DeviceType type);
    LentMapDevice(const LentMapDevice&) = delete;
    LentMapDevice& operator=(const LentMapDevice&) = delete;
    ~LentMapDevice();

    VeskCore::IMapDevice* Get() const;

private:
    const Platform::LentContext m_canvas;
    const ComPtr<MapDeviceComObject> m_object;
};

} // namespace VeskUtil
