#include "tools/samplecity/layout/Site.h"

namespace SampleCity {
namespace {

// Two convex shapes are apart when their shadows on the direction of some side are.

bool AreApart(const Plot& a, const Plot& b, double gap) {
    const Vec between = b.centre - a.centre;
    const auto separates = [&](Vec direction) {
        return std::abs(Dot(between, direction)) > a.Reach(direction) + b.Reach(direction) + gap;
    };
    return separates(a.axis) || separates(Right(a.axis)) || separates(b.axis) || separates(Right(b.axis));
}

bool AreApart(const Plot& plot, const Strip& strip) {
    const auto separates = [&](Vec direction) {
        const double from = Dot(strip.from - plot.centre, direction);
        const double to = Dot(strip.to - plot.centre, direction);
        const double reach = plot.Reach(direction) + strip.margin;
        return std::min(from, to) > reach || std::max(from, to) < -reach;
    };
    return separates(plot.axis) || separates(Right(plot.axis)) || separates(Right(Unit(strip.to - strip.from)));
}

} // namespace

Site::Site(const Block& block, const Obstacles& obstacles) : m_block(block) {
    constexpr double kFence = 3;
    for (const Vec corner : block.ring)
        m_radius = std::max(m_radius, Distance(corner, block.centre));
    m_strips = obstacles.Near(block.centre, m_radius);
    // Not every side of a block has a road.
    for (std::size_t i = 0; i < block.ring.size(); ++i)
        m_strips.push_back({block.ring[i], block.ring[(i + 1) % block.ring.size()], kFence});
}

bool Site::Claim(const Plot& plot, double gap) {
    // The latest plots are the likeliest to be in the way.
    const bool isFree =
        Contains(m_block.ring, plot.centre) &&
        std::all_of(m_plots.rbegin(), m_plots.rend(), [&](const Plot& other) { return AreApart(plot, other, gap); }) &&
        std::ranges::all_of(m_strips, [&](const Strip& strip) { return AreApart(plot, strip); });
    if (isFree)
        m_plots.push_back(plot);
    return isFree;
}

} // namespace SampleCity
