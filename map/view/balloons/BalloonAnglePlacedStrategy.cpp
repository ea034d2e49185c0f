#include "map/view/balloons/BalloonAnglePlacedStrategy.h"

#include "map/engine/device/IJQDevice.h"

#include <cmath>
#include <numbers>

namespace jqMap {
namespace {

constexpr int kRadii[] = {80, 150, 300, 500}; // tenths of a millimetre
constexpr double kAngles[] = {std::numbers::pi / 2, 0, std::numbers::pi / 4};

} // namespace

void BalloonAnglePlacedStrategy::Start(IJQDevice& device, SIZE size) {
    m_half = {size.cx / 2, size.cy / 2};
    m_next = 0;
    if (!m_candidates.empty())
        return;
    const auto pixels = [&](double tenths) { return device.GetGraphLibScale()->ToDevicePixels(int(tenths)); };
    for (int level = 1; const int radius : kRadii) {
        for (const double angle : kAngles)
            AddCandidates({pixels(radius * std::cos(angle)), pixels(radius * std::sin(angle))}, level);
        ++level;
    }
}

void BalloonAnglePlacedStrategy::AddCandidates(SIZE gap, int level) {
    for (const int down : gap.cy != 0 ? std::vector{-1, 1} : std::vector{0})
        for (const int across : {1, -1})
            m_candidates.push_back({gap, {across, down}, level});
}

std::optional<BalloonPosition> BalloonAnglePlacedStrategy::NextPosition() {
    if (m_next >= m_candidates.size())
        return std::nullopt;
    const auto& [gap, direction, level] = m_candidates[m_next++];
    return BalloonPosition{{direction.x * (gap.cx + m_half.cx), direction.y * (gap.cy + m_half.cy)}, level};
}

} // namespace jqMap
