#pragma once

#include "plugins/layers/kml/TKMLParser.h"

#include <set>

namespace LumoLayer {

/// What has been read from a path or web address.
struct TLayerFile {
    std::shared_ptr<TKMLParser> parser;
    std::shared_ptr<TKMLRoot> root;
    /// Null when the features lie in none.
    TKMLDocument* document = nullptr;
    std::vector<TKMLFeature*> features;

    /// The addresses of icons on the web to which its styles refer.
    std::set<std::wstring> WebIcons() const;

    /// Handles messages while it waits for the web, and gives up once the file is no longer wanted. Nothing when it
    /// can't be read, or `onProgress` has ended that. A file that is no KML has no features.
    static std::optional<TLayerFile> Read(std::shared_ptr<TKMLParser> parser, const std::wstring& location,
                                          const std::function<bool()>& isWanted,
                                          const TKMLParser::Progress& onProgress = {});
};

} // namespace LumoLayer
