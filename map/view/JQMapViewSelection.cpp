#include "map/view/JQMapViewImpl.h"

#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/Identify.h"
#include "map/engine/project/SelectionSetImpl.h"
#include "map/view/IJQGraphic.h"
#include "map/view/ILrdNotification.h"
#include "map/view/PointedThing.h"
#include "map/view/ViewGeometry.h"

namespace jqMap {
namespace {

/// Keeps the object nearest to a point, of equally near ones the last.
class ClosestIdentifyCallback final : public IIdentifyCallback {
public:
    ClosestIdentifyCallback(const IJQMapProject& project, tagGeoPoint point) : m_project(project), m_point(point) {}

    bool OnObject(const GeoObject& object) override {
        // A raised building is hit by its picture, which lies apart from its geometry.
        const IJQMapLayer* layer = m_project.GetLayerById(object.GetLayerCode());
        if (!layer || !layer->Is3D()) {
            const double distance = object.DistanceToPoint(m_point, kToArea);
            if (m_distance && distance > *m_distance)
                return true;
            m_distance = distance;
        }
        m_found = {object.GetLayerCode(), object.GetObjectId()};
        return true;
    }

    void OnLayer(IJQMapLayer& layer) override { m_layer = &layer; }

    PointedThing GetThing() const { return m_found ? PointedThing{m_found, m_layer} : PointedThing(); }

private:
    const IJQMapProject& m_project;
    tagGeoPoint m_point;
    std::optional<double> m_distance;
    std::optional<FoundObject> m_found;
    IJQMapLayer* m_layer = nullptr;
};

} // namespace

PointedThing JQMapViewImpl::FindThingAt(tagGeoPoint point) {
    if (!HasDevices())
        return {};
    const POINT pixel = MapToDevice(*TransformOf(*this), point);
    std::optional<PointedThing> shown;
    if (m_graphics.AskFromTop([&](IJQGraphic& graphic) {
            shown = graphic.FindThingAt(pixel, point);
            return shown.has_value();
        }))
        return *shown;

    IJQMapProject& project = *GetProject();
    const double tolerance = TransformOf(*this)->DeviceLengthToMap(project.GetParam(kParamIdentifyTolerance));
    const double nearness = double(project.GetStartScale()) / std::max(GetCurrentScale(), 1) + 0.5;
    ClosestIdentifyCallback closest(project, point);
    project.Identify(GetMapDevice(), point, std::round(tolerance * nearness), closest);
    return closest.GetThing();
}

void JQMapViewImpl::IdentifyAt(tagGeoPoint point, SelectMode kind) {
    if (kind != SelectMode::Identify || !HasDevices())
        return;
    const PointedThing thing = FindThingAt(point);
    if (thing.layer && thing.layer->TakeClick(point))
        return;
    if (thing.object)
        SelectObject(thing.object->layerId, thing.object->objectId, SelectMode::Identify);
    else
        ClearIdentified();
}

void JQMapViewImpl::SelectObject(int layerId, std::uint32_t objectId, SelectMode mode, SelectionChange how) {
    if (!GetProject())
        return;
    const bool identifies = mode == SelectMode::Identify;
    if (identifies)
        ClearIdentified({.notify = how.notify, .redraw = false});
    else if (!(m_selectionFlags & (kSelectionAdds | kNextSelectionAdds)))
        ClearSelection({.notify = how.notify, .redraw = false});
    SetSelectionFlags(0, kNextSelectionAdds);

    SelectionSetImpl& selection = GetProject()->GetSelectionSet();
    auto object = GetProject()->GetObject(layerId, objectId);
    const bool found = object != nullptr;
    if (found && identifies)
        selection.SetIdentified(std::move(object));
    else if (found)
        selection.GetLayerSelection(nullptr)->AddSelected(std::move(object));

    how.redraw ? RedrawMap() : SetDirty();
    if (identifies)
        ShowInfo(-1, -1);
    if (how.notify && m_sink && found)
        identifies ? m_sink->OnIdentifiedChanged() : m_sink->OnSelectionChanged();
}

void JQMapViewImpl::ClearIdentified(SelectionChange how) {
    if (!GetIdentifiedObject())
        return;
    GetProject()->GetSelectionSet().DeleteIdentified();
    how.redraw ? RedrawMap() : SetDirty();
    if (how.notify && m_sink && HasWindow())
        m_sink->OnIdentifiedChanged();
}

void JQMapViewImpl::ClearSelection(SelectionChange how) {
    if (GetSelectionCount() == 0)
        return;
    GetProject()->GetSelectionSet().Clear();
    how.redraw ? RedrawMap() : SetDirty();
    if (how.notify && m_sink)
        m_sink->OnSelectionChanged();
}

const GeoObject* JQMapViewImpl::GetIdentifiedObject() const {
    return GetProject() ? GetProject()->GetSelectionSet().GetIdentifiedObject() : nullptr;
}

bool JQMapViewImpl::GetIdentified(int* layerId, std::uint32_t* objectId) const {
    const GeoObject* object = GetIdentifiedObject();
    if (layerId)
        *layerId = object ? object->GetLayerCode() : 0;
    if (objectId)
        *objectId = object ? object->GetObjectId() : 0;
    return object != nullptr;
}

unsigned JQMapViewImpl::SetSelectionFlags(unsigned set, unsigned clear) {
    return m_selectionFlags = (m_selectionFlags | set) & ~clear;
}

} // namespace jqMap
