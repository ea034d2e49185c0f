#pragma once

#include "map/view/balloons/BalloonPainter.h"
#include "map/view/balloons/BalloonPlacedObject.h"
#include "map/view/balloons/BalloonPlacer.h"
#include "map/view/balloons/FlyingActions.h"
#include "map/view/balloons/LogoTables.h"

namespace jqMap {

/// The balloons of one view: it keeps one for each object that the logo layers have reported, places them, draws them
/// over the map and hands them the mouse. Flights are in BalloonFlightPlanning.cpp.
class BalloonPlacedEngine final : public IBalloonPlacedEngine, public IJQGraphic, public IFlyingBalloonEngine {
public:
    explicit BalloonPlacedEngine(IJQMapView& view) : m_view(view) {}

    /// Forgets balloons and logos, for a view that lets go of its project.
    void Clear();
    /// Those that are drawn now, in a flight too, from the lowest up.
    std::vector<const BalloonPlacedObject*> GetShownBalloons() const;

    void RequestReset() override { m_resetRequested = true; }
    bool BeginPass(IJQDevice& device) override;
    void AddBalloon(const BalloonSourceRecord& record) override;
    void EndPass() override;
    GeoRect InflateObjectRect(const std::string& code, const IJQDeviceTransformation& transform,
                              const GeoRect& rect) override;

    bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Draw(IJQDevice& device) override;
    void UpdatePosition() override;
    std::optional<PointedThing> FindThingAt(POINT point, tagGeoPoint place) override;
    bool LeavesMouseToTools() const override { return true; }
    RECT GetBounds() override { return m_lastScreenRect; }
    std::string GetName() const override { return "balloon_engine"; }
    int GetZOrder() const override { return 0; }
    bool IsOwnedElsewhere() const override { return true; }

    void StartFlight(const GeoRect& target) override;
    void SetFlightStep(double progress) override { m_flightProgress = progress; }
    void EndFlight() override;

private:
    using BalloonPtr = std::shared_ptr<BalloonPlacedObject>;
    using BalloonsByKey = std::map<BalloonKey, BalloonPtr>;

    struct FlightEntry {
        BalloonPtr balloon; ///< a copy; the engine's own rests
        std::unique_ptr<Balloon::IFlyingAction> action;
    };

    LogoTables& GetLogos();
    BalloonPtr CreateBalloon(const BalloonSourceRecord& record);
    void RemoveBalloons();
    /// Since the last pass.
    Movement NoteMovement(IJQDevice& device);
    void PlaceBalloons(IJQDevice& device);
    /// Whatever balloons have to leave free in that part of the map.
    void Reserve(IJQDevice& device);

    BalloonPlacedObject* FindBalloonAt(POINT point) const;
    bool OnSetCursor();
    void SetHighlight(BalloonPlacedObject* next);

    void PlanFlight(const GeoRect& target);
    BalloonsByKey PlaceAtTarget(const GeoRect& target);
    BalloonsByKey CopyPresentBalloons();
    void AddGlide(const BalloonPlacedObject& present, const BalloonPtr& arriving);
    template <class Action>
    void AddFading(const BalloonPtr& balloon);

    IJQMapView& m_view;
    std::optional<LogoTables> m_logos;
    BalloonPainter m_painter;
    BalloonPlacer m_placer;
    BalloonsByKey m_balloons;                  ///< the hidden ones too, which keep their offsets for their return
    std::vector<BalloonPlacedObject*> m_shown; ///< in drawing order; empty from BeginPass to EndPass

    IJQDevice* m_passDevice = nullptr;
    int m_lastScale = -1;
    RECT m_lastScreenRect{};
    GeoRect m_lastExtent;
    Movement m_movement = Movement::Jump;
    bool m_resetRequested = false;

    bool m_flying = false;
    std::vector<FlightEntry> m_flights;
    std::optional<double> m_flightProgress;
};

} // namespace jqMap
