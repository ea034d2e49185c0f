#include "api/map/layers/LayerCOMObject.h"

#include "api/rows/VeskCOMDatabase.h"
#include "api/util/rasters/Rasters.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "map/engine/data/MapText.h"
#include "map/engine/project/RasterLayer.h"
#include "map/ui/layers/LayerKeys.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"

using namespace VeskCore;
using jqMap::IJQMapLayer;

namespace {

ComPtr<IRaster> LoadLegendIcon(City& city, const IJQMapLayer& layer) try {
    const auto* markers = dynamic_cast<const jqMap::RasterLayer*>(&layer);
    if (!markers || layer.GetParent() || !markers->HasLegendIcon())
        return nullptr;

    const auto root = HtmlUi::GetResourceArchive().GetAdapter(L"", &city);
    const std::string file = root->Read(AnsiToWide(markers->GetLegendIconPath()));
    if (file.empty())
        return nullptr;
    return VeskUtil::CreateRasterFromMemory({reinterpret_cast<const BYTE*>(file.data()), file.size()});
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"MapView")
        << "can't read the icon of " << layer.GetCode() << ": " << error.what();
    return nullptr;
}

} // namespace

ComPtr<LayerCOMObject> CreateLayerObject(BaseViewThreadContext& context, IJQMapLayer& layer) {
    auto object = MakeObject<LayerCOMObject>(context);
    object->Attach(&layer);
    object->Set(ProjectLayerTag(layer), jqMap::FromMapText(layer.GetName()), {},
                LoadLegendIcon(context.GetCity(), layer));
    return object;
}

bool LayerCOMObject::IsVisible() const {
    return GetContent().IsVisible(false) != IJQMapLayer::kHidden;
}

HRESULT LayerCOMObject::get_VisibleState(VARIANT_BOOL* visible) {
    return ApiResult(visible, [&] { return IsVisible(); });
}

HRESULT LayerCOMObject::put_VisibleState(VARIANT_BOOL visible) {
    return ApiCall([&] { return IsVisible() == (visible != VARIANT_FALSE) ? S_OK : S_FALSE; });
}

HRESULT LayerCOMObject::CheckVisible(LONG scale, DeviceType type, VARIANT_BOOL* visible) {
    return ApiResult(visible, [&] {
        const IJQMapLayer& layer = GetContent();
        RequireArgument(type >= DeviceTypeWindow && type <= DeviceTypePrinter);
        return layer.IsVisibleAtScale(scale);
    });
}

HRESULT LayerCOMObject::get_Table(ITable** table) {
    return ApiResult(table, [&] {
        const std::string& tag = GetContent().GetCode();
        return FalseIfNull(m_context.GetCOMDatabase().GetLayerTable(tag));
    });
}

HRESULT LayerCOMObject::get_PlacementCode(BSTR* code) {
    return ApiResult(code, EmptyPlacement);
}
