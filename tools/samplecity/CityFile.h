#pragma once

#include "data/writer/data_file_content.h"
#include "tools/samplecity/Edition.h"
#include "tools/samplecity/model/City.h"

namespace SampleCity {

/// All that goes into the city's data file.
VeskData::data_file_content AssembleCityFile(const City& city, const Edition& edition = {});

} // namespace SampleCity
