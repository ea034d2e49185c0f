#include "api/map/selection/SelectionCOMObject.h"

#include "api/rows/Features.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "map/engine/project/SelectionSetImpl.h"
#include "map/ui/MapView.h"

using namespace VeskCore;
using jqMap::SelectionImpl;
using VeskHidden::IFeaturePriv;

namespace {

/// Refuses what is no row. None for a feature that is not of the program's making.
std::optional<SelectionImpl::Key> KeyOf(IFeature* feature) {
    const auto row = QueryAs<IDataRow>(feature);
    RequireArgument(row);
    const auto own = row.As<IFeaturePriv>();
    if (!own)
        return std::nullopt;
    return SelectionImpl::Key(Ask(own, &IFeaturePriv::get_LayerId), Ask(row, &IDataRow::get_Index));
}

/// Whenever the map is painted next; a plug-in that wants it at once asks the map.
void ShowAtNextPaint(BaseViewThreadContext& context) {
    context.GetMapView().GetView().SetDirty();
}

} // namespace

HRESULT SelectionCOMObject::get_Color(OLE_COLOR* colour) {
    return ApiResult(colour, [&] { return GetContent().GetColor(); });
}

HRESULT SelectionCOMObject::put_Color(OLE_COLOR colour) {
    return ApiCall([&] {
        GetContent().SetColor(colour);
        ShowAtNextPaint(m_context);
    });
}

HRESULT SelectionCOMObject::get_Count(LONG* count) {
    return ApiResult(count, [&] { return GetContent().GetItemCount(); });
}

HRESULT SelectionCOMObject::get_Feature(LONG index, IFeature** feature) {
    return ApiResult(feature, [&] {
        const auto key = GetContent().GetItem(index);
        return key ? CreateMapFeature(m_context.GetCOMDatabase(), key->first, key->second) : nullptr;
    });
}

HRESULT SelectionCOMObject::AddFeature(IFeature* feature) {
    return ApiCall([&] {
        GetContent();
        const auto key = KeyOf(feature);
        if (!key)
            return S_FALSE;
        GetContent().AddItem(key->first, key->second);
        ShowAtNextPaint(m_context);
        return S_OK;
    });
}

HRESULT SelectionCOMObject::RemoveFeature(IFeature* feature) {
    return ApiCall([&] {
        GetContent();
        if (const auto key = KeyOf(feature))
            GetContent().Remove(key->first, key->second);
        ShowAtNextPaint(m_context);
    });
}

HRESULT SelectionCOMObject::RemoveAllFeatures() {
    return ApiCall([&] {
        GetContent().Clear();
        ShowAtNextPaint(m_context);
    });
}

ComPtr<SelectionCOMObject> CreateSelectionCOMObject(BaseViewThreadContext& context, SelectionImpl& selection) {
    auto object = MakeObject<SelectionCOMObject>(context);
    object->Attach(&selection);
    return object;
}
