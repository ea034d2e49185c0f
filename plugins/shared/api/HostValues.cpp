#include "plugins/shared/api/HostValues.h"

#include "platform/objects/ComError.h"
#include "platform/objects/SafeArray.h"

using namespace VeskCore;

namespace {

Variant ByteArray(std::string_view bytes) {
    Variant array;
    array.parray = SafeArrayCreateVector(VT_UI1, 0, static_cast<ULONG>(bytes.size()));
    if (!array.parray)
        throw std::bad_alloc();
    array.vt = VT_ARRAY | VT_UI1;
    void* data = nullptr;
    ThrowIfFailed(SafeArrayAccessData(array.parray, &data));
    std::ranges::copy(bytes, static_cast<char*>(data));
    return array;
}

} // namespace

std::wstring TextForHost(std::wstring text) {
    return text.empty() ? std::wstring(1, L'\0') : text;
}

ComPtr<IRaster> RasterFromBytes(IVeskObjectFactory* factory, std::string_view file) {
    ComPtr<IRaster> raster;
    ThrowIfFailed(factory->CreateRasterFromMemory(ByteArray(file).parray, raster.Receive()));
    return raster;
}

ComPtr<IRasterBag> RasterBagFromBytes(IVeskObjectFactory2* factory, std::string_view file) {
    ComPtr<IRasterBag> bag;
    ThrowIfFailed(factory->CreateRasterBagFromMemory(ByteArray(file).parray, bag.Receive()));
    return bag;
}

ComPtr<IMapInfoLayer> BuildingsInfoLayer(ILayerCollection* layers) {
    ComPtr<ILayer> layer;
    ThrowIfFailed(layers->FindLayer(Bstr(L"Vesk_Map_UMLRHOUS").Get(), layer.Receive()));
    const auto buildings = layer.As<IVeskLayer>();
    ComPtr<IMapInfoLayer> infoLayer;
    if (buildings)
        ThrowIfFailed(layers->get_MapInfoLayer(buildings.Get(), infoLayer.Receive()));
    return infoLayer;
}
