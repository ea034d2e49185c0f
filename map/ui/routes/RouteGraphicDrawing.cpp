#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/RasterLayer.h"
#include "map/engine/project/SelectionSetImpl.h"
#include "map/ui/routes/RouteGraphic.h"
#include "map/view/AggCanvas.h"
#include "map/view/ViewGeometry.h"

using namespace jqMap;

namespace {

/// In tenths of a millimetre.
constexpr int kLineWidth = 15;
constexpr BYTE kLineOpacity = 128;

/// Through the middle of the pixels.
AggCanvas::Path ToCanvas(const IJQDeviceTransformation& transform, const IRoutePath::Points& points) {
    AggCanvas::Path line;
    for (const tagGeoPoint point : points) {
        const POINT pixel = MapToDevice(transform, point);
        line.push_back({pixel.x + 0.5, pixel.y + 0.5});
    }
    return line;
}

/// Makes the layers draw selected objects in another colour while it lives.
class ScopedSelectionColour {
public:
    ScopedSelectionColour(IJQMapProject& project, COLORREF colour)
        : m_project(project), m_before(project.GetParam(kParamSelectionColour)) {
        m_project.SetParam(kParamSelectionColour, colour);
    }
    ScopedSelectionColour(const ScopedSelectionColour&) = delete;
    ScopedSelectionColour& operator=(const ScopedSelectionColour&) = delete;
    ~ScopedSelectionColour() { m_project.SetParam(kParamSelectionColour, m_before); }

private:
    IJQMapProject& m_project;
    int m_before;
};

} // namespace

void RouteGraphic::Draw(IJQDevice& device) {
    if (!m_path)
        return;
    DrawLines(device);
    DrawStopObjects(device, false);
    DrawStopObjects(device, true);
}

void RouteGraphic::DrawMarkersInWindow(IJQDevice& device) const {
    if (!m_path)
        return;
    DrawMarkers(device, m_drag ? m_target : Target{});
    m_target.marker.Draw(device, MapToDevice(*device.GetTransform(), m_target.place));
}

void RouteGraphic::DrawOnOutputDevice(IJQDevice& device) {
    Draw(device);
    if (m_path)
        DrawMarkers(device, {});
}

std::vector<RECT> RouteGraphic::GetReservedPlaces(IJQDevice& device) const {
    std::vector<RECT> places;
    if (!m_path)
        return places;
    const IJQDeviceTransformation& transform = *device.GetTransform();
    for (const LetteredPoint& point : GetLetteredPoints(*m_path))
        places.push_back(
            GetStopMarker(m_search, point.letters, false).GetRect(device, MapToDevice(transform, point.place)));
    for (const ViaPoint& point : GetViaPoints(*m_path))
        places.push_back(m_priorityMarker.GetRect(device, MapToDevice(transform, point.place)));
    return places;
}

void RouteGraphic::DrawMarkers(IJQDevice& device, const Target& leftOut) const {
    const IJQDeviceTransformation& transform = *device.GetTransform();
    for (const LetteredPoint& point : GetLetteredPoints(*m_path))
        if (point.index != leftOut.pointIndex)
            GetStopMarker(m_search, point.letters, point.selected).Draw(device, MapToDevice(transform, point.place));
    for (const ViaPoint& point : GetViaPoints(*m_path))
        if (leftOut.kind != Target::Kind::Priority || point.position != leftOut.position)
            m_priorityMarker.Draw(device, MapToDevice(transform, point.place));
}

void RouteGraphic::DrawLines(IJQDevice& device) const {
    const int width = device.GetGraphLibScale()->ScaleLengthAtLeastOne(kLineWidth, &kFixedSymbolScale);
    AggCanvas canvas(device);
    for (int index = 0; index < m_path->GetLineCount(); ++index) {
        const IRoutePath::Line line = m_path->GetLine(index);
        if (line.points.size() < 2)
            continue;
        const COLORREF colour = line.highlighted ? m_highlightColour : m_routeColour;
        canvas.RoundedLine(ToCanvas(*device.GetTransform(), line.points), width,
                           {GetRValue(colour), GetGValue(colour), GetBValue(colour), kLineOpacity});
    }
}

void RouteGraphic::DrawStopObjects(IJQDevice& device, bool highlighted) const {
    for (const tagGeoPoint point : m_path->GetStopPoints(highlighted)) {
        const auto [layer, objectId] = m_path->GetStopFeature(point);
        const GeoObject* object = layer ? layer->GetObject(objectId) : nullptr;
        if (!object)
            continue;

        IJQMapProject& project = layer->GetProject();
        const bool standsOut = highlighted || project.GetSelectionSet().FindSelection(layer->GetId(), objectId);
        const ScopedSelectionColour colour(project, standsOut ? m_highlightColour : m_routeColour);

        // A picture takes no colour: it only has a second form.
        const bool plain = !standsOut && dynamic_cast<RasterLayer*>(layer);
        layer->DrawObject(*object, device, plain ? Highlight::None : Highlight::Selected);
    }
}
