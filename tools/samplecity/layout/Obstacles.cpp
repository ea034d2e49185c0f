#include "tools/samplecity/layout/Obstacles.h"

namespace SampleCity {
namespace {

/// Rounds off the spikes of a ring given by its radii, never reaching further than it did.
std::vector<double> Smoothed(const std::vector<double>& radii) {
    const auto blend = [](const std::vector<double>& values, auto combine) {
        std::vector<double> result;
        for (std::size_t i = 0, count = values.size(); i < count; ++i)
            result.push_back(combine(values[(i + count - 1) % count], values[i], values[(i + 1) % count]));
        return result;
    };
    const auto lowest = [](double a, double b, double c) { return std::min({a, b, c}); };
    const auto mean = [](double a, double b, double c) { return (a + b + c) / 3; };
    return blend(blend(blend(blend(radii, lowest), lowest), mean), mean);
}

} // namespace

Obstacles::Obstacles(const RoadGraph& graph, const StreetPlan& plan) {
    constexpr double kShore = 10;
    for (const Link& link : graph.links)
        Add(link.path, MarginOf(link.roadClass));
    Add(plan.railway, kRailwayMargin);
    Add(Closed(plan.riverOutline), kShore);
}

void Obstacles::Add(const Path& path, double margin) {
    for (std::size_t i = 1; i < path.size(); ++i) {
        m_grid.Add(m_strips.size(), path[i - 1], path[i], margin);
        m_strips.push_back({path[i - 1], path[i], margin});
    }
}

std::vector<Strip> Obstacles::Near(Vec centre, double radius) const {
    std::vector<Index> found;
    m_grid.Visit(centre, radius, [&](Index strip) { found.push_back(strip); });
    std::ranges::sort(found);
    found.erase(std::unique(found.begin(), found.end()), found.end());

    std::vector<Strip> strips;
    for (const Index index : found) {
        const Strip& strip = m_strips[index];
        if (Distance(centre, Nearest(centre, strip.from, strip.to)) < radius + strip.margin)
            strips.push_back(strip);
    }
    return strips;
}

bool Obstacles::IsFree(Vec centre, double radius) const {
    return Near(centre, radius).empty();
}

Path Obstacles::GrowPatch(Vec centre, double radius, double gap, Random& random) const {
    constexpr int kRays = 72;
    constexpr int kRipples = 8;
    std::vector<double> radii(kRays, radius);
    for (int ripple = 2; ripple <= kRipples; ++ripple) {
        const double phase = random.Uniform(0, kFullTurn);
        const double height = radius * random.Uniform(0.1, 0.4) / ripple;
        for (int ray = 0; ray < kRays; ++ray)
            radii[ray] += height * std::sin(phase + kFullTurn * ripple * ray / kRays);
    }
    for (int ray = 0; ray < kRays; ++ray) {
        double reach = gap / 2;
        while (reach < radii[ray] && IsFree(centre + Heading(kFullTurn * ray / kRays) * (reach + gap), gap))
            reach += gap;
        radii[ray] = std::min(radii[ray], reach);
    }
    Path ring;
    for (const double reach : Smoothed(radii))
        ring.push_back(centre + Heading(kFullTurn * ring.size() / kRays) * reach);
    return ring;
}

} // namespace SampleCity
