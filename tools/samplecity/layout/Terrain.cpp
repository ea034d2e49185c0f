#include "tools/samplecity/layout/Terrain.h"

namespace SampleCity {
namespace {

constexpr double kOvertone = 1.73;
constexpr double kOvertoneShare = 0.3;

struct Sway {
    double length;
    double amplitude;
};
constexpr Sway kSways[] = {{19'000, 620}, {5200, 135}, {1500, 22}};

/// How far the outline swings, as a share of the radius, for two, three... bulges around it.
constexpr double kBulges[] = {0.10, 0.09, 0.05, 0.06, 0.03, 0.04, 0.02, 0.025, 0.02};
constexpr double kFarthestOutline = 1.4;
constexpr double kCountrysideWidth = 900;

} // namespace

Wave::Wave(double length, Random& random)
    : m_frequency(kFullTurn / length), m_phases{random.Uniform(0, kFullTurn), random.Uniform(0, kFullTurn)} {}

double Wave::At(double position) const {
    const double angle = position * m_frequency;
    return (1 - kOvertoneShare) * std::sin(angle + m_phases[0]) +
           kOvertoneShare * std::sin(angle * kOvertone + m_phases[1]);
}

double Wave::SlopeAt(double position) const {
    return At(position + 0.5) - At(position - 0.5);
}

Terrain::Terrain(const Profile& profile, Random& random)
    : m_profile(profile),
      m_riverY(-0.12 * profile.radius - 2 * profile.valleyWidth), m_satellite{0, kFarthestOutline * profile.radius +
                                                                                     2 * profile.satelliteRadius},
      m_turn(Heading(random.Uniform(-0.45, -0.15))), m_meanderLength(28 * profile.valleyWidth),
      m_meander(m_meanderLength, random), m_patches{Wave(5 * profile.quarterSize, random),
                                                    Wave(6 * profile.quarterSize, random)} {
    const double reach = kFarthestOutline * profile.radius + kCountrysideWidth;
    m_low = {-reach, -reach};
    m_high = {reach, m_satellite.y + profile.satelliteRadius + kCountrysideWidth};
    for (const Sway& sway : kSways)
        m_sways.push_back({Wave(sway.length, random), Wave(sway.length, random)});
    for (std::size_t i = 0; i < std::size(kBulges); ++i)
        m_outlinePhases.push_back(random.Uniform(0, kFullTurn));
}

double Terrain::Remoteness(Vec onSheet) const {
    return std::min(RemotenessFrom(onSheet, m_profile.radius),
                    RemotenessFrom(onSheet - m_satellite, m_profile.satelliteRadius));
}

Index Terrain::SettlementAt(Vec onSheet) const {
    return Distance(onSheet, m_satellite) < 2 * m_profile.satelliteRadius ? 1 : 0;
}

double Terrain::Patchiness(Vec onSheet) const {
    return (m_patches.first.At(onSheet.x + 0.4 * onSheet.y) + m_patches.second.At(onSheet.y - 0.3 * onSheet.x)) / 2;
}

Vec Terrain::Bend(Vec onSheet) const {
    Vec point = Meander(onSheet);
    for (std::size_t i = 0; i < m_sways.size(); ++i) {
        point.x += kSways[i].amplitude * m_sways[i].first.At(point.y);
        point.y += kSways[i].amplitude * m_sways[i].second.At(point.x);
    }
    const double margin = Length(m_high) + 2 * kCountrysideWidth;
    return m_turn * point.x + Right(m_turn) * point.y + Vec{margin, margin};
}

Path Terrain::Bend(Vec from, Vec to) const {
    constexpr double kLongestStep = 45;
    const int steps = static_cast<int>(Distance(from, to) / kLongestStep) + 1;
    Path path;
    for (int step = 0; step < steps; ++step)
        path.push_back(Bend(Mix(from, to, static_cast<double>(step) / steps)));
    path.push_back(Bend(to));
    return path;
}

double Terrain::RemotenessFrom(Vec offset, double radius) const {
    const double angle = Angle(offset);
    double swing = 1;
    for (std::size_t i = 0; i < std::size(kBulges); ++i)
        swing += kBulges[i] * std::sin((i + 2) * angle + m_outlinePhases[i]);
    return Length(offset) / (radius * swing);
}

/// Near the river the land turns with it, so that streets still come down to the bank squarely.
Vec Terrain::Meander(Vec point) const {
    const double amplitude = 0.09 * m_meanderLength;
    const double inland = point.y - m_riverY;
    const auto fading = [&](double width) { return std::exp(-std::pow(inland / (width * m_meanderLength), 2)); };
    return {point.x - 0.7 * inland * amplitude * m_meander.SlopeAt(point.x) * fading(0.13),
            point.y + amplitude * m_meander.At(point.x) * fading(0.24)};
}

} // namespace SampleCity
