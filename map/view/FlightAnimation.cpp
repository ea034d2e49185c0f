#include "map/view/FlightAnimation.h"

#include "map/view/ViewGeometry.h"
#include "platform/Rect.h"

namespace jqMap {
namespace {

constexpr int kFewestSteps = 2;
constexpr int kMostSteps = 20;
constexpr int kStepsPerWindow = 15;
constexpr int kLargeScaleChange = 1000;
constexpr int kSmallScaleChange = 100;
/// How much of the last step is done in each of its frames.
constexpr double kEasing[] = {0.4, 0.7, 0.9, 1.0};

/// Of a x² + b x + c with b >= 0, the one of greater magnitude first; none when a is 0.
std::vector<double> RealRoots(double a, double b, double c) {
    const double discriminant = b * b - 4 * a * c;
    if (a == 0 || discriminant < 0)
        return {};
    const double q = -(b + std::sqrt(discriminant)) / 2;
    return discriminant == 0 ? std::vector{q / a} : std::vector{q / a, c / q};
}

int CountSteps(int pixels, int windowWidth, int scaleChange) {
    if (scaleChange > kLargeScaleChange)
        return kMostSteps;
    const int steps = pixels / std::max(windowWidth / kStepsPerWindow, 1);
    return steps == 0 ? kFewestSteps : std::min(steps, kMostSteps);
}

} // namespace

FlightAnimation::FlightAnimation(const IJQMapView& view, const GeoRect& target)
    : m_target(view.FitExtent(target)), m_start(CentreOf(view.GetExtent())),
      m_way(PointSub(CentreOf(m_target), m_start)), m_distance(PointLength(m_way)),
      m_startScale(view.GetCurrentScale()), m_targetScale(view.GetFitScale(m_target)) {
    const IJQDeviceTransformation& transform = *TransformOf(view);
    const int pixels = ToCoordinate(transform.MapLengthToDevice(m_distance));
    const int windowWidth = Width(DeviceRectOf(transform));
    const int scaleChange = std::abs(m_targetScale - m_startScale);
    m_steps = CountSteps(pixels, windowWidth, scaleChange);
    if (pixels > 2 * windowWidth || scaleChange > kSmallScaleChange)
        PlanCurve(std::min(view.GetFitScale(Union(view.GetExtent(), m_target)), view.GetMaxScale()));
}

void FlightAnimation::PlanCurve(int highestScale) {
    // A parabola through the start turns at the highest scale when quadratic = linear² / turn.
    const double turn = 4.0 * (m_startScale - highestScale);
    if (turn == 0)
        return;
    const auto roots = RealRoots(m_distance * m_distance / turn, m_distance, m_startScale - m_targetScale);
    for (std::size_t index = 0; index < roots.size() && !m_curved; ++index) {
        m_linear = roots[index];
        m_quadratic = m_linear * m_linear / turn;
        m_curved = index > 0 || ToCoordinate(GetCurveScale(m_distance / 2)) >= std::min(m_startScale, m_targetScale);
    }
}

double FlightAnimation::GetCurveScale(double travelled) const {
    return m_startScale + (m_quadratic * travelled + m_linear) * travelled;
}

int FlightAnimation::GetFrameCount() const {
    return m_steps + (m_curved ? std::ssize(kEasing) : 1);
}

FlightAnimation::Frame FlightAnimation::GetFrame(int number) const {
    const double stepsDone = m_curved && number >= m_steps ? m_steps - 1 + kEasing[number - m_steps] : number;
    const double share = stepsDone / m_steps;
    const int scale = m_curved ? ToCoordinate(GetCurveScale(share * m_distance))
                               : m_startScale + number * ((m_targetScale - m_startScale) / m_steps);
    return {PointAdd(m_start, PointScale(m_way, share)), scale, double(number) / (GetFrameCount() - 1)};
}

} // namespace jqMap
