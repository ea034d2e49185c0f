#pragma once

#include "api/idl/Database.h"
#include "api/idl/MapInfo.h"
#include "api/util/rasters/RasterSets.h"

#include <string>
#include <vector>

/// Gathers the action lists (README.md) of a controller's customizers for one object, and turns them into HTML.
class ActionContentPrepareHelper {
public:
    /// The first `builtInCount` customizers are the program's own. Those that contribute add their pictures to
    /// `images`.
    ActionContentPrepareHelper(VeskCore::IFeature& feature, std::size_t builtInCount, VeskUtil::RasterSetGroup& images)
        : m_feature(feature), m_builtInRemaining(builtInCount), m_images(images) {}

    /// For each customizer in turn. What is wrong with it costs only its own items, and is written to the log.
    void CollectFromCustomizer(VeskCore::IMapInfoActionsCustomizer& customizer);

    /// A line for each item, in the order of their placement codes; empty without any.
    std::wstring MakeHtml() const;

private:
    struct Item {
        std::wstring placementCode;
        std::wstring html;
    };

    /// Whether any item was taken. Throws when the text is no XML.
    bool ParseActionList(const std::wstring& xml);

    VeskCore::IFeature& m_feature;
    std::size_t m_builtInRemaining;
    VeskUtil::RasterSetGroup& m_images;
    std::vector<Item> m_items;
};
