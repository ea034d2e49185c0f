#include "map/view/balloons/BalloonPlacedEngine.h"

#include "core/log/Log.h"
#include "map/engine/device/JQTransformationDevice.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/view/IJQMapView.h"
#include "map/view/balloons/JQBullonLayerImpl.h"

namespace jqMap {
namespace {

std::vector<BalloonSourceRecord> CollectRecords(const IJQMapProject& project, IJQDevice& device) {
    std::vector<BalloonSourceRecord> records;
    for (const auto& layer : project.GetLayers())
        if (auto* logos = dynamic_cast<JQBullonLayerImpl*>(layer.get());
            logos && logos->IsVisible(true) != IJQMapLayer::kHidden)
            std::ranges::move(logos->CollectRecords(device), std::back_inserter(records));
    return records;
}

} // namespace

void BalloonPlacedEngine::StartFlight(const GeoRect& target) {
    if (m_flying || !m_view.GetTransformationDevice())
        return;
    try {
        PlanFlight(target);
    } catch (const std::exception& error) {
        // The map flies as far as it can be drawn, and so it does without its balloons.
        VeskLog::Log<VeskLog::lvl::ERROR>(L"MapView") << "can't plan the balloons' flight: " << error.what();
        m_flights.clear();
    }
    // The first pass after the flight then places them just as the plan did.
    m_shown.clear();
    for (const auto& [key, balloon] : m_balloons) {
        balloon->ForgetPosition();
        balloon->SetHidden(true);
    }
    m_lastScale = -1;
    m_flying = true;
    m_flightProgress.reset();
}

void BalloonPlacedEngine::EndFlight() {
    m_flying = false;
    m_flights.clear();
}

void BalloonPlacedEngine::PlanFlight(const GeoRect& target) {
    BalloonsByKey leaving = CopyPresentBalloons();
    for (const auto& [key, arriving] : PlaceAtTarget(target)) {
        if (const auto present = leaving.extract(key))
            AddGlide(*present.mapped(), arriving);
        else
            AddFading<Balloon::FlyingBorning>(arriving);
    }
    for (const auto& [key, balloon] : leaving)
        AddFading<Balloon::FlyingDeath>(balloon);
    for (const FlightEntry& flight : m_flights)
        flight.action->Step(0);
    std::ranges::sort(m_flights, [](auto& a, auto& b) { return PlacedObject::DrawOrderLess(*a.balloon, *b.balloon); });
}

BalloonPlacedEngine::BalloonsByKey BalloonPlacedEngine::CopyPresentBalloons() {
    BalloonsByKey present;
    for (const BalloonPlacedObject* balloon : m_shown)
        present[balloon->GetKey()] = std::make_shared<BalloonPlacedObject>(*balloon);
    return present;
}

BalloonPlacedEngine::BalloonsByKey BalloonPlacedEngine::PlaceAtTarget(const GeoRect& target) {
    JQTransformationDevice device(m_view.GetProject(), PixelRectOf(*m_view.GetTransformationDevice()));
    device.SetPixelsPerMillimetre(GetPixelsPerMillimetre(nullptr));
    device.SetMapBounds(target);

    BalloonsByKey arriving;
    std::vector<PlacedObject*> objects;
    for (const BalloonSourceRecord& record : CollectRecords(*m_view.GetProject(), device)) {
        BalloonPtr& balloon = arriving[record.key];
        if (!balloon) {
            balloon = CreateBalloon(record);
            objects.push_back(balloon.get());
        }
        balloon->SetAnchor(record.anchor, device);
    }
    Reserve(device);
    m_placer.Place(std::move(objects), device, Movement::Jump);
    std::erase_if(arriving, [](const auto& entry) { return entry.second->IsHidden(); });
    return arriving;
}

void BalloonPlacedEngine::AddGlide(const BalloonPlacedObject& present, const BalloonPtr& arriving) {
    using namespace Balloon;
    const auto anchor =
        std::make_shared<GeoLinearFlyingStrategy>(m_view, present.GetMapAnchor(), arriving->GetMapAnchor());
    const auto centre =
        std::make_shared<MovingVectorFlyingStrategy>(anchor, present.GetOffset(), arriving->GetOffset());
    arriving->SetHighlighted(present.IsHighlighted());
    m_flights.push_back({arriving, std::make_unique<FlyingAnimation>(arriving, anchor, centre)});
}

template <class Action>
void BalloonPlacedEngine::AddFading(const BalloonPtr& balloon) {
    const auto anchor = std::make_shared<Balloon::GeoFixedFlyingStrategy>(m_view, balloon->GetMapAnchor());
    const auto centre = std::make_shared<Balloon::FixedVectorFlyingStrategy>(anchor, balloon->GetOffset());
    m_flights.push_back({balloon, std::make_unique<Action>(balloon, anchor, centre)});
}

} // namespace jqMap
