#include "map/ui/markers/LoadRasterMarkers.h"

#include "city/City.h"
#include "core/text/Conversion.h"
#include "map/engine/device/JQRaster.h"
#include "map/engine/device/RasterIconTable.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/RasterLayer.h"
#include "map/ui/markers/RasterMarkerList.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"

using HtmlUi::ZipArchivePathAdapter;

namespace {

std::shared_ptr<jqMap::JQRaster> ReadPicture(const ZipArchivePathAdapter& folder, const std::wstring& path) {
    const std::string bytes = folder.Read(path);
    return std::make_shared<jqMap::JQRaster>(bytes.data(), static_cast<int>(bytes.size()));
}

void LoadLayerMarkers(const ZipArchivePathAdapter& folder, const jqMap::IJQMapLayer& layer) {
    const auto* rasterLayer = dynamic_cast<const jqMap::RasterLayer*>(&layer);
    if (!rasterLayer)
        return;

    const std::string name = rasterLayer->GetImageName();
    const RasterMarkerList list = RasterMarkerList::Parse(folder.ReadWideText(AnsiToWide(name)));
    for (const RasterMarkerEntry& entry : list.entries)
        layer.GetProject().GetRasterIcons().Add(name, entry.threshold, ReadPicture(folder, entry.normal),
                                                ReadPicture(folder, entry.alternate));

    for (const auto& subLayer : layer.GetSubLayers())
        LoadLayerMarkers(folder, *subLayer);
}

} // namespace

void LoadRasterMarkers(City& city) {
    const auto folder = HtmlUi::GetResourceArchive().GetAdapter(L"RasterMarkers/", &city);
    for (const auto& layer : city.GetMapProject().GetLayers())
        LoadLayerMarkers(*folder, *layer);
}
