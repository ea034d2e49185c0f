#include "tools/probe/check/LookCheck.h"

#include "app/view/places/PlaceUses.h"
#include "map/engine/data/JQDatabase.h"
#include "map/engine/data/MapText.h"
#include "map/engine/device/GraphLib.h"
#include "map/engine/device/JQRaster.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"
#include "map/engine/project/ProjectSchema.h"
#include "map/engine/project/ProjectXml.h"
#include "map/view/balloons/LogoTables.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/EncodingFault.h"
#include "tools/probe/check/Findings.h"
#include "tools/probe/check/Ground.h"
#include "tools/probe/check/LayerOrder.h"

#include <algorithm>
#include <set>

namespace Probe {
namespace {

using namespace jqMap;

constexpr int kNearestScale = 100;
constexpr double kNameSlack = 10'000; // centimetres
constexpr const char* kKindNames[] = {"points", "lines", "areas", "texts"};

std::string NameOf(const XmlNode& layer) {
    const std::string code = GetTextAttribute(layer, ProjectSchema::kCode);
    return code.empty() ? "id " + GetTextAttribute(layer, ProjectSchema::kId) : code;
}

/// The layer with what it inherits, then those nested in it.
void CollectStyles(const XmlNode& layer, std::vector<XmlNode>& styles) {
    const XmlNode own = styles.emplace_back(layer);
    for (XmlNode nested : layer.children) {
        if (!IsLayer(nested))
            continue;
        for (const auto& [name, value] : own.attributes)
            if (name != ProjectSchema::kId && name != ProjectSchema::kCode && name != ProjectSchema::kName)
                nested.attributes.try_emplace(name, value);
        CollectStyles(nested, styles);
    }
}

class LayerCheck {
public:
    LayerCheck(const jqcmp::JQDatabase& map, const GraphLib& symbols, const Ground& ground, const XmlNode& layer,
               Findings& findings)
        : m_map(map), m_symbols(symbols), m_ground(ground), m_layer(layer), m_findings(findings) {
        CollectStyles(layer, m_styles);
        const std::string code = GetTextAttribute(layer, ProjectSchema::kCode);
        m_tableName = GetTextAttribute(layer, "table", code);
        m_table = map.FindTable(m_tableName);
    }

    const std::string& TableName() const { return m_tableName; }

    void Run() {
        if (!m_table)
            return Add("it draws the table " + m_tableName + ", which the map lacks");
        for (const XmlNode& style : m_styles)
            CheckStyle(style);
        if (SameMapName(m_layer.name, ProjectSchema::kRasterLayer) && IsClickable(m_layer))
            Add("a click finds its pictures in place of the sights below them: write selectable=\"false\"");
        CheckLayerCodes();
        if (SameMapName(m_layer.name, ProjectSchema::kLayer))
            CheckObjects();
        else if (SameMapName(m_layer.name, ProjectSchema::kLogoLayer))
            CheckLogos();
    }

private:
    void Add(const std::string& fault) { m_findings.Add("_PROJECT", "layer " + NameOf(m_layer) + ": " + fault); }

    void CheckStyle(const XmlNode& style) {
        if (const std::string fault = FindEncodingFault(FromMapText(GetTextAttribute(style, ProjectSchema::kName)));
            !fault.empty())
            Add(fault + "; the map's texts are in code page 1251");
        for (int kind = 0; kind < kSymbolKindCount; ++kind) {
            const int code = GetIntAttribute(style, ProjectSchema::kSymbolCodes[kind], -1);
            if (code >= 0 && m_symbols.Find(kind, code).GetCode() != code && m_missing.emplace(kind, code).second)
                Add(Quoted(ProjectSchema::kSymbolCodes[kind]) + " names the symbol " + std::to_string(code) +
                    ", which _GRAPHLIB lacks among its " + kKindNames[kind] + ": it would be drawn black");
        }
        const std::string field = GetTextAttribute(style, ProjectSchema::kLabelField);
        if (!field.empty() && m_table->FindField(field) < 0 && m_missingFields.insert(field).second)
            Add("`labelfield` names the field " + field + ", which the table lacks");
        if (!field.empty() && GetIntAttribute(style, ProjectSchema::kSymbolCodes[kTextSymbol], -1) < 0 &&
            !HasNested(style))
            Add("`labelfield` needs the attribute `text` with a symbol, or no names show");
        const int nearest = GetIntAttribute(style, ProjectSchema::kMinScale, 0),
                  farthest = GetIntAttribute(style, ProjectSchema::kMaxScale, 0);
        if (farthest != 0 && farthest < kNearestScale)
            Add("`maxscale` is " + std::to_string(farthest) + ", but 5000 stands for 1 : 5000");
        if (farthest != 0 && nearest > farthest)
            Add("`minscale` is above `maxscale`, so it never shows");
        if (m_ground.HidesLines(style))
            Add("its lines have the colour of the ground");
        CheckLabels(style);
    }

    void CheckLabels(const XmlNode& style) {
        const int nearest = GetIntAttribute(style, ProjectSchema::kLabelMinScale, 0),
                  farthest = GetIntAttribute(style, ProjectSchema::kLabelMaxScale, 0);
        if (farthest != 0 && nearest > farthest)
            Add("`labelminscale` is above `labelmaxscale`, so its names never show");
        const int code = GetIntAttribute(style, ProjectSchema::kSymbolCodes[kTextSymbol], -1);
        if (code < 0 || m_symbols.Find(kTextSymbol, code).GetCode() != code)
            return;
        const EdgedFontSymbol& font = m_symbols.Find(kTextSymbol, code).GetFontSymbol();
        const std::string named = "its names have the text symbol " + std::to_string(code);
        if (font.GetLogFont().lfHeight == 0)
            Add(named + ", whose height is 0");
        else if (!font.HasEdge() && m_ground.HidesText(font.GetTextColor(), style))
            Add(named + ", which has the colour of what lies below them");
    }

    static bool IsClickable(const XmlNode& style) {
        return GetBoolAttribute(style, ProjectSchema::kVisible, true) &&
               GetBoolAttribute(style, ProjectSchema::kSelectable, true);
    }

    std::vector<jqcmp::JQRecord> AllObjects() const {
        std::vector<jqcmp::JQRecord> records;
        m_table->CollectInRect({INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX}, records);
        return records;
    }

    /// An object that is drawn needs none, but one that is clicked is known by its layer, and pictures by theirs.
    void CheckLayerCodes() {
        if (SameMapName(m_layer.name, ProjectSchema::kLayer) && !IsClickable(m_layer)) {
            if (GetBoolAttribute(m_layer, ProjectSchema::kVisible, true) && IsThereToBeClicked())
                Add("no click finds its objects: leave out selectable=\"false\"");
            return;
        }
        std::set<int> codes;
        for (const XmlNode& style : m_styles)
            codes.insert(GetIntAttribute(style, ProjectSchema::kId, 0));
        RowFaults faults;
        for (const jqcmp::JQRecord& record : AllObjects())
            if (!codes.contains(record.layerCode))
                faults.Add(record.shape->GetObjectId(),
                           "its layer code is " + std::to_string(record.layerCode) +
                               ", so a click finds nothing: write the `id` of the layer " + NameOf(m_layer) + ", " +
                               GetTextAttribute(m_layer, ProjectSchema::kId) + ", or of one nested in it");
        faults.Report(m_tableName, m_findings);
    }

    static bool HasNested(const XmlNode& layer) { return std::ranges::any_of(layer.children, IsLayer); }

    const XmlNode& StyleOf(int layerCode) const {
        const auto found = std::ranges::find_if(
            m_styles, [&](const XmlNode& style) { return GetIntAttribute(style, ProjectSchema::kId, 0) == layerCode; });
        return found == m_styles.end() ? m_styles.front() : *found;
    }

    bool IsThereToBeClicked() const {
        return std::ranges::any_of(LayersOfPoints(),
                                   [&](std::string_view code) { return SameMapName(m_tableName, code); });
    }

    /// A click on a name finds nothing.
    bool NeedsSymbol(int partType) const { return partType == kPointSymbol && IsThereToBeClicked(); }

    bool Draws(const XmlNode& style, int partType) const {
        const auto has = [&](int kind) { return GetIntAttribute(style, ProjectSchema::kSymbolCodes[kind], -1) >= 0; };
        return partType > kPartRing || !GetBoolAttribute(style, ProjectSchema::kVisible, true) || has(partType) ||
               (has(kTextSymbol) && !GetTextAttribute(style, ProjectSchema::kLabelField).empty() &&
                !NeedsSymbol(partType));
    }

    /// A hole alone is nothing, nor is a line without length.
    static std::string JudgeParts(const GeoObject& shape) {
        if (shape.HasLabelPoint() && !Inflated(shape, kNameSlack).ContainsPoint(shape.GetLabelPoint()))
            return "has its name far away: `c` counts from the least x and y of its bounds";
        bool hasOuter = false;
        for (const GeoComplex& part : shape.GetParts()) {
            if (part.GetType() == kPartPolyline && part.GetLength() == 0)
                return "has a line whose points are all one";
            if (part.GetType() != kPartRing)
                return {};
            if (part.GetPointCount() < 4)
                return "has an area of less than three corners";
            hasOuter |= part.GetOrientation() == kOuterRing;
        }
        return hasOuter ? "" : "is an area with only holes: set the flag \"outer ring\"";
    }

    void CheckObjects() {
        const std::vector<jqcmp::JQRecord> records = AllObjects();
        CheckNamePlaces(records);
        if (records.size() > m_table->GetRecordCount())
            Add("it has " + std::to_string(records.size()) + " objects, but " + m_tableName + ".meta " +
                (m_table->GetRecordCount() == 0 ? "is missing" : "tells of fewer"));
        if (records.empty() && m_table->GetRecordCount() != 0)
            return Add("none of its objects is found by place: " + m_tableName + ".spidx is missing or wrong");
        std::set<std::pair<int, int>> seen;
        for (const jqcmp::JQRecord& record : records)
            for (const GeoComplex& part : record.shape->GetParts())
                if (seen.emplace(record.layerCode, part.GetType()).second &&
                    !Draws(StyleOf(record.layerCode), part.GetType()))
                    Add(std::string("its ") + kKindNames[part.GetType()] +
                        " don't show, and no click finds them: it needs the attribute " +
                        Quoted(ProjectSchema::kSymbolCodes[part.GetType()]) + " with a symbol");
        for (const jqcmp::JQRecord& record : records)
            if (const std::string fault = JudgeParts(*record.shape); !fault.empty() && !record.shape->IsEmpty()) {
                Add("object " + std::to_string(record.shape->GetObjectId()) + ' ' + fault);
                break;
            }
        CheckPlaces(records);
    }

    void CheckLogos() {
        if (!m_map.OpenEntry(m_tableName + "_LOGO"))
            return Add("its pictures are missing, the entry " + m_tableName + "_LOGO");
        LogoTables pictures(m_map);
        for (const jqcmp::JQRecord& record : AllObjects())
            for (const GeoComplex& part : record.shape->GetParts()) {
                const auto picture = pictures.GetLogoRaster(m_tableName, part.GetLogoCode());
                if (!picture || picture->GetWidth() == 0)
                    return Add("object " + std::to_string(record.shape->GetObjectId()) + " has the picture " +
                               std::to_string(part.GetLogoCode()) + ", which " + m_tableName +
                               "_LOGO lacks: they count from 0");
            }
    }

    /// Of upright rectangles alone the name stands beside the middle, unless they tell where it goes.
    void CheckNamePlaces(const std::vector<jqcmp::JQRecord>& records) {
        std::size_t named = 0;
        RowFaults faults;
        for (const jqcmp::JQRecord& record : records) {
            const XmlNode& style = StyleOf(record.layerCode);
            if (record.shape->IsEmpty() || GetTextAttribute(style, ProjectSchema::kLabelField).empty() ||
                GetIntAttribute(style, ProjectSchema::kSymbolCodes[kTextSymbol], -1) < 0)
                continue;
            ++named;
            const GeoComplex& part = record.shape->GetPart(0);
            const bool isRectangle =
                part.GetType() == kPartRing && part.GetPointCount() == 5 &&
                std::ranges::all_of(part.GetPoints(), [&](tagGeoPoint corner) {
                    return (corner.x == part.x1 || corner.x == part.x2) && (corner.y == part.y1 || corner.y == part.y2);
                });
            if (isRectangle && !record.shape->HasLabelPoint() && !part.HasLabelPoint())
                faults.Add(record.shape->GetObjectId(),
                           "it is a rectangle, whose name stands a quarter in: the attribute `c` puts it into the "
                           "middle (map/engine/data/FORMAT.md)");
        }
        if (faults.Count() * 2 > named)
            faults.Report(m_tableName, m_findings);
    }

    /// The spatial index tells where each block lies. A few objects show whether it is right.
    void CheckPlaces(const std::vector<jqcmp::JQRecord>& records) {
        constexpr std::size_t kSamples = 32;
        for (std::size_t i = 0; i < std::min(kSamples, records.size()); ++i) {
            const jqcmp::JQRecord& record = records[i * records.size() / std::min(kSamples, records.size())];
            std::vector<jqcmp::JQRecord> near;
            m_table->CollectInRect(*record.shape, near);
            if (std::ranges::count(near, record.shape, &jqcmp::JQRecord::shape) == 0)
                return Add("object " + std::to_string(record.shape->GetObjectId()) +
                           " isn't found where it lies: " + m_tableName + ".spidx has other bounds");
        }
    }

    const jqcmp::JQDatabase& m_map;
    const GraphLib& m_symbols;
    const Ground& m_ground;
    const XmlNode& m_layer;
    Findings& m_findings;
    std::vector<XmlNode> m_styles;
    std::string m_tableName;
    jqcmp::JQDBTable* m_table;
    std::set<std::pair<int, int>> m_missing;
    std::set<std::string> m_missingFields;
};

/// Rubrics name the layers of their logos by id.
void CheckLogoLayers(CityTables& city, const XmlNode& project, Findings& findings) {
    std::vector<XmlNode> layers;
    for (const XmlNode& node : project.children)
        if (IsLayer(node))
            CollectStyles(node, layers);
    std::set<int> ids;
    for (const XmlNode& layer : layers)
        ids.insert(GetIntAttribute(layer, ProjectSchema::kId, 0));

    const auto& logoLayers = city.Column("rub3", "logo_layer");
    findings.TryRows("rub3", logoLayers.size() - 1, [&](std::uint32_t row) {
        return logoLayers[row] == 0 || ids.contains(static_cast<int>(logoLayers[row]))
                   ? std::string()
                   : WithValue("logo_layer", logoLayers[row]) + ", but _PROJECT has no layer of that `id`";
    });
}

void CheckFieldTexts(jqcmp::JQDBTable& table, Findings& findings) {
    constexpr std::uint32_t kSamples = 5000;
    for (int field = 0; field < table.GetFieldCount(); ++field)
        for (std::uint32_t object = 1; object <= std::min(kSamples, table.GetRecordCount()); ++object)
            if (const char* text = table.GetString(object, field))
                if (const std::string fault = FindEncodingFault(FromMapText(text)); !fault.empty())
                    return findings.Add(table.GetName(), "object " + std::to_string(object) + ": " + fault +
                                                             "; the map's texts are in code page 1251");
}

void CheckKinds(const jqcmp::JQDatabase& map, Findings& findings) {
    constexpr std::pair<const char*, GeoPartType> kKinds[] = {{ProjectSchema::kBuildingsLayer, kPartRing},
                                                              {"UMLRULIC", kPartPolyline},
                                                              {"UMLRROAD", kPartPolyline},
                                                              {"UMLROSTP", kPartPoints}};
    for (const auto& [name, kind] : kKinds) {
        jqcmp::JQDBTable* table = map.FindTable(name);
        const GeoObject* first = table && table->GetRecordCount() != 0 ? table->GetShape(1) : nullptr;
        if (first && !first->IsEmpty() && first->GetPart(0).GetType() != kind)
            findings.Add(name, std::string("its objects must be ") + kKindNames[kind]);
    }
}

/// These cover the city, so they must be of about its size, and lie there.
void CheckExtents(const jqcmp::JQDatabase& map, Findings& findings) {
    constexpr const char* kTables[] = {"UMLRHOUS", "UMLRULIC", "UMLRROAD", "UMLROSTP"};
    constexpr std::uint32_t kEnough = 3;
    constexpr double kMostTimes = 20;
    double largest = 0;
    GeoRect town;
    std::vector<std::pair<std::string, double>> sizes;
    for (const char* name : kTables)
        if (jqcmp::JQDBTable* table = map.FindTable(name)) {
            const GeoRect extent = table->GetExtent();
            if (table->GetRecordCount() < kEnough || extent.IsEmpty())
                continue;
            if (!town.IsEmpty() && !extent.Intersects(town))
                findings.Add(name, "its objects lie apart from the others");
            town = extent;
            sizes.emplace_back(name, double(extent.SpanX()) + extent.SpanY());
            largest = std::max(largest, sizes.back().second);
        }
    for (const auto& [name, size] : sizes)
        if (size * kMostTimes < largest)
            findings.Add(name, "its objects lie within a small corner of the map: are they centimetres too?");
}

/// An object without its coordinates lies where the map's are 0, on the other side of the earth.
void CheckFarObjects(const jqcmp::JQDatabase& map, Findings& findings) {
    constexpr double kFar = 50'000'000; // 500 km
    jqcmp::JQDBTable* streets = map.FindTable("UMLRULIC");
    std::vector<std::int32_t> xs, ys;
    for (std::uint32_t object = 1; streets && object <= std::min(1000u, streets->GetRecordCount()); ++object)
        if (const GeoObject* street = streets->GetShape(object); street && !street->IsEmpty()) {
            xs.push_back(street->x1);
            ys.push_back(street->y1);
        }
    if (xs.empty())
        return;
    std::ranges::nth_element(xs, xs.begin() + xs.size() / 2);
    std::ranges::nth_element(ys, ys.begin() + ys.size() / 2);
    const double x = xs[xs.size() / 2], y = ys[ys.size() / 2];
    const auto isFar = [&](const GeoRect& bounds) {
        return bounds.x1 - x > kFar || x - bounds.x2 > kFar || bounds.y1 - y > kFar || y - bounds.y2 > kFar;
    };
    for (const auto& table : map.GetTables()) {
        std::vector<jqcmp::JQRecord> records;
        table->CollectInRect({INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX}, records);
        const auto far = std::ranges::find_if(
            records, [&](const jqcmp::JQRecord& record) { return !record.shape->IsEmpty() && isFar(*record.shape); });
        if (far != records.end())
            findings.Add(table->GetName(), "object " + std::to_string(far->shape->GetObjectId()) +
                                               " lies more than 500 km from the town");
    }
}

double MiddleOf(std::vector<double> values) {
    const auto middle = values.begin() + values.size() / 2;
    std::ranges::nth_element(values, middle);
    return *middle;
}

void CheckHeights(std::vector<double> metres, Findings& findings) {
    constexpr std::size_t kEnough = 10;
    constexpr double kLeast = 2, kTower = 60;
    if (metres.empty())
        return;
    if (const double highest = std::ranges::max(metres); highest < kLeast)
        findings.Add("UMLRHOUS", "the highest house has " + std::to_string(std::lround(highest * 100)) +
                                     " centimetres: the attribute `h` isn't in metres");
    else if (const double usual = MiddleOf(metres); metres.size() >= kEnough && usual > kTower)
        findings.Add("UMLRHOUS", "half of the houses are " + std::to_string(std::lround(usual)) +
                                     " metres high or more: the attribute `h` is in centimetres");
}

/// Houses tell whether the map is in the unit that it claims.
void CheckHouseSizes(const jqcmp::JQDatabase& map, double metresInUnit, Findings& findings) {
    jqcmp::JQDBTable* houses = map.FindTable(ProjectSchema::kBuildingsLayer);
    std::vector<double> sizes, heights;
    for (std::uint32_t object = 1; houses && object <= std::min(1000u, houses->GetRecordCount()); ++object)
        if (const GeoObject* house = houses->GetShape(object)) {
            const GeoRect& bounds = *house;
            if (const std::int32_t height = house->IsEmpty() ? 0 : house->GetPart(0).GetHeight(); height > 0)
                heights.push_back(height * metresInUnit);
            sizes.push_back(std::max(double(bounds.x2) - bounds.x1, double(bounds.y2) - bounds.y1) * metresInUnit);
        }
    if (sizes.empty())
        return;
    CheckHeights(std::move(heights), findings);
    const double usual = MiddleOf(std::move(sizes));
    if (usual < 2 || usual > 500)
        findings.Add("UMLRHOUS", "half of the houses are " + std::to_string(std::lround(usual)) +
                                     " metres long or less: the map's coordinates are centimetres");
}

/// A click marks the object there, and these lie under all of the town.
void CheckMarkedRegions(const GraphLib& symbols, const XmlNode& project, Findings& findings) {
    constexpr const char* kRegions[] = {"UMLRCITY", "UMLRADM0", "UMLRLREG"};
    for (const XmlNode& layer : project.children) {
        const std::string code = GetTextAttribute(layer, ProjectSchema::kCode);
        if (IsLayer(layer) &&
            std::ranges::any_of(kRegions, [&](const char* name) { return SameMapName(name, code); }) &&
            GetBoolAttribute(layer, ProjectSchema::kVisible, true) &&
            GetBoolAttribute(layer, ProjectSchema::kSelectable, true) &&
            IsFilled(symbols, GetIntAttribute(layer, ProjectSchema::kSymbolCodes[kAreaSymbol], -1)))
            findings.Add("_PROJECT", "layer " + code +
                                         ": a click between the houses fills all of it with red: give it a hollow "
                                         "symbol, and another layer the colour of the ground");
    }
}

void CheckBackground(const XmlNode& project, Findings& findings) {
    const std::string colour = GetTextAttribute(project, ProjectSchema::kBackground);
    if (!colour.empty() && (colour.size() != 6 || colour.find_first_not_of("0123456789abcdefABCDEF") != colour.npos))
        findings.Add("_PROJECT", "`background` is \"" + colour + "\", but a colour is six hexadecimal digits: EAF0DF");
}

} // namespace

void CheckLook(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    const auto description = map.ReadEntry(ProjectSchema::kProjectEntry);
    if (!description)
        return findings.Add("_PROJECT", "the entry is missing: without it there is no map, and the file doesn't open");
    GraphLib symbols;
    if (const auto stored = map.OpenEntry(ProjectSchema::kGraphLibEntry))
        findings.Try("_GRAPHLIB", [&] { symbols.Load(*stored); });
    else
        findings.Add("_GRAPHLIB", "the entry is missing: all is drawn black");
    XmlNode project;
    try {
        project = ParseProjectXml({description->begin(), description->end()});
    } catch (const std::exception& error) {
        return findings.Add("_PROJECT", error.what());
    }
    if (GetIntAttribute(project, ProjectSchema::kXAxis, 2) != 2 ||
        GetIntAttribute(project, ProjectSchema::kYAxis, 1) != 4)
        findings.Add("_PROJECT", "write xAsis=\"2\" and yAsis=\"4\", or the map hangs upside down");
    if (const int scale = GetIntAttribute(project, ProjectSchema::kStartScale, kNearestScale); scale < kNearestScale)
        findings.Add("_PROJECT", "StartScale is " + std::to_string(scale) + ", but 5000 stands for 1 : 5000");
    CheckKinds(map, findings);
    CheckExtents(map, findings);
    CheckFarObjects(map, findings);
    CheckHouseSizes(map, GetDoubleAttribute(project, ProjectSchema::kUnitFactor, 0.01), findings);

    const Ground ground(map, symbols, project);
    std::set<std::string> drawn, ids;
    for (const XmlNode& node : project.children) {
        if (!IsLayer(node))
            continue;
        LayerCheck layer(map, symbols, ground, node, findings);
        findings.Try("_PROJECT", [&] { layer.Run(); });
        drawn.insert(layer.TableName());
        if (!ids.insert(GetTextAttribute(node, ProjectSchema::kId)).second)
            findings.Add("_PROJECT", "layer " + NameOf(node) + ": its `id` is that of an earlier layer");
    }
    CheckLayerOrder(map, symbols, project, findings);
    CheckMarkedRegions(symbols, project, findings);
    CheckBackground(project, findings);
    CheckLogoLayers(city, project, findings);
    for (const auto& table : map.GetTables()) {
        if (std::ranges::none_of(drawn, [&](const std::string& name) { return SameMapName(name, table->GetName()); }))
            findings.Add(
                table->GetName(),
                "no layer of _PROJECT draws this table: add one, with visible=\"false\" if nobody is to see it");
        findings.Try(table->GetName(), [&] { CheckFieldTexts(*table, findings); });
    }
}

} // namespace Probe
