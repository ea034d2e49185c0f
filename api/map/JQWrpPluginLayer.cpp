#include "api/map/JQWrpPluginLayer.h"

#include "api/idl/Commands.h"
#include "api/idl/MapPlugins.h"
#include "api/map/ShapeCOMObject.h"
#include "api/map/plugins/PluginLayerLegendItemController.h"
#include "api/map/plugins/PluginShapes.h"
#include "api/util/MapDevice.h"
#include "api/util/rasters/Rasters.h"
#include "api/util/values/Geometry.h"
#include "core/drawing/DcStateGuard.h"
#include "core/text/Conversion.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"
#include "map/ui/legend/LayerVisibility.h"
#include "platform/drawing/Drawing.h"

using namespace jqMap;
using namespace VeskCore;

namespace {

std::string CheckedCaptionOf(const ComPtr<ILayer>& layer) {
    const auto appearance = layer.As<IControlAppearance>();
    const bool draws = layer.As<IPluginShapeLayer>() || layer.As<IPluginCustomDrawLayer>();
    if (!appearance || !layer.As<IControlPlacement>() || !draws)
        throw std::runtime_error("Invalid plugin layer");

    const std::wstring caption = Ask(appearance, &IControlAppearance::get_Caption);
    if (caption.empty())
        throw std::runtime_error("Invalid caption");
    return WideToAnsi(caption);
}

} // namespace

/// Walks a plug-in's cursor. Each has a shape object of its own, since the plug-in may start another walk meanwhile.
class JQWrpPluginLayer::ShapeReader {
public:
    ShapeReader(const JQWrpPluginLayer& layer, ComPtr<IPluginShapeCursor> cursor)
        : m_layer(layer), m_cursor(std::move(cursor)) {}

    /// False at the end, and once the layer has been removed.
    bool Next() {
        m_shape->Reset();
        if (!m_cursor || m_layer.IsRetired() || !Ask(m_cursor, &IPluginShapeCursor::Next, m_shape))
            return false;
        m_shape->GetGeometry().SetLayerCode(m_layer.GetId());
        return !m_layer.IsRetired();
    }

    const GeoObject& GetShape() const { return m_shape->GetGeometry(); }
    IPluginShapeCursor& GetCursor() const { return *m_cursor.Get(); }

private:
    const JQWrpPluginLayer& m_layer;
    ComPtr<IPluginShapeCursor> m_cursor;
    ComPtr<::Private::IShapeFillInternal> m_shape = CreateShapeObject().As<::Private::IShapeFillInternal>();
};

JQWrpPluginLayer::JQWrpPluginLayer(ComPtr<ILayer> layer, MapView& map)
    : JQBaseObjLayerImpl(map.GetProject(), map.GetProject().NewLayerId(), CheckedCaptionOf(layer)),
      m_layer(std::move(layer)), m_shapeLayer(m_layer.As<IPluginShapeLayer>()),
      m_customDrawLayer(m_layer.As<IPluginCustomDrawLayer>()), m_map(map) {
    if (m_shapeLayer) {
        m_selectable = Ask(m_shapeLayer, &IPluginShapeLayer::get_Selectable);
        // Each symbol scales itself, but a layer that cannot answer is refused.
        if (Ask(m_shapeLayer, &IPluginShapeLayer::get_ScalableSymbol))
            Ask(m_shapeLayer, &IPluginShapeLayer::get_ReferenceScale);
    }
    m_tag = Ask(m_layer.As<IControlAppearance>(), &IControlAppearance::get_Tag);
    m_placementCode = Ask(m_layer.As<IControlPlacement>(), &IControlPlacement::get_PlacementCode);

    m_visible = ReadLayerVisibleState(m_tag);
    if (!m_visible)
        m_layer->put_VisibleState(VARIANT_FALSE);
}

JQWrpPluginLayer::~JQWrpPluginLayer() {
    RemoveLegendItem();
}

const std::string& JQWrpPluginLayer::GetCode() const {
    static const std::string code = "PLUGINLAYER";
    return code;
}

void JQWrpPluginLayer::CreateLegendItem() {
    if (!m_legendItem)
        m_legendItem = std::make_unique<PluginLayerLegendItemController>(m_map, *this);
}

void JQWrpPluginLayer::RemoveLegendItem() {
    m_legendItem.reset();
}

// Visibility

IJQMapLayer::Visibility JQWrpPluginLayer::IsVisible(bool) const {
    const auto alive = KeepAlive();
    VARIANT_BOOL state = VARIANT_TRUE;
    if (m_visible && m_layer->get_VisibleState(&state) == S_OK && !state)
        m_visible = false;
    return m_visible && !IsRetired() ? kVisible : kHidden;
}

void JQWrpPluginLayer::SetVisible(bool visible, bool) {
    const auto alive = KeepAlive();
    m_visible = visible;
    m_layer->put_VisibleState(ToVariantBool(visible));
    IgnoreFailure([&] { WriteLayerVisibleState(m_tag, visible); });
}

bool JQWrpPluginLayer::IsShown(int scale, DeviceType deviceType) const {
    return deviceType != DeviceTypeOverview && IsVisible(true) == kVisible &&
           Ask(m_layer, &ILayer::CheckVisible, scale, deviceType) && !IsRetired();
}

bool JQWrpPluginLayer::AreLabelsShown(int scale, DeviceType deviceType) const {
    return m_shapeLayer && Ask(m_shapeLayer, &IPluginShapeLayer::CheckLabelVisible, scale, deviceType);
}

bool JQWrpPluginLayer::IsVisibleAtScale(int scale) const {
    const auto alive = KeepAlive();
    return AnswerOr(false, [&] { return IsShown(scale, DeviceTypeWindow); });
}

bool JQWrpPluginLayer::IsLabelVisibleAtScale(int scale) const {
    const auto alive = KeepAlive();
    return AnswerOr(false, [&] { return IsShown(scale, DeviceTypeWindow) && AreLabelsShown(scale, DeviceTypeWindow); });
}

// Shapes

JQWrpPluginLayer::ShapeReader JQWrpPluginLayer::QueryShapes(const GeoRect& area) const {
    return {*this, Ask(m_shapeLayer, &IPluginShapeLayer::QueryShapes, VeskUtil::MakeMapRect(area))};
}

std::optional<JQWrpPluginLayer::ShapeReader> JQWrpPluginLayer::FindShape(std::uint32_t objectId) const {
    if (!m_shapeLayer || IsRetired())
        return std::nullopt;

    ShapeReader reader(*this, Ask(m_shapeLayer, &IPluginShapeLayer::QueryShapeById, static_cast<LONG>(objectId)));
    while (reader.Next())
        if (reader.GetShape().GetObjectId() == objectId)
            return reader;
    return std::nullopt;
}

const GeoObject* JQWrpPluginLayer::GetObject(std::uint32_t objectId) {
    const auto alive = KeepAlive();
    const bool found = AnswerOr(false, [&] {
        const auto reader = FindShape(objectId);
        if (reader)
            m_fetched = reader->GetShape();
        return reader.has_value();
    });
    return found && !IsRetired() ? &m_fetched : nullptr;
}

std::wstring JQWrpPluginLayer::GetShapeInfo(std::uint32_t objectId) {
    const auto alive = KeepAlive();
    return AnswerOr(std::wstring(), [&] {
        const auto reader = FindShape(objectId);
        return reader ? Ask(&reader->GetCursor(), &IPluginShapeCursor::get_ShapeInfo) : std::wstring();
    });
}

std::wstring JQWrpPluginLayer::GetShapeName(std::uint32_t objectId) {
    const auto alive = KeepAlive();
    return AnswerOr(std::wstring(), [&] {
        const auto reader = FindShape(objectId);
        return reader ? Ask(&reader->GetCursor(), &IPluginShapeCursor::get_Label) : std::wstring();
    });
}

std::vector<std::uint32_t> JQWrpPluginLayer::FindShapesMeeting(const GeoObject& filter) const {
    if (!m_shapeLayer)
        return {};

    const auto alive = KeepAlive();
    const auto bounds = VeskUtil::MakeMapRectRO(GeoRect(filter.x1, filter.y1, filter.x2, filter.y2));
    std::vector<std::uint32_t> found;
    for (ShapeReader reader(*this, Ask(m_shapeLayer, &IPluginShapeLayer::QueryShapes, bounds)); reader.Next();)
        if (reader.GetShape().Intersects(filter))
            found.push_back(reader.GetShape().GetObjectId());
    return found;
}

// Drawing

void JQWrpPluginLayer::Draw(IJQDevice& device, DrawTarget target) {
    MarkerPile pile(device);
    Draw(pile, target);
    pile.Draw();
}

void JQWrpPluginLayer::Draw(MarkerPile& pile, DrawTarget target) {
    const auto alive = KeepAlive();
    IJQDevice& device = pile.GetDevice();
    const DcStateGuard state(DeviceContextOf(device));
    IgnoreFailure([&] {
        const DeviceType deviceType = VeskUtil::CheckDrawType(static_cast<int>(target));
        if (!IsShown(device.GetTransform()->GetScale(), deviceType))
            return;

        if (m_customDrawLayer) {
            pile.Draw();
            Tell(m_customDrawLayer, &IPluginCustomDrawLayer::Draw, VeskUtil::LentMapDevice(device, deviceType));
        } else {
            DrawShapes(pile, deviceType);
        }
        DrawSelected(pile);
    });
}

void JQWrpPluginLayer::DrawShapes(MarkerPile& pile, DeviceType deviceType) {
    IJQDevice& device = pile.GetDevice();
    PluginShapePainter painter(pile, AreLabelsShown(device.GetTransform()->GetScale(), deviceType), std::nullopt);
    SetBkMode(DeviceContextOf(device), TRANSPARENT);

    const GeoRect area = VisibleRectOf(device);
    const auto markers = std::make_shared<ShapeMarkers>();
    if (deviceType == DeviceTypeWindow) {
        m_drawnMarkers = markers;
        m_drawnArea = area;
    }
    for (ShapeReader reader = QueryShapes(area); reader.Next();) {
        painter.DrawShape(reader.GetShape(), reader.GetCursor());
        markers->Add(reader.GetShape(), painter.GetMarker());
        if (deviceType == DeviceTypeWindow)
            m_largestMarkerExtent = painter.GetLargestMarkerExtent();
    }
}

std::vector<RECT> JQWrpPluginLayer::GetReservedPlaces(IJQDevice& device) {
    const auto alive = KeepAlive();
    auto markers = std::make_shared<ShapeMarkers>();
    IgnoreFailure([&] {
        const GeoRect area = VisibleRectOf(device);
        if (m_customDrawLayer || !IsShown(device.GetTransform()->GetScale(), DeviceTypeWindow))
            return;
        if (area.IsEqual(m_drawnArea)) {
            markers = m_drawnMarkers;
            return;
        }
        for (ShapeReader reader = QueryShapes(area); reader.Next();)
            markers->Add(reader.GetShape(), reader.GetCursor());
    });
    std::vector<RECT> places;
    IgnoreFailure([&] { markers->AddPlaces(device, places); });
    return places;
}

void JQWrpPluginLayer::DrawSelected(MarkerPile& pile) {
    // Gathered first, for the plug-in may change the selections. The first that holds a shape gives its colour.
    const SelectionSetImpl& set = GetProject().GetSelectionSet();
    std::map<std::uint32_t, COLORREF> colours;
    for (const SelectionImpl& selection : set.GetSelections()) {
        const SelectionImpl::Objects& objects = selection.GetObjects();
        for (auto object = objects.lower_bound({GetId(), 0}); object != objects.end() && object->first.first == GetId();
             ++object)
            colours.emplace(object->first.second, selection.GetColor());
    }

    for (const auto& [objectId, colour] : colours)
        DrawHighlighted(objectId, pile, colour);
    if (set.IsCurrentObject(GetId(), SelectionSetImpl::kAnyObject))
        DrawHighlighted(set.GetIdentifiedObject()->GetObjectId(), pile, ColourOf(Highlight::Identified));
}

void JQWrpPluginLayer::DrawObject(const GeoObject& object, IJQDevice& device, Highlight mode) {
    MarkerPile pile(device);
    DrawHighlighted(object.GetObjectId(), pile, mode == Highlight::None ? std::nullopt : std::optional(ColourOf(mode)));
    pile.Draw();
}

COLORREF JQWrpPluginLayer::ColourOf(Highlight mode) const {
    return GetProject().GetParam(mode == Highlight::Selected ? kParamSelectionColour : kParamIdentifyColour);
}

void JQWrpPluginLayer::DrawHighlighted(std::uint32_t objectId, MarkerPile& pile, std::optional<COLORREF> colour) {
    const auto alive = KeepAlive();
    IgnoreFailure([&] {
        if (const auto reader = FindShape(objectId))
            PluginShapePainter(pile, false, colour).DrawShape(reader->GetShape(), reader->GetCursor());
    });
}

// Clicks

GeoRect JQWrpPluginLayer::SearchArea(IJQDevice& device, tagGeoPoint point, int tolerance) const {
    const IJQDeviceTransformation& transform = *device.GetTransform();
    const double nearness = double(GetProject().GetStartScale()) / std::max(transform.GetScale(), 1) + 0.5;
    // From far out the factor alone would fall short of a marker's edge.
    const double reach = std::max(nearness, 1.0) * transform.DeviceLengthToMap(m_largestMarkerExtent + 1);
    return Inflated(GeoRect(point, point), std::max(ToCoordinate(reach), tolerance));
}

bool JQWrpPluginLayer::Identify(IJQDevice& device, const tagGeoPoint& point, double tolerance,
                                IIdentifyCallback& callback) {
    const auto alive = KeepAlive();
    return AnswerOr(true, [&] {
        if (!m_selectable || !IsShown(device.GetTransform()->GetScale(), DeviceTypeWindow))
            return true;

        const int reach = ToCoordinate(std::abs(tolerance) + 1);
        bool reported = false;
        for (ShapeReader reader = QueryShapes(SearchArea(device, point, reach)); reader.Next();) {
            if (!HitTestShape(reader.GetShape(), reach, point, device, reader.GetCursor()))
                continue;
            reported = true;
            if (!callback.OnObject(reader.GetShape()))
                break;
        }
        return !reported;
    });
}
