#include "map/engine/project/JQBaseObjLayerImpl.h"

#include "map/engine/data/JQDatabase.h"
#include "map/engine/device/IJQDevice.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/ProjectSchema.h"
#include "map/engine/project/ProjectXml.h"

namespace jqMap {
namespace {

constexpr int kAxisUp = 1;
constexpr int kAxisRight = 2;

XmlNode WithInheritedAttributes(XmlNode node, const XmlNode& parent) {
    using namespace ProjectSchema;
    for (const auto& [name, value] : parent.attributes)
        if (name != kId && name != kCode && name != kName)
            node.attributes.emplace(name, value);
    return node;
}

} // namespace

void JQBaseObjLayerImpl::Load(const XmlNode& node, IJQObjectFactory& factory) {
    LoadAttributes(node);
    for (const XmlNode& child : node.children) {
        auto object = factory.CreateObject(child.name, m_project);
        auto layer = TakeAs<JQBaseObjLayerImpl>(object);
        if (!layer)
            continue;
        layer->m_parent = this;
        layer->Load(WithInheritedAttributes(child, node), factory);
        m_subLayers.push_back(std::move(layer));
    }
}

void JQBaseObjLayerImpl::LoadAttributes(const XmlNode& node) {
    using namespace ProjectSchema;
    m_id = GetIntAttribute(node, kId, 0);
    m_code = GetTextAttribute(node, kCode);
    m_name = GetTextAttribute(node, kName, m_code);
    m_tableName = m_parent ? m_parent->m_tableName : GetTextAttribute(node, kTable, m_code);
    m_imageName = GetTextAttribute(node, kImage, m_code);
    m_scales = {GetIntAttribute(node, kMinScale, 0), GetIntAttribute(node, kMaxScale, 0)};
    m_visible = GetBoolAttribute(node, ProjectSchema::kVisible, true);
    m_selectable = GetBoolAttribute(node, kSelectable, true);
    m_table = m_project.GetDatabase().FindTable(m_tableName);
}

bool JQBaseObjLayerImpl::IsSameOrAncestorOf(const IJQMapLayer& layer) const {
    return layer.GetId() == m_id || (layer.GetParent() && IsSameOrAncestorOf(*layer.GetParent()));
}

IJQMapLayer::Visibility JQBaseObjLayerImpl::IsVisible(bool withSubLayers) const {
    if (!m_visible)
        return kHidden;
    const auto hidesSome = [](const auto& layer) { return layer->IsVisible(true) != kVisible; };
    return withSubLayers && std::ranges::any_of(m_subLayers, hidesSome) ? kPartlyVisible : kVisible;
}

void JQBaseObjLayerImpl::SetVisible(bool visible, bool withSubLayers) {
    m_visible = visible;
    if (withSubLayers)
        for (const auto& layer : m_subLayers)
            layer->SetVisible(visible, true);
}

bool JQBaseObjLayerImpl::IsShownAt(int scale) const {
    for (const JQBaseObjLayerImpl* layer = this; layer; layer = layer->m_parent)
        if (!layer->m_visible)
            return false;
    return IsVisibleAtScale(scale);
}

void JQBaseObjLayerImpl::Set3D(bool on, bool withSubLayers) {
    if (withSubLayers)
        for (const auto& layer : m_subLayers)
            layer->Set3D(on, true);
}

const GeoObject* JQBaseObjLayerImpl::GetObject(std::uint32_t objectId) {
    return m_table ? m_table->GetShape(objectId) : nullptr;
}

bool JQBaseObjLayerImpl::HasObject(std::uint32_t objectId) {
    return m_table && m_table->Locate(objectId);
}

void JQBaseObjLayerImpl::AddBounds(std::uint32_t objectId, GeoRect& bounds) {
    const auto place = m_table ? m_table->Locate(objectId) : std::nullopt;
    if (!place || m_table->IsWithin(*place, bounds))
        return;
    if (const GeoObject* object = m_table->GetShape(*place))
        bounds = Union(bounds, *object);
}

std::vector<jqcmp::JQRecord> JQBaseObjLayerImpl::FindRecords(const GeoRect& rect) const {
    std::vector<jqcmp::JQRecord> records;
    if (m_table)
        m_table->CollectInRect(rect, records);
    return records;
}

std::size_t JQBaseObjLayerImpl::QueryObjects(const GeoRect& rect, const std::function<void(const GeoObject&)>& visit) {
    const auto records = FindRecords(rect);
    for (const jqcmp::JQRecord& record : records)
        visit(*record.shape);
    return records.size();
}

GeoRect Inflated(const GeoRect& rect, double margin) {
    return {ToCoordinate(rect.x1 - margin), ToCoordinate(rect.y1 - margin), ToCoordinate(rect.x2 + margin),
            ToCoordinate(rect.y2 + margin)};
}

GeoRect VisibleRectOf(IJQDevice& device) {
    GeoRect visible;
    device.GetTransform()->GetVisibleRect(visible);
    return visible;
}

tagGeoPoint RaisedPoint(const IJQMapProject& project, tagGeoPoint point, int height) {
    if (height <= 0)
        return point;
    const tagGeoPoint offset = project.GetHeightOffset(height);
    return PointAdd(point, {project.GetXAxisCode() == kAxisRight ? offset.x : -offset.x,
                            project.GetYAxisCode() == kAxisUp ? offset.y : -offset.y});
}

} // namespace jqMap
