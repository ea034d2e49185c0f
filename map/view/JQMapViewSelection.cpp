#include "map/view/JQMapViewImpl.h"

#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/Identify.h"
#include "map/engine/project/SelectionSetImpl.h"
#include "map/view/ILrdNotification.h"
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

    const std::optional<FoundObject>& GetFound() const { return m_found; }

private:
    const IJQMapProject& m_project;
    tagGeoPoint m_point;
    std::optional<double> m_distance;
    std::optional<FoundObject> m_found;
};

} // namespace

std::optional<FoundObject> JQMapViewImpl::FindObjectAt(tagGeoPoint point) {
    if (!HasDevices())
        return std::nullopt;
    IJQMapProject& project = *GetProject();
    const double tolerance = TransformOf(*this)->DeviceLengthToMap(project.GetParam(kParamIdentifyTolerance));
    const double nearness = double(project.GetStartScale()) / std::max(GetCurrentScale(), 1) + 0.5;
    ClosestIdentifyCallback closest(project, point);
    project.Identify(GetMapDevice(), point, std::round(tolerance * nearness), closest);
    return closest.GetFound();
}

void JQMapViewImpl::IdentifyAt(tagGeoPoint point, SelectMode kind) {
    if (kind != SelectMode::Identify || !HasDevices())
        return;
    if (const auto found = FindObjectAt(point))
        SelectObject(found->layerId, found->objectId, SelectMode::Identify);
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
