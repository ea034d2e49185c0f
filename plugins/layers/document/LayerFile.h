#pragma once

#include "plugins/layers/kml/TKMLParser.h"

#include <set>

namespace LumoLayer {

class LongWork;

enum class OpenResult {
    Done = 0,
    OtherCity = 1,
    Unreadable = 2,
    NoConnection = 3,
    Stopped = 4,
    NoRoom = 5,
    TooLarge = 6
};

/// What has been read from a path or web address.
struct TLayerFile {
    OpenResult result = OpenResult::Unreadable;
    std::shared_ptr<TKMLParser> parser;
    std::shared_ptr<TKMLRoot> root;
    /// Null when the features lie in none.
    TKMLDocument* document = nullptr;
    /// None in a file that is no KML.
    std::vector<TKMLFeature*> features;

    /// The addresses of icons on the web to which its styles refer.
    std::set<std::wstring> WebIcons() const;

    /// Whether it takes longer than a moment to read the file at that path.
    static bool IsLarge(const std::wstring& path);
    /// Handles messages while it waits for the web, or for a large file. Only what is Done holds something.
    static TLayerFile Read(const std::shared_ptr<TKMLParser>& parser, const std::wstring& location, LongWork& work);
};

} // namespace LumoLayer
