#include "api/util/MapDevice.h"

#include "api/util/ApiCall.h"
#include "api/util/Wrappers.h"
#include "api/util/values/Geometry.h"
#include "map/engine/device/IJQDevice.h"

using namespace VeskCore;
using jqMap::IJQDevice;

class MapDeviceComObject final : public WrapperCOMBase<IJQDevice, VeskUtil::MapDeviceImpl> {
public:
    MapDeviceComObject(IJQDevice& device, DeviceType type) : m_type(type) { Attach(&device); }

    HRESULT get_Type(DeviceType* type) override {
        return ApiResult(type, [&] {
            GetContent();
            return m_type;
        });
    }

    IJQDevice* GetDevice() const override { return IsAttached() ? &GetContent() : nullptr; }

private:
    const DeviceType m_type;
};

namespace VeskUtil {

namespace {

ComPtr<MapDeviceComObject> CreateMapDeviceObject(IJQDevice& device, DeviceType type) {
    return MakeObject<MapDeviceComObject>(device, type);
}

IJQDevice& RequireDevice(const MapDeviceImpl& object) {
    IJQDevice* device = object.GetDevice();
    if (!device || !device->GetTransform())
        RefuseCall(E_FAIL);
    return *device;
}

const jqMap::IJQDeviceTransformation& RequireTransform(const MapDeviceImpl& object) {
    return *RequireDevice(object).GetTransform();
}

} // namespace

HRESULT MapDeviceImpl::get_SafeDC(HDC* dc) {
    return ApiResult(dc, [&] { return jqMap::DeviceContextOf(RequireDevice(*this)); });
}

HRESULT MapDeviceImpl::get_DeviceRect(IDevRect** rect) {
    return ApiResult(rect, [&] {
        RECT bounds{};
        return MakeDevRect(RequireTransform(*this).GetDeviceRect(bounds));
    });
}

HRESULT MapDeviceImpl::get_Scale(LONG* scale) {
    return ApiResult(scale, [&] { return RequireTransform(*this).GetScale(); });
}

HRESULT MapDeviceImpl::MapToDevice(IMapPoint* point, IDevPoint** result) {
    return ApiResult(result, [&] {
        if (!point)
            RefuseCall(E_POINTER);
        const jqMap::tagGeoPoint place = ReadMapPoint(point);
        POINT pixel{};
        RequireTransform(*this).MapToDevice(&place, &pixel, 1);
        return MakeDevPoint(pixel);
    });
}

HRESULT MapDeviceImpl::DeviceToMap(IDevPoint* point, IMapPoint** result) {
    return ApiResult(result, [&] {
        RequireArgument(point);
        const POINT pixel = ReadDevPoint(point);
        jqMap::tagGeoPoint place{};
        RequireTransform(*this).DeviceToMap(&pixel, &place, 1);
        return MakeMapPoint(place);
    });
}

HRESULT MapDeviceImpl::MapToDeviceMeasure(double length, LONG* pixels) {
    return ApiResult(pixels, [&] { return jqMap::ToCoordinate(RequireTransform(*this).MapLengthToDevice(length)); });
}

HRESULT MapDeviceImpl::DeviceToMapMeasure(LONG pixels, double* length) {
    return ApiResult(length, [&] { return RequireTransform(*this).DeviceLengthToMap(pixels); });
}

IJQDevice* ReadMapDevice(IMapDevice* device) {
    const auto own = QueryAs<Private::IMapDeviceInternal>(device);
    return own ? own->GetDevice() : nullptr;
}

LentMapDevice::LentMapDevice(IJQDevice& device, DeviceType type)
    : m_canvas(jqMap::DeviceContextOf(device)), m_object(CreateMapDeviceObject(device, type)) {}

LentMapDevice::~LentMapDevice() {
    m_object->Detach();
}

IMapDevice* LentMapDevice::Get() const {
    return m_object.Get();
}

} // namespace VeskUtil
