#include "tools/probe/check/LayerOrder.h"

#include "app/view/places/PlaceUses.h"
#include "map/engine/data/JQDatabase.h"
#include "map/engine/data/MapText.h"
#include "map/engine/project/ProjectSchema.h"
#include "search/PlaceKinds.h"
#include "tools/probe/check/Findings.h"
#include "tools/probe/check/Ground.h"

#include <algorithm>

namespace Probe {
namespace {

using namespace jqMap;

/// Of the places on the layer; null for a layer without.
const PlaceUse* FindPlaces(const std::string& code) {
    if (code.empty())
        return nullptr;
    for (const PlaceKind& kind : PlaceKinds())
        if (const PlaceUse& use = UseOf(kind); SameMapName(use.layer, code) || SameMapName(use.secondLayer, code))
            return &use;
    return nullptr;
}

/// What people look at and click from near by.
bool IsWanted(const std::string& code) {
    const PlaceUse* places = FindPlaces(code);
    return places && places->isZoomedTo;
}

std::string CodeOf(const XmlNode& layer) {
    return GetTextAttribute(layer, ProjectSchema::kCode);
}

/// Some layers take turns: one shows from afar, the other from near by.
bool ShowTogether(const XmlNode& a, const XmlNode& b) {
    const auto farthest = [](const XmlNode& layer) {
        const int scale = GetIntAttribute(layer, ProjectSchema::kMaxScale, 0);
        return scale == 0 ? INT32_MAX : scale;
    };
    const auto nearest = [](const XmlNode& layer) { return GetIntAttribute(layer, ProjectSchema::kMinScale, 0); };
    return std::max(nearest(a), nearest(b)) < std::min(farthest(a), farthest(b));
}

/// A few points of a table's objects, spread over all of them.
std::vector<tagGeoPoint> SampleOf(const jqcmp::JQDatabase& map, const XmlNode& layer) {
    constexpr std::uint64_t kSamples = 100;
    std::vector<tagGeoPoint> points;
    jqcmp::JQDBTable* table = map.FindTable(CodeOf(layer));
    const std::uint64_t count = table ? table->GetRecordCount() : 0, samples = std::min(kSamples, count);
    for (std::uint64_t i = 0; i < samples; ++i)
        if (const GeoObject* shape = table->GetShape(1 + i * count / samples); shape && !shape->IsEmpty())
            if (const auto& corners = shape->GetPart(0).GetPoints(); !corners.empty())
                points.push_back(corners[corners.size() / 2]);
    return points;
}

bool CoversMost(jqcmp::JQDBTable& areas, const std::vector<tagGeoPoint>& points) {
    const auto covered = std::ranges::count_if(points, [&](tagGeoPoint point) {
        std::vector<jqcmp::JQRecord> records;
        areas.CollectInRect({point, point}, records);
        return std::ranges::any_of(records, [&](const jqcmp::JQRecord& record) {
            const GeoObject& shape = *record.shape;
            return !shape.IsEmpty() && shape.GetPart(0).GetType() == kPartRing && shape.IsPointInArea(point);
        });
    });
    return covered * 2 > std::ssize(points);
}

struct Lower {
    const XmlNode& layer;
    std::vector<tagGeoPoint> points;
};

/// What is wrong with a layer above these, if anything. Even a hollow area takes clicks.
std::string JudgeUpper(const XmlNode& layer, jqcmp::JQDBTable& table, bool isFilled, const std::vector<Lower>& below) {
    if (!isFilled && !GetBoolAttribute(layer, ProjectSchema::kSelectable, true))
        return {};
    std::string covered;
    bool hides = false;
    for (const auto& [lower, points] : below)
        if (ShowTogether(lower, layer) && CoversMost(table, points)) {
            covered += (covered.empty() ? "" : ", ") + CodeOf(lower);
            hides |= isFilled && IsDrawn(lower);
        }
    return covered.empty()
               ? covered
               : "it lies over " + covered + (hides ? " and hides what is there" : " and takes all clicks") +
                     ": layers are drawn in their order, the first lowest";
}

/// The order in which layers may stand; other layers have none.
enum Level { kNoLevel, kRoads, kLines, kPoints };

Level LevelOf(const std::string& code) {
    if (SameMapName("UMLRROAD", code))
        return kRoads;
    const PlaceUse* places = SameMapName(ProjectSchema::kBuildingsLayer, code) ? nullptr : FindPlaces(code);
    if (!places || places->extent == PlaceExtent::Area)
        return kNoLevel;
    return places->extent == PlaceExtent::Line ? kLines : kPoints;
}

/// Lines pass beside points, and roads lie on their streets: a click goes to the upper of two.
void CheckClicksOnLines(const XmlNode& project, Findings& findings) {
    Level highest = kNoLevel;
    std::string above;
    for (const XmlNode& layer : project.children) {
        const Level level = LevelOf(CodeOf(layer));
        if (!IsLayer(layer) || level == kNoLevel || !GetBoolAttribute(layer, ProjectSchema::kVisible, true) ||
            !GetBoolAttribute(layer, ProjectSchema::kSelectable, true))
            continue;
        if (level < highest)
            findings.Add("_PROJECT", "layer " + CodeOf(layer) + ": it stands behind " + above +
                                         ", whose clicks it takes: put it before, or write selectable=\"false\"");
        if (level > highest) {
            highest = level;
            above = CodeOf(layer);
        }
    }
}

} // namespace

void CheckLayerOrder(const jqcmp::JQDatabase& map, const GraphLib& symbols, const XmlNode& project,
                     Findings& findings) {
    CheckClicksOnLines(project, findings);
    std::vector<Lower> below;
    for (const XmlNode& layer : project.children) {
        const std::string code = CodeOf(layer);
        jqcmp::JQDBTable* table = map.FindTable(code);
        if (!table || !IsLayer(layer) || !GetBoolAttribute(layer, ProjectSchema::kVisible, true))
            continue;
        const bool isFilled =
            IsDrawn(layer) && IsFilled(symbols, GetIntAttribute(layer, ProjectSchema::kSymbolCodes[kAreaSymbol], -1));
        // A house over a stop or a sight tells of it.
        if (!SameMapName(code, ProjectSchema::kBuildingsLayer))
            if (const std::string fault = JudgeUpper(layer, *table, isFilled, below); !fault.empty())
                findings.Add("_PROJECT", "layer " + code + ": " + fault);
        if (IsWanted(code))
            below.push_back({layer, SampleOf(map, layer)});
    }
}

} // namespace Probe
