#pragma once

#include "plugins/layers/kml/TKMLDocument.h"

namespace LumoLayer {

/// Null for a text that is no layer file.
std::shared_ptr<TKMLRoot> ReadLayers(std::string_view text);

/// Before a document replaces a file: takes up what others have changed there since it was read. The texts are the
/// file's, as it was read and as it is now. An object is the same wherever it lies, and keeps what each side has
/// changed of it. A mark whose name, description, place or look both have changed is there twice; a folder remains one,
/// with ours. When the former text is empty, neither side is newer: what either has stays. False, and nothing changes,
/// when the present text is no layer file.
bool TakeUpChanges(TKMLDocument& own, std::string_view former, std::string_view present);

} // namespace LumoLayer
