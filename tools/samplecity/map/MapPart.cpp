#include "tools/samplecity/map/MapPart.h"

#include "map/engine/data/writer/JQDatabaseWriter.h"
#include "map/engine/project/ProjectSchema.h"
#include "tools/samplecity/map/MapSymbols.h"
#include "tools/samplecity/map/MapTables.h"
#include "tools/samplecity/map/ProjectDescription.h"

namespace SampleCity {

std::vector<std::uint8_t> MakeMapPart(const City& city) {
    jqMap::jqcmp::JQDatabaseWriter map;
    const std::vector<LayerStyle> layers = StyleLayers(city);
    const std::vector<TableDescription> tables = WriteMapTables(map, city);
    map.AddEntry(jqMap::ProjectSchema::kProjectEntry, DescribeProject(city.settlements.front().name, tables, layers));
    map.AddEntry(jqMap::ProjectSchema::kGraphLibEntry, MakeGraphicLibrary(layers));
    return map.Finish();
}

} // namespace SampleCity
