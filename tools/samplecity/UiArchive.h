#pragma once

#include "data/format/constants.h"

namespace SampleCity {

/// The city's own HTML pages, as a ZIP archive: the templates and banners of its start themes.
VeskData::byte_string MakeUiArchive();

} // namespace SampleCity
