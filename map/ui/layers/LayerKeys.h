#pragma once

#include <string>
#include <string_view>

// To the plug-in API a layer has a tag, which names it, and a placement code, which orders it. The city's layers, the
// map info layer and the layers of plug-ins share one scheme of both. Tags' prefixes count in any case.

namespace jqMap {
class IJQMapLayer;
}

/// The layer that has the tag, the table and the API object for this one. Objects of the map carry the id of a nested
/// layer, which has no tag or that of its parent, and stands for the parent.
jqMap::IJQMapLayer& RepresentativeLayer(jqMap::IJQMapLayer& layer);

/// Not empty, and not one of the program's own.
bool IsPluginLayerTagAllowed(std::wstring_view tag);
bool IsProjectLayerTag(std::wstring_view tag);
/// For a tag that IsProjectLayerTag.
std::string ProjectLayerNameFromTag(std::wstring_view tag);
std::wstring ProjectLayerTag(std::string_view layerName);
std::wstring ProjectLayerTag(const jqMap::IJQMapLayer& layer);
/// Of the map info layer that marks this layer's objects.
std::wstring MapInfoLayerTag(const jqMap::IJQMapLayer& layer);

std::wstring ProjectLayerPlacement(const jqMap::IJQMapLayer& layer);
std::wstring MapInfoLayerPlacement(const jqMap::IJQMapLayer& layer);
std::wstring EmptyPlacement();
/// Whether it lies above the city's layers and below the map info layer.
bool IsPluginLayerPlacement(std::wstring_view code);
