#pragma once

#include "tools/samplecity/map/LayerStyle.h"
#include "tools/samplecity/map/MapTables.h"

namespace SampleCity {

/// The XML of the map project (map/engine/project/ProjectSchema.h), in the map data's code page.
std::string DescribeProject(std::wstring_view name, const std::vector<TableDescription>& tables,
                            const std::vector<LayerStyle>& layers);

} // namespace SampleCity
