#pragma once

#include "tools/samplecity/Edition.h"
#include "tools/samplecity/model/City.h"

#include <filesystem>

namespace SampleCity {

/// Writes NAME.kmz, with layers such as a user of the plug-in for layers would draw: every kind of object once or more.
/// `mapName` is the name of the city's data file.
void WriteLayers(const City& city, std::wstring_view mapName, const Edition& edition,
                 const std::filesystem::path& folder, const std::string& name);

} // namespace SampleCity
