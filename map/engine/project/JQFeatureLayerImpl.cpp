#include "map/engine/project/JQFeatureLayerImpl.h"

#include "map/engine/device/GraphLib.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/LabelLayout.h"
#include "map/engine/project/ProjectSchema.h"
#include "map/engine/project/ProjectXml.h"
#include "map/engine/project/RaisedBuildings.h"
#include "map/engine/project/SelectionSetImpl.h"
#include "map/engine/project/ShapePainter.h"
#include "map/engine/symbols/Pseudo3DRenderer.h"

namespace jqMap {
namespace {

struct Pass {
    SymbolKind kind;
    LineMode lineMode;
};
constexpr Pass kPasses[] = {{kAreaSymbol, kCasingPass},
                            {kAreaSymbol, kInnerPass},
                            {kLineSymbol, kCasingPass},
                            {kLineSymbol, kInnerPass},
                            {kPointSymbol, kCasingPass}};

} // namespace

JQFeatureLayerImpl::JQFeatureLayerImpl(IJQMapProject& project) : JQBaseObjLayerImpl(project) {}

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
    m_style.Load(node);
    m_3D = GetBoolAttribute(node, kPseudo3D, false);
    m_max3DScale = GetIntAttribute(node, kPseudo3DMaxScale, 0);
}

void JQFeatureLayerImpl::Set3D(bool on, bool withSubLayers) {
    m_3D = on;
    JQBaseObjLayerImpl::Set3D(on, withSubLayers);
}

bool JQFeatureLayerImpl::Is3DPossible(IJQDevice& device) const {
    return m_max3DScale > 0 && device.GetTransform() && device.GetTransform()->GetScale() <= m_max3DScale;
}

std::size_t JQFeatureLayerImpl::StyleIndexOf(int layerCode) const {
    for (std::size_t index = 1; index < m_styles.size(); ++index)
        if (m_styles[index]->GetLayer().JQBaseObjLayerImpl::GetId() == layerCode)
            return index;
    return 0;
}

std::vector<JQFeatureLayerImpl::Group> JQFeatureLayerImpl::FindGroups(const GeoRect& rect,
                                                                      const StyleFilter& wanted) const {
    std::vector<Group> groups;
    for (const FeatureStyle* style : m_styles)
        groups.push_back({wanted(*style) ? style : nullptr});
    if (std::ranges::any_of(groups, &Group::style))
        for (const jqcmp::JQRecord& record : FindRecords(rect))
            if (Group& group = groups[StyleIndexOf(record.layerCode)];
                group.style && !(group.style->IsSelectionOnly() && IsSwitchedOff(*record.shape)))
                group.records.push_back(record);
    std::erase_if(groups, [](const Group& group) { return group.records.empty(); });
    return groups;
}

bool JQFeatureLayerImpl::IsSwitchedOff(const GeoObject& object) const {
    const auto hasMarker = [&](Visibility visibility) {
        bool found = false;
        for (const auto& layer : GetProject().GetLayers())
            if (layer->DrawsInMarkerPass() && layer->IsVisible(false) == visibility)
                layer->QueryObjects(object, [&](const GeoObject& marker) { found |= marker.BoundsCover(object); });
        return found;
    };
    const SelectionSetImpl& selection = GetProject().GetSelectionSet();
    const std::uint32_t id = object.GetObjectId();
    return hasMarker(kHidden) && !hasMarker(kVisible) && !selection.FindSelection(GetId(), id) &&
           !selection.IsCurrentObject(GetId(), id);
}

void JQFeatureLayerImpl::Draw(IJQDevice& device, DrawTarget) {
    const int scale = device.GetTransform()->GetScale();
    const bool raised = IsRaised(device);
    const GeoRect area = Inflated(VisibleRectOf(device), raised ? kMaxRaise : GetSymbolMargin(device));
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
                m_renderer->AddOrderedObject(*shape, style->GetLayer(),
                                             GetTable()->GetInteger(place, orderField).value_or(0));
            else
                m_renderer->AddObject(*shape, style->GetLayer());
        }
    }
    m_renderer->Render();
}

void JQFeatureLayerImpl::DrawSelected(IJQDevice& device) {
    const SelectionSetImpl& set = GetProject().GetSelectionSet();
    const GeoRect area = Inflated(VisibleRectOf(device), GetSymbolMargin(device));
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

void JQFeatureLayerImpl::CollectLabels(IJQDevice& device, LabelLayout& labels) {
    const int scale = labels.GetScale();
    const auto hasSymbols = [scale](const auto& style) {
        // An unseen symbol that has a name keeps the room for a marker of another layer.
        const bool takesRoom = !style.IsSelectionOnly() || style.IsLabelVisibleAtScale(scale);
        return style.HasSymbolKind(kPointSymbol) && takesRoom && style.GetLayer().IsShownAt(scale);
    };
    for (const auto& [style, records] : FindGroups(labels.GetSearchRect(0), hasSymbols))
        style->AddSymbols(device, records, labels);
    const double raise = IsRaised(device) ? kMaxRaise : 0;
    auto found = FindRaisedBuildings(Inflated(labels.GetSearchRect(0), raise), device);
    const RaisedBuildings* const buildings = found ? &labels.AddBuildings(std::move(*found)) : nullptr;
    // Minor labels are many, and are looked for in less of the map.
    for (const int rank : {-1, 0}) {
        const auto hasLabels = [=](const auto& style) {
            return (style.GetLabelRank() < 0) == (rank < 0) && style.GetLayer().IsShownAt(scale) &&
                   style.IsLabelVisibleAtScale(scale);
        };
        for (const auto& [style, records] : FindGroups(Inflated(labels.GetSearchRect(rank), raise), hasLabels))
            style->AddLabels(records, *GetTable(), IsRaised(device) || style->ArePointsRaised(device), buildings,
                             labels);
    }
    if (std::ranges::any_of(m_styles, [scale](const auto* style) {
            return style->HasSymbolKind(kTextSymbol) && style->HasSymbolKind(kLineSymbol) &&
                   style->GetLayer().IsShownAt(scale) && !style->IsLabelVisibleAtScale(scale);
        }))
        labels.KeepNamesOnLines();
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

bool JQFeatureLayerImpl::Covers(const GeoObject& object, IJQDevice& device, const tagGeoPoint& point) {
    return m_styles[StyleIndexOf(object.GetLayerCode())]->IsHit(object, device, point, 0);
}

bool JQFeatureLayerImpl::Identify(IJQDevice& device, const tagGeoPoint& point, double tolerance,
                                  IIdentifyCallback& callback) {
    const int scale = device.GetTransform()->GetScale();
    const bool raised = IsRaised(device) || m_style.ArePointsRaised(device);
    const bool hasSymbols =
        std::ranges::any_of(m_styles, [](auto* style) { return style->HasSymbolKind(kPointSymbol); });
    // With the whole city in view that margin takes in kilometres of houses, which are slow to read.
    const double margin = raised || hasSymbols ? GetSymbolMargin(device) : 1;
    const double reach = tolerance + margin + (raised ? kMaxRaise : 0);
    const auto wanted = [scale](const auto& style) {
        return style.GetLayer().IsSelectable() && style.GetLayer().IsShownAt(scale);
    };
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

} // namespace jqMap
