#include "map/ui/layers/LayerKeys.h"

#include "api/util/PlacementCodes.h"
#include "core/text/Conversion.h"
#include "core/text/RussianCase.h"
#include "map/engine/project/IJQMapLayer.h"

using jqMap::IJQMapLayer;

namespace {

constexpr std::wstring_view kReservedTagPrefix = L"Vesk_";
constexpr std::wstring_view kProjectTagPrefix = L"Vesk_Map_";
constexpr std::wstring_view kMapInfoTagPrefix = L"Vesk_Info_";
constexpr std::wstring_view kProjectPlacementPrefix = L"0100MapVeskLayer:";
constexpr std::wstring_view kPluginPlacementBound = L"1000PluginLayer:";
constexpr std::wstring_view kMapInfoPlacementPrefix = L"9000MapInfoLayer:";

std::wstring Prefixed(std::wstring_view prefix, std::string_view layerName) {
    return std::wstring(prefix) + AnsiToWide(layerName);
}

} // namespace

IJQMapLayer& RepresentativeLayer(IJQMapLayer& layer) {
    IJQMapLayer* parent = layer.GetParent();
    const bool standsForParent = parent && (layer.GetCode().empty() || layer.GetCode() == parent->GetCode());
    return standsForParent ? RepresentativeLayer(*parent) : layer;
}

bool IsPluginLayerTagAllowed(std::wstring_view tag) {
    return !tag.empty() && !StartsWithNoCase(tag, kReservedTagPrefix);
}

bool IsProjectLayerTag(std::wstring_view tag) {
    return tag.size() > kProjectTagPrefix.size() && StartsWithNoCase(tag, kProjectTagPrefix);
}

std::string ProjectLayerNameFromTag(std::wstring_view tag) {
    return WideToAnsi(tag.substr(kProjectTagPrefix.size()));
}

std::wstring ProjectLayerTag(std::string_view layerName) {
    return Prefixed(kProjectTagPrefix, layerName);
}

std::wstring ProjectLayerTag(const IJQMapLayer& layer) {
    return ProjectLayerTag(layer.GetCode());
}

std::wstring MapInfoLayerTag(const IJQMapLayer& layer) {
    return Prefixed(kMapInfoTagPrefix, layer.GetCode());
}

std::wstring ProjectLayerPlacement(const IJQMapLayer& layer) {
    return Prefixed(kProjectPlacementPrefix, layer.GetCode());
}

std::wstring MapInfoLayerPlacement(const IJQMapLayer& layer) {
    return Prefixed(kMapInfoPlacementPrefix, layer.GetCode());
}

std::wstring EmptyPlacement() {
    return {};
}

bool IsPluginLayerPlacement(std::wstring_view code) {
    return VeskUtil::PlacementCodeLess(kPluginPlacementBound, code) &&
           VeskUtil::PlacementCodeLess(code, kMapInfoPlacementPrefix);
}
