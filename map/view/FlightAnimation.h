#pragma once

#include "map/view/IJQMapView.h"

namespace jqMap {

/// The course of a flight from what a view shows to another rectangle. The centre moves evenly along a straight line.
/// The scale changes evenly too, or on a long way rises along a parabola until both places would be in sight, and then
/// the last step is eased over four frames.
class FlightAnimation {
public:
    struct Frame {
        tagGeoPoint centre;
        int scale;
        double progress; ///< from 0 to 1
    };

    /// The view must have a project.
    FlightAnimation(const IJQMapView& view, const GeoRect& target);

    /// With the window's proportions.
    const GeoRect& GetTarget() const { return m_target; }
    int GetFrameCount() const;
    Frame GetFrame(int number) const;

private:
    void PlanCurve(int highestScale);
    double GetCurveScale(double travelled) const;

    GeoRect m_target;
    tagGeoPoint m_start;
    tagGeoPoint m_way;
    double m_distance;
    int m_startScale;
    int m_targetScale;
    int m_steps;
    bool m_curved = false;
    double m_quadratic = 0; ///< of the scale as a function of the distance travelled
    double m_linear = 0;
};

} // namespace jqMap
