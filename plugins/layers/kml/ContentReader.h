#pragma once

#include "plugins/layers/kml/TKMLDocument.h"

#include <array>
#include <unordered_map>

namespace LumoLayer {

/// Where a group's content comes from; empty for what is no group.
std::wstring SourceOf(const TKMLFeature& feature);

/// Exchanges where two features are on the map.
void SwapPlaces(TKMLFeature& one, TKMLFeature& other);

/// Tells what a document's features say to the user, leaving out what differs from view to view.
class ContentReader {
public:
    explicit ContentReader(const TKMLDocument& document);

    /// A hash, which doesn't count what lies in the feature.
    std::size_t ContentOf(TKMLFeature& feature) const;

    /// The same of what can be changed by itself: the name, the description, the place, and the rest.
    std::array<std::size_t, 4> PartsOf(TKMLFeature& feature) const;

private:
    /// Hashes of a style's parts.
    struct Look {
        std::wstring icon, line, area, rest;
    };
    /// Only what the feature shows: a mark may share the style of its folder, which says more.
    std::wstring LookOf(const TKMLFeature& feature) const;

    /// The last long text, which thousands of marks may share, and its hash, which stands for it.
    struct LongText {
        const SharedText& Shortened(const SharedText& next);
        SharedText text, hash;
    };

    std::unordered_map<std::wstring, Look> m_styles;
    mutable LongText m_name, m_description;
};

} // namespace LumoLayer
