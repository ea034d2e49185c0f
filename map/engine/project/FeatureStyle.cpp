#include "map/engine/project/FeatureStyle.h"

#include "map/engine/device/GraphLib.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/LabelLayout.h"
#include "map/engine/project/ProjectSchema.h"
#include "map/engine/project/ProjectXml.h"
#include "map/engine/project/RaisedBuildings.h"
#include "map/engine/project/RaisedPoints.h"
#include "map/engine/project/ShapePainter.h"

namespace jqMap {
namespace {

/// Of any symbol beyond its shape, in tenths of a millimetre.
constexpr int kGreatestReach = 120;

double TenthsToMap(IJQDevice& device, int tenths) {
    return device.GetTransform()->DeviceLengthToMap(device.GetGraphLibScale()->ToDevicePixels(tenths));
}

/// Only lines have the tolerance, which is wide: an area or a symbol with it would hide the layers below from clicks.
bool IsFlatShapeHit(const GeoObject& object, tagGeoPoint point, double tolerance, double symbolReach) {
    const auto isNear = [&](const GeoComplex& part) {
        if (part.GetType() == kPartPolyline)
            return part.IsNearPoint(point, tolerance + 1);
        return part.GetType() == kPartPoints && part.IsNearPoint(point, symbolReach + 1);
    };
    return object.IsPointInArea(point) || std::ranges::any_of(object.GetParts(), isNear);
}

/// An object, its parts and their points lie apart in memory, and drawing has pushed them all out of the processor's
/// cache since the last picture. Each is asked for a few records ahead, so that none has to be waited for.
template <class Visit>
void ForEachRecord(std::span<const jqcmp::JQRecord> records, Visit visit) {
    constexpr std::size_t kLead = 2;
    for (std::size_t index = 0; index < records.size(); ++index) {
        if (index + 3 * kLead < records.size()) {
            __builtin_prefetch(&records[index + 3 * kLead].shape->GetParts());
            const GeoComplex* part = records[index + 2 * kLead].shape->GetParts().data();
            __builtin_prefetch(part);
            __builtin_prefetch(&part->GetPoints());
            __builtin_prefetch(records[index + kLead].shape->GetParts().front().GetPoints().data());
        }
        visit(records[index]);
    }
}

} // namespace

void FeatureStyle::Load(const XmlNode& node) {
    using namespace ProjectSchema;
    for (int kind = 0; kind < kSymbolKindCount; ++kind)
        if (const int code = GetIntAttribute(node, kSymbolCodes[kind], -1); code >= 0)
            m_symbolCodes[kind] = code;
    m_symbolScale = {.reference = GetIntAttribute(node, kReferenceScale, 0),
                     .maximum = GetIntAttribute(node, kSymbolMaxScale, 0),
                     .minimum = GetIntAttribute(node, kSymbolMinScale, 0)};
    m_selectionOnly = GetBoolAttribute(node, kSelectionOnly, false);
    m_labelField = GetTextAttribute(node, kLabelField);
    m_labelScales = {GetIntAttribute(node, kLabelMinScale, 0), GetIntAttribute(node, kLabelMaxScale, 0)};
    m_labelRank = GetIntAttribute(node, kLabelRank, 0);
}

bool FeatureStyle::HasSymbolKind(int kind) const {
    return kind >= 0 && kind < kSymbolKindCount && m_symbolCodes[kind].has_value();
}

int FeatureStyle::GetPointSymbolReach() const {
    RECT extent;
    if (!HasSymbolKind(kPointSymbol) ||
        !m_layer.GetProject().GetGraphLib().GetSymbolExtent(kPointSymbol, GetSymbolCode(kPointSymbol), extent))
        return 0;
    return std::clamp(std::max(extent.right, extent.bottom), 0, kGreatestReach);
}

bool FeatureStyle::IsLabelVisibleAtScale(int scale) const {
    return HasSymbolKind(kTextSymbol) && m_labelScales.Contains(scale);
}

bool FeatureStyle::DrawsAt(int scale) const {
    const bool draws = m_symbolCodes[kPointSymbol] || m_symbolCodes[kLineSymbol] || m_symbolCodes[kAreaSymbol];
    return draws && !m_selectionOnly && m_layer.IsShownAt(scale);
}

bool FeatureStyle::ArePointsRaised(IJQDevice& device) const {
    return HasSymbolKind(kPointSymbol) && AreBuildingsRaised(m_layer.GetProject(), device);
}

std::optional<GeoObject> FeatureStyle::Raised(const GeoObject& object, IJQDevice& device) const {
    return HasSymbolKind(kPointSymbol) ? OnItsRoof(object, m_layer.GetProject(), device) : std::nullopt;
}

void FeatureStyle::DrawParts(IJQDevice& device, std::span<const jqcmp::JQRecord> records, SymbolKind kind,
                             bool highlight, int lineMode) const {
    GraphLib& library = m_layer.GetProject().GetGraphLib();
    if (!HasSymbolKind(kind) || (lineMode == kInnerPass && !library.HasCasing(kind, GetSymbolCode(kind))))
        return;
    ShapePainter painter(library, device, m_symbolScale, {kind, GetSymbolCode(kind), highlight, lineMode});
    ForEachRecord(records, [&](const jqcmp::JQRecord& record) {
        if (const auto raised = kind == kPointSymbol ? Raised(*record.shape, device) : std::nullopt)
            painter.Draw(*raised);
        else
            painter.Draw(*record.shape);
    });
}

void FeatureStyle::AddSymbols(IJQDevice& device, std::span<const jqcmp::JQRecord> records, LabelLayout& labels) const {
    const int reach = GetPointSymbolReach();
    for (const jqcmp::JQRecord& record : records)
        if (const auto raised = Raised(*record.shape, device))
            labels.AddSymbols(*raised, reach, m_labelRank);
        else
            labels.AddSymbols(*record.shape, reach, m_labelRank);
}

void FeatureStyle::AddLabels(std::span<const jqcmp::JQRecord> records, jqcmp::JQDBTable& table, bool raised,
                             const RaisedBuildings* buildings, LabelLayout& labels) const {
    const int field = table.FindField(m_labelField);
    const LabelStyle look{GetSymbolCode(kTextSymbol), m_labelRank, GetPointSymbolReach(), raised, buildings};
    ForEachRecord(records, [&](const jqcmp::JQRecord& record) {
        const char* text = field >= 0 ? table.GetString(record.place, field) : nullptr;
        labels.Add(*record.shape, text ? text : "", look);
    });
}

bool FeatureStyle::IsHit(const GeoObject& object, IJQDevice& device, tagGeoPoint point, double tolerance) const {
    if (m_layer.IsRaised(device))
        return IsDrawnAt(object, point, m_layer.GetProject());
    const std::optional<GeoObject> raised = Raised(object, device);
    return IsFlatShapeHit(raised ? *raised : object, point, tolerance, TenthsToMap(device, GetPointSymbolReach()));
}

double GetSymbolMargin(IJQDevice& device) {
    return TenthsToMap(device, kGreatestReach);
}

} // namespace jqMap
