#pragma once

#include "tools/samplecity/Edition.h"
#include "tools/samplecity/model/City.h"

#include <filesystem>

namespace SampleCity {

/// Writes XML documents for the plug-in that shows networks: all but the last in NAME.jql, and that one alone in
/// NAME-newest.xml. `mapName` is the name of the city's data file.
void WriteNetworks(const City& city, std::wstring_view mapName, const Edition& edition,
                   const std::filesystem::path& folder, const std::string& name);

} // namespace SampleCity
