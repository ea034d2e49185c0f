#include "api/map/MapCOMObject.h"

#include "api/map/JQWrpPluginLayer.h"
#include "api/map/layers/LayerCOMObject.h"
#include "api/map/layers/LayerObjects.h"
#include "api/map/layers/MapInfoLayerCOMObject.h"
#include "api/util/PlacementCodes.h"
#include "core/text/Conversion.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"
#include "map/ui/layers/LayerKeys.h"
#include "map/ui/marks/VeskMapInfoLayer.h"
#include "platform/objects/Additions.h"

// The map object as the collection of its layers.

using namespace VeskCore;
using jqMap::IJQMapLayer;
using VeskUtil::PlacementCodeLess;

namespace {

/// Of a layer that was added.
void TakeOutOfProject(IJQMapLayer& layer, jqMap::JQMapProjectImpl& project) {
    std::unique_ptr<IJQMapLayer> removed = project.RemoveLayer(layer);
    if (auto* wrapper = dynamic_cast<JQWrpPluginLayer*>(&layer)) {
        wrapper->RemoveLegendItem();
        wrapper->Retire(std::move(removed));
    }
}

} // namespace

ComPtr<ILayer> MapCOMObject::GetLayerObject(IJQMapLayer* layer) {
    BaseViewThreadContext& context = GetContent().GetContext();
    if (!layer)
        return nullptr;

    IJQMapLayer& representative = RepresentativeLayer(*layer);
    if (const LayerEntry* known = m_layers->Find<LayerObjects::kByLayer>(&representative))
        return known->object;

    const ComPtr<ILayer> object = CreateLayerObject(context, representative);
    m_layers->insert({.object = object, .tag = ProjectLayerTag(representative), .layer = &representative});
    return object;
}

IJQMapLayer* MapCOMObject::FindMapLayer(IUnknown* object) const {
    const auto identity = QueryAs<IUnknown>(object);
    const LayerEntry* found = m_layers->Find<LayerObjects::kByIdentity>(identity.Get());
    return found ? found->layer : nullptr;
}

ComPtr<ILayer> MapCOMObject::FindCachedLayer(std::wstring_view tag) const {
    const LayerEntry* found = m_layers->Find<LayerObjects::kByTag>(tag);
    return found ? found->object : nullptr;
}

void MapCOMObject::RegisterLayer(std::unique_ptr<IJQMapLayer> layer, LayerEntry entry) {
    if (FindCachedLayer(entry.tag))
        throw Tesvil::exception("duplicate layer tag \"" + WideToAnsi(entry.tag) + '"');

    // The added layers stand above the city's own, in the order of their codes.
    jqMap::JQMapProjectImpl& project = GetContent().GetProject();
    const auto codeOf = [this](const auto& layer) {
        const LayerEntry* known = m_layers->Find<LayerObjects::kByLayer>(layer.get());
        return known && known->added ? std::wstring_view(known->placementCode) : std::wstring_view();
    };
    const auto isAbove = [&](const auto& other) { return PlacementCodeLess(entry.placementCode, codeOf(other)); };
    auto next = std::ranges::partition_point(project.GetLayers(), std::not_fn(isAbove));
    // "A:10" is equal to "A:10:1" and "A:10:2". So there may be others above the new layer under those that equal it.
    auto first = next;
    while (first != project.GetLayers().begin() && !PlacementCodeLess(codeOf(first[-1]), entry.placementCode))
        --first;
    next = std::find_if(first, next, isAbove);

    entry.added = true;
    const IJQMapLayer* before = next == project.GetLayers().end() ? nullptr : next->get();
    entry.layer = &project.InsertLayer(std::move(layer), before);
    m_layers->insert(std::move(entry));
}

ComPtr<ILayer> MapCOMObject::ProvideMapInfoLayer(IJQMapLayer& baseLayer) {
    if (auto object = FindCachedLayer(MapInfoLayerTag(baseLayer)))
        return object;

    auto layer = std::make_unique<VeskMapInfoLayer>(GetContent(), baseLayer);
    const LayerEntry entry{layer->GetApiObject().GetWrapper(), layer->GetTag(), layer->GetPlacementCode()};
    RegisterLayer(std::move(layer), entry);
    return entry.object;
}

void MapCOMObject::DetachLayers(MapView& map) {
    for (const LayerEntry& entry : std::exchange(*m_layers, {})) {
        if (entry.added)
            TakeOutOfProject(*entry.layer, map.GetProject());
        else
            static_cast<LayerCOMObject&>(*entry.object.Get()).Detach();
    }
}

HRESULT MapCOMObject::GetLayerById(LONG id, ILayer** layer) {
    return ApiResult(layer, [&] { return FalseIfNull(GetLayerObject(GetContent().GetProject().GetLayerById(id))); });
}

HRESULT MapCOMObject::AddLayer(ILayer* layer) {
    return ApiCall([&] {
        MapView& map = GetContent();
        RequireArgument(layer);
        // A second wrapper would take the first one's line in the legend with it.
        if (FindMapLayer(layer))
            throw Tesvil::exception("the layer has been added already");

        auto wrapper = std::make_unique<JQWrpPluginLayer>(layer, map);
        const LayerEntry entry{wrapper->GetPluginLayer(), wrapper->GetTag(), wrapper->TakePlacementCode()};
        if (!IsPluginLayerTagAllowed(entry.tag))
            throw Tesvil::exception("no added layer may have the tag \"" + WideToAnsi(entry.tag) + '"');
        if (!IsPluginLayerPlacement(entry.placementCode))
            throw Tesvil::exception("no added layer may stand at \"" + WideToAnsi(entry.placementCode) + '"');

        const auto add = [&] {
            wrapper->CreateLegendItem();
            RegisterLayer(std::move(wrapper), entry);
        };
        Platform::AddForCaller(*this, layer, add, [this, layer] { RemoveLayer(layer); });
        map.RefreshMap();
    });
}

HRESULT MapCOMObject::RemoveLayer(ILayer* layer) {
    return ApiCall([&] {
        MapView& map = GetContent();
        RequireArgument(layer);
        IJQMapLayer* found = FindMapLayer(layer);
        if (!dynamic_cast<JQWrpPluginLayer*>(found))
            return found ? E_FAIL : S_FALSE;

        m_layers->erase(found);
        TakeOutOfProject(*found, map.GetProject());
        Platform::NoteRemoval(*this, layer);
        map.RefreshMap();
        return S_OK;
    });
}

HRESULT MapCOMObject::FindLayer(BSTR tag, ILayer** layer) {
    if (!layer && !IsAttached())
        return E_FAIL;
    return ApiResult(layer, [&] {
        const jqMap::IJQMapProject& project = GetContent().GetProject();
        const std::wstring_view name = RequireText(tag);
        if (!IsProjectLayerTag(name))
            return FalseIfNull(FindCachedLayer(name));
        return FalseIfNull(GetLayerObject(project.GetLayerByName(ProjectLayerNameFromTag(name), false)));
    });
}

HRESULT MapCOMObject::get_MapInfoLayer(IVeskLayer* layer, IMapInfoLayer** infoLayer) {
    if (!infoLayer && !IsAttached())
        return E_FAIL;
    return ApiResult(infoLayer, [&] {
        GetContent();
        IJQMapLayer* baseLayer = FindMapLayer(layer);
        RequireArgument(baseLayer);
        if (baseLayer->GetCode() != MapView::m_cstrLayNameHouse)
            RefuseCall(E_FAIL);
        return ProvideMapInfoLayer(*baseLayer).As<IMapInfoLayer>();
    });
}
