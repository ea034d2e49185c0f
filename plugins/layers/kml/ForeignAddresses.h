#pragma once

#include "plugins/layers/kml/TKMLDocument.h"

namespace LumoLayer {

/// For layers that are not the user's own: marks the web addresses in them that must not lead into a private network.
/// These are all but those on the host from which the layers have come.
void MarkForeignAddresses(TKMLRoot& root, const std::string& host);

} // namespace LumoLayer
