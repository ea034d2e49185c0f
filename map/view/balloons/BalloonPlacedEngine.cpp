#include "map/view/balloons/BalloonPlacedEngine.h"

#include "map/engine/data/JqException.h"
#include "map/engine/device/JQResourceManager.h"
#include "map/engine/device/JQTransformationDevice.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"
#include "map/view/PointedThing.h"
#include "map/view/ViewGeometry.h"
#include "map/view/tools/ToolResources.h"
#include "platform/Rect.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/Windows.h"

#include <ranges>

namespace jqMap {
namespace {

/// The right button and the wheel work on the map as if no balloon were there.
bool IsForBalloons(UINT message) {
    return message >= WM_MOUSEFIRST && message <= WM_MOUSELAST && message != WM_RBUTTONDOWN &&
           message != WM_RBUTTONUP && message != WM_RBUTTONDBLCLK && message != WM_MOUSEWHEEL;
}

} // namespace

void BalloonPlacedEngine::Clear() {
    m_passDevice = nullptr;
    RemoveBalloons();
    m_flights.clear();
    m_painter.Clear();
    m_logos.reset();
}

void BalloonPlacedEngine::RemoveBalloons() {
    m_shown.clear();
    for (const auto& [key, balloon] : std::exchange(m_balloons, {}))
        balloon->Release();
}

LogoTables& BalloonPlacedEngine::GetLogos() {
    if (!m_view.GetProject())
        throw jqcmp::JqException(L"Can not find Logotip data");
    return m_logos ? *m_logos : m_logos.emplace(m_view.GetProject()->GetDatabase());
}

BalloonPlacedEngine::BalloonPtr BalloonPlacedEngine::CreateBalloon(const BalloonSourceRecord& record) {
    return std::make_shared<BalloonPlacedObject>(m_view, record.key,
                                                 GetLogos().GetLogoRaster(record.code, record.logoIndex));
}

// Passes

bool BalloonPlacedEngine::BeginPass(IJQDevice& device) {
    if (std::exchange(m_resetRequested, false))
        RemoveBalloons();
    m_shown.clear();
    m_movement = NoteMovement(device);
    // In a pan those in sight stay, though their anchors may be too far out to be reported.
    if (m_movement == Movement::Jump)
        for (const auto& [key, balloon] : m_balloons)
            balloon->SetHidden(true);
    m_passDevice = &device;
    return !m_balloons.empty();
}

Movement BalloonPlacedEngine::NoteMovement(IJQDevice& device) {
    constexpr int kLargestScaleChangeOfPan = 100;
    const int scale = device.GetTransform()->GetScale();
    const RECT screen = PixelRectOf(device);
    const GeoRect extent = VisibleRectOf(device);
    const int lastScale = std::exchange(m_lastScale, scale);
    const RECT lastScreen = std::exchange(m_lastScreenRect, screen);
    const GeoRect lastExtent = std::exchange(m_lastExtent, extent);
    if (std::abs(std::int64_t{scale} - lastScale) > kLargestScaleChangeOfPan || screen != lastScreen ||
        !extent.BoundsMeet(lastExtent))
        return Movement::Jump;
    return extent.IsEqual(lastExtent) ? Movement::None : Movement::Pan;
}

void BalloonPlacedEngine::AddBalloon(const BalloonSourceRecord& record) {
    if (!m_passDevice)
        return;
    GetLogos().LoadLogoTable(record.code);
    auto found = m_balloons.find(record.key);
    if (found == m_balloons.end())
        found = m_balloons.emplace(record.key, CreateBalloon(record)).first;
    found->second->SetHidden(false);
    found->second->SetAnchor(record.anchor, *m_passDevice);
}

void BalloonPlacedEngine::EndPass() {
    if (IJQDevice* device = std::exchange(m_passDevice, nullptr))
        PlaceBalloons(*device);
}

GeoRect BalloonPlacedEngine::InflateObjectRect(const std::string& code, const IJQDeviceTransformation& transform,
                                               const GeoRect& rect) {
    GetLogos().LoadLogoTable(code);
    const GeoRect logo = DeviceRectToMap(transform, RectAround({}, GetLogos().GetMaxLogoSize()));
    const tagGeoPoint margin = PointSub(logo.GetMax(), logo.GetMin());
    return {PointSub(rect.GetMin(), margin), PointAdd(rect.GetMax(), margin)};
}

void BalloonPlacedEngine::PlaceBalloons(IJQDevice& device) {
    for (const auto& [key, balloon] : m_balloons)
        if (!balloon->IsHidden())
            m_shown.push_back(balloon.get());
    if (m_shown.empty())
        return;
    // This may ask plug-ins, and one may close the map.
    Reserve(device);
    m_placer.Place({m_shown.begin(), m_shown.end()}, device, m_movement);
    for (BalloonPlacedObject* balloon : m_shown)
        balloon->SetHidden(balloon->IsHidden() || !balloon->IsOnScreen(m_lastScreenRect));
    std::erase_if(m_shown, std::mem_fn(&BalloonPlacedObject::IsHidden));
    std::ranges::sort(m_shown, [](auto* a, auto* b) { return PlacedObject::DrawOrderLess(*a, *b); });
}

void BalloonPlacedEngine::Reserve(IJQDevice& device) {
    const POINT origin = MapToDevice(*device.GetTransform(), CentreOf(m_view.GetProject()->GetExtent()));
    std::vector<RECT> places = m_view.GetProject()->GetReservedPlaces(device);
    for (int index = 0; index < m_view.GetGraphicCount(); ++index)
        if (const IJQGraphic* graphic = m_view.GetGraphic(index))
            std::ranges::copy(graphic->GetReservedPlaces(device), std::back_inserter(places));
    m_placer.Reserve(places, device, origin);
}

// The graphic

void BalloonPlacedEngine::UpdatePosition() {
    if (m_flying) {
        if (m_flightProgress)
            for (const FlightEntry& flight : m_flights)
                flight.action->Step(*m_flightProgress);
    } else if (IJQDevice* device = m_view.GetTransformationDevice()) {
        for (BalloonPlacedObject* balloon : m_shown)
            balloon->SetAnchor(balloon->GetMapAnchor(), *device);
    }
}

std::vector<const BalloonPlacedObject*> BalloonPlacedEngine::GetShownBalloons() const {
    std::vector<const BalloonPlacedObject*> shown;
    if (m_flying) {
        for (const FlightEntry& flight : m_flights)
            shown.push_back(flight.balloon.get());
        return shown;
    }
    shown.assign(m_shown.begin(), m_shown.end());
    std::ranges::stable_partition(shown, std::not_fn(&BalloonPlacedObject::IsHighlighted));
    return shown;
}

void BalloonPlacedEngine::Draw(IJQDevice& device) {
    RECT clip{};
    GetClipBox(DeviceContextOf(device), &clip);
    AggCanvas canvas(device);
    for (const BalloonPlacedObject* balloon : GetShownBalloons())
        if (RECT bounds = balloon->GetBounds(); IntersectRect(&bounds, &bounds, &clip))
            balloon->Draw(canvas, m_painter);
}

// The mouse

std::optional<PointedThing> BalloonPlacedEngine::FindThingAt(POINT point, tagGeoPoint) {
    const BalloonPlacedObject* balloon = FindBalloonAt(point);
    if (!balloon)
        return std::nullopt;
    return PointedThing{.object = FoundObject{balloon->GetKey().layerId, balloon->GetKey().objectId}};
}

bool BalloonPlacedEngine::ProcessMessage(UINT message, WPARAM, LPARAM lParam) {
    if (m_shown.empty())
        return false;
    if (message == WM_MOUSELEAVE)
        SetHighlight(nullptr);
    if (message == WM_SETCURSOR)
        return LOWORD(lParam) == HTCLIENT && OnSetCursor();
    if (!IsForBalloons(message))
        return false;
    BalloonPlacedObject* hit = FindBalloonAt(PointFromLParam(lParam));
    if (hit && message == WM_LBUTTONDOWN)
        hit->Press(PointFromLParam(lParam));
    SetHighlight(hit);
    return hit != nullptr;
}

BalloonPlacedObject* BalloonPlacedEngine::FindBalloonAt(POINT point) const {
    const auto found = std::find_if(m_shown.rbegin(), m_shown.rend(), [&](const BalloonPlacedObject* balloon) {
        const RECT picture = balloon->GetPictureRect();
        return PtInRect(&picture, point);
    });
    return found == m_shown.rend() ? nullptr : *found;
}

bool BalloonPlacedEngine::OnSetCursor() {
    if (!FindBalloonAt(PointerIn(m_view))) {
        SetHighlight(nullptr);
        return false;
    }
    if (const auto cursor = m_view.GetResourceManager().GetCursor(kCursorBalloon))
        SetCursor(cursor->GetHandle());
    return true;
}

void BalloonPlacedEngine::SetHighlight(BalloonPlacedObject* next) {
    RECT changed{};
    for (BalloonPlacedObject* balloon : m_shown) {
        if (balloon->IsHighlighted() == (balloon == next))
            continue;
        balloon->SetHighlighted(balloon == next);
        changed = Joined(changed, balloon->GetBounds());
    }
    if (next && !IsRectEmpty(&changed)) {
        std::erase(m_shown, next);
        m_shown.push_back(next);
    }
    if (const RECT window = DeviceRectOf(*TransformOf(m_view)); IntersectRect(&changed, &changed, &window))
        m_view.InvalidateArea(&changed, true);
}

} // namespace jqMap
