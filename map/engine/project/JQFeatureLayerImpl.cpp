#include "map/engine/project/JQFeatureLayerImpl.h"

#include "map/engine/device/GraphLib.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/LabelLayout.h"
#include "map/engine/project/ProjectSchema.h"
#include "map/engine/project/ProjectXml.h"
#include "map/engine/project/RaisedBuildings.h"
#include "map/engine/project/RaisedPoints.h"
#include "map/engine/project/SelectionSetImpl.h"
#include "map/engine/project/ShapePainter.h"
#include "map/engine/symbols/Pseudo3DRenderer.h"

namespace jqMap {
namespace {

/// How far a symbol may reach beyond its shape, in tenths of a millimetre.
constexpr int kSymbolMargin = 120;

struct Pass {
    SymbolKind kind;
    LineMode lineMode;
};
constexpr Pass kPasses[] = {{kAreaSymbol, kCasingPass},
                            {kAreaSymbol, kInnerPass},
                            {kLineSymbol, kCasingPass},
                            {kLineSymbol, kInnerPass},
                            {kPointSymbol, kCasingPass}};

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

bool ArePointsRaised(const JQFeatureLayerImpl& style, IJQDevice& device) {
    return style.HasSymbolKind(kPointSymbol) && AreBuildingsRaised(style.GetProject(), device);
}

std::optional<GeoObject> RaisedByStyle(const GeoObject& object, const JQFeatureLayerImpl& style, IJQDevice& device) {
    return style.HasSymbolKind(kPointSymbol) ? OnItsRoof(object, style.GetProject(), device) : std::nullopt;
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

JQFeatureLayerImpl::JQFeatureLayerImpl(IJQMapProject& project) : JQBaseObjLayerImpl(project), m_styles{this} {}

JQFeatureLayerImpl::~JQFeatureLayerImpl() = default;

void JQFeatureLayerImpl::Load(const XmlNode& node, IJQObjectFactory& factory) {
    JQBaseObjLayerImpl::Load(node, factory);
    for (const auto& layer : GetSubLayers())
        if (const auto* nested = dynamic_cast<const JQFeatureLayerImpl*>(layer.get()))
            m_styles.insert(m_styles.end(), nested->m_styles.begin(), nested->m_styles.end());
}

void JQFeatureLayerImpl::LoadAttributes(const XmlNode& node) {
    using namespace ProjectSchema;
    JQBaseObjLayerImpl::LoadAttributes(node);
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
    m_3D = GetBoolAttribute(node, kPseudo3D, false);
    m_max3DScale = GetIntAttribute(node, kPseudo3DMaxScale, 0);
}

bool JQFeatureLayerImpl::IsLabelVisibleAtScale(int scale) const {
    return HasSymbolKind(kTextSymbol) && m_labelScales.Contains(scale);
}

void JQFeatureLayerImpl::Set3D(bool on, bool withSubLayers) {
    m_3D = on;
    JQBaseObjLayerImpl::Set3D(on, withSubLayers);
}

bool JQFeatureLayerImpl::Is3DPossible(IJQDevice& device) const {
    return m_max3DScale > 0 && device.GetTransform() && device.GetTransform()->GetScale() <= m_max3DScale;
}

bool JQFeatureLayerImpl::HasSymbolKind(int kind) const {
    return kind >= 0 && kind < kSymbolKindCount && m_symbolCodes[kind].has_value();
}

int JQFeatureLayerImpl::GetSymbolCode(int kind) const {
    return HasSymbolKind(kind) ? *m_symbolCodes[kind] : 0;
}

int JQFeatureLayerImpl::GetPointSymbolReach() const {
    RECT extent;
    if (!HasSymbolKind(kPointSymbol) ||
        !GetProject().GetGraphLib().GetSymbolExtent(kPointSymbol, GetSymbolCode(kPointSymbol), extent))
        return 0;
    return std::clamp(std::max(extent.right, extent.bottom), 0, kSymbolMargin);
}

std::size_t JQFeatureLayerImpl::StyleIndexOf(int layerCode) const {
    for (std::size_t index = 1; index < m_styles.size(); ++index)
        if (m_styles[index]->JQBaseObjLayerImpl::GetId() == layerCode)
            return index;
    return 0;
}

std::vector<JQFeatureLayerImpl::Group> JQFeatureLayerImpl::FindGroups(const GeoRect& rect,
                                                                      const StyleFilter& wanted) const {
    std::vector<Group> groups;
    for (const JQFeatureLayerImpl* style : m_styles)
        groups.push_back({wanted(*style) ? style : nullptr});
    if (std::ranges::any_of(groups, &Group::style))
        for (const jqcmp::JQRecord& record : FindRecords(rect))
            if (Group& group = groups[StyleIndexOf(record.layerCode)]; group.style)
                group.records.push_back(record);
    std::erase_if(groups, [](const Group& group) { return group.records.empty(); });
    return groups;
}

void JQFeatureLayerImpl::Draw(IJQDevice& device, DrawTarget) {
    const int scale = device.GetTransform()->GetScale();
    const bool raised = IsRaised(device);
    const GeoRect area = Inflated(VisibleRectOf(device), raised ? kMaxRaise : TenthsToMap(device, kSymbolMargin));
    const auto groups = FindGroups(area, [scale](const auto& style) { return style.DrawsAt(scale); });
    if (raised)
        DrawRaised(device, groups);
    for (const Pass& pass : kPasses)
        if (!raised || pass.kind != kAreaSymbol)
            for (const Group& group : groups)
                group.style->DrawParts(device, group.records, pass.kind, false, pass.lineMode);
    if (!raised) // raised buildings take the selection's colours as they are drawn
        DrawSelected(device);
}

bool JQFeatureLayerImpl::DrawsAt(int scale) const {
    const bool draws = m_symbolCodes[kPointSymbol] || m_symbolCodes[kLineSymbol] || m_symbolCodes[kAreaSymbol];
    return draws && !m_selectionOnly && IsShownAt(scale);
}

void JQFeatureLayerImpl::DrawRaised(IJQDevice& device, const std::vector<Group>& groups) {
    if (groups.empty())
        return;
    if (!m_renderer)
        m_renderer = std::make_unique<Pseudo3DRenderer>();
    const int orderField = GetTable()->FindField(ProjectSchema::kOrder3DField);
    m_renderer->BeginFrame(&GetProject(), GetProject().GetGraphLib(), device, orderField >= 0);
    for (const auto& [style, records] : groups) {
        if (!style->HasSymbolKind(kAreaSymbol))
            continue;
        for (const auto& [shape, place, layerCode] : records) {
            if (orderField >= 0)
                m_renderer->AddOrderedObject(*shape, *style, GetTable()->GetInteger(place, orderField).value_or(0));
            else
                m_renderer->AddObject(*shape, *style);
        }
    }
    m_renderer->Render();
}

void JQFeatureLayerImpl::DrawSelected(IJQDevice& device) {
    const SelectionSetImpl& set = GetProject().GetSelectionSet();
    const GeoRect area = Inflated(VisibleRectOf(device), TenthsToMap(device, kSymbolMargin));
    const int scale = device.GetTransform()->GetScale();
    const bool isDrawn = std::ranges::any_of(m_styles, [scale](const auto* style) { return style->DrawsAt(scale); });
    // Backwards, so that the first selection that holds an object gives its colour.
    for (auto selection = set.GetSelections().rbegin(); selection != set.GetSelections().rend(); ++selection)
        selection->VisitIn(*this, area, isDrawn,
                           [&](const GeoObject& object) { DrawInColour(object, device, selection->GetColor()); });
    if (set.IsCurrentObject(GetId(), SelectionSetImpl::kAnyObject))
        DrawObject(*set.GetIdentifiedObject(), device, Highlight::Identified);
}

void JQFeatureLayerImpl::DrawObject(const GeoObject& object, IJQDevice& device, Highlight mode) {
    if (mode == Highlight::None)
        return DrawInColour(object, device, std::nullopt);
    const int param = mode == Highlight::Selected ? kParamSelectionColour : kParamIdentifyColour;
    DrawInColour(object, device, GetProject().GetParam(param));
}

void JQFeatureLayerImpl::DrawInColour(const GeoObject& object, IJQDevice& device,
                                      std::optional<COLORREF> highlight) const {
    const ScopedHighlightColour colour(GetProject().GetGraphLib(), highlight);
    const jqcmp::JQRecord record{&object};
    for (const Pass& pass : kPasses)
        m_styles[StyleIndexOf(object.GetLayerCode())]->DrawParts(device, {&record, 1}, pass.kind, highlight.has_value(),
                                                                 pass.lineMode);
}

void JQFeatureLayerImpl::DrawParts(IJQDevice& device, std::span<const jqcmp::JQRecord> records, SymbolKind kind,
                                   bool highlight, int lineMode) const {
    GraphLib& library = GetProject().GetGraphLib();
    if (!HasSymbolKind(kind) || (lineMode == kInnerPass && !library.HasCasing(kind, GetSymbolCode(kind))))
        return;
    ShapePainter painter(library, device, m_symbolScale, {kind, GetSymbolCode(kind), highlight, lineMode});
    ForEachRecord(records, [&](const jqcmp::JQRecord& record) {
        if (const auto raised = kind == kPointSymbol ? RaisedByStyle(*record.shape, *this, device) : std::nullopt)
            painter.Draw(*raised);
        else
            painter.Draw(*record.shape);
    });
}

void JQFeatureLayerImpl::CollectLabels(IJQDevice& device, LabelLayout& labels) {
    const int scale = labels.GetScale();
    const auto hasSymbols = [scale](const auto& style) {
        // An unseen symbol that has a name keeps the room for a marker of another layer.
        const bool takesRoom = !style.m_selectionOnly || style.IsLabelVisibleAtScale(scale);
        return style.HasSymbolKind(kPointSymbol) && takesRoom && style.IsShownAt(scale);
    };
    for (const auto& [style, records] : FindGroups(labels.GetSearchRect(0), hasSymbols)) {
        const int reach = style->GetPointSymbolReach();
        for (const jqcmp::JQRecord& record : records)
            if (const auto raised = RaisedByStyle(*record.shape, *style, device))
                labels.AddSymbols(*raised, reach);
            else
                labels.AddSymbols(*record.shape, reach);
    }
    // Minor labels are many, and are looked for in less of the map.
    for (const int rank : {-1, 0}) {
        const auto hasLabels = [=](const auto& style) {
            return (style.m_labelRank < 0) == (rank < 0) && style.IsShownAt(scale) &&
                   style.IsLabelVisibleAtScale(scale);
        };
        const GeoRect area = Inflated(labels.GetSearchRect(rank), IsRaised(device) ? kMaxRaise : 0);
        const auto groups = FindGroups(area, hasLabels);
        const auto buildings = groups.empty() ? std::nullopt : FindRaisedBuildings(area, device);
        for (const auto& [style, records] : groups)
            style->AddLabels(records, IsRaised(device) || ArePointsRaised(*style, device),
                             buildings ? &*buildings : nullptr, labels);
    }
}

std::optional<RaisedBuildings> JQFeatureLayerImpl::FindRaisedBuildings(const GeoRect& area, IJQDevice& device) const {
    if (!IsRaised(device))
        return std::nullopt;
    const int scale = device.GetTransform()->GetScale();
    std::vector<const GeoObject*> buildings;
    for (const auto& [style, records] : FindGroups(area, [=](const auto& style) { return style.DrawsAt(scale); }))
        if (style->HasSymbolKind(kAreaSymbol))
            std::ranges::transform(records, std::back_inserter(buildings), &jqcmp::JQRecord::shape);
    return RaisedBuildings(std::move(buildings), GetProject());
}

void JQFeatureLayerImpl::AddLabels(std::span<const jqcmp::JQRecord> records, bool raised,
                                   const RaisedBuildings* buildings, LabelLayout& labels) const {
    const int field = GetTable()->FindField(m_labelField);
    const LabelStyle look{GetSymbolCode(kTextSymbol), m_labelRank, GetPointSymbolReach(), raised, buildings};
    ForEachRecord(records, [&](const jqcmp::JQRecord& record) {
        const char* text = field >= 0 ? GetTable()->GetString(record.place, field) : nullptr;
        labels.Add(*record.shape, text ? text : "", look);
    });
}

bool JQFeatureLayerImpl::Identify(IJQDevice& device, const tagGeoPoint& point, double tolerance,
                                  IIdentifyCallback& callback) {
    const int scale = device.GetTransform()->GetScale();
    const bool raised = IsRaised(device) || ArePointsRaised(*this, device);
    const double reach = tolerance + TenthsToMap(device, kSymbolMargin) + (raised ? kMaxRaise : 0);
    const auto wanted = [scale](const auto& style) { return style.IsSelectable() && style.IsShownAt(scale); };
    std::vector<const GeoObject*> hits;
    for (const auto& [style, records] : FindGroups(Inflated({point, point}, reach), wanted))
        for (const jqcmp::JQRecord& record : records)
            if (style->IsHit(*record.shape, device, point, tolerance))
                hits.push_back(record.shape);
    if (IsRaised(device))
        SortByDepth(hits, GetProject());
    for (const GeoObject* hit : hits)
        if (!callback.OnObject(*hit))
            break;
    return hits.empty();
}

bool JQFeatureLayerImpl::IsHit(const GeoObject& object, IJQDevice& device, tagGeoPoint point, double tolerance) const {
    if (!IsRaised(device)) {
        const std::optional<GeoObject> raised = RaisedByStyle(object, *this, device);
        return IsFlatShapeHit(raised ? *raised : object, point, tolerance, TenthsToMap(device, GetPointSymbolReach()));
    }
    return IsDrawnAt(object, point, GetProject());
}

} // namespace jqMap
