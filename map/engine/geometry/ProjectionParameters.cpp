#include "map/engine/geometry/ProjectionParameters.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>
#include <stdexcept>

// The series and their letters are those of the transverse Mercator projection in the USGS working manual.
namespace jqMap {
namespace {

constexpr double kScaleFactor = 0.9996;
constexpr double kFalseEasting = 500'000;
constexpr double kSouthernFalseNorthing = 10'000'000;
constexpr int kZoneCount = 60;
constexpr char kInvalidFormat[] = "Invalid format!";

class Tokens {
public:
    explicit Tokens(std::string_view text) : m_rest(text) {}

    bool AtEnd() const { return m_rest.find_first_not_of(kSeparators) == std::string_view::npos; }

    /// A quoted name is one token.
    std::string_view Next() {
        if (AtEnd())
            throw std::runtime_error(kInvalidFormat);
        m_rest.remove_prefix(m_rest.find_first_not_of(kSeparators));
        const bool quoted = m_rest.starts_with('"');
        m_rest.remove_prefix(quoted);
        const std::string_view token = m_rest.substr(0, m_rest.find_first_of(quoted ? "\"" : kTokenEnds));
        m_rest.remove_prefix(std::min(token.size() + quoted, m_rest.size()));
        return token;
    }

private:
    static constexpr std::string_view kTokenEnds = "\" [],\n\r\t";
    static constexpr std::string_view kSeparators = kTokenEnds.substr(1);

    std::string_view m_rest;
};

/// 0 when the token does not begin with a number.
template <class Number>
Number LeadingNumber(std::string_view token) {
    token.remove_prefix(token.starts_with('+'));
    Number value = 0;
    std::from_chars(token.data(), token.data() + token.size(), value);
    return value;
}

double Power(double base, int exponent) {
    double result = 1;
    while (exponent-- > 0)
        result *= base;
    return result;
}

double MeridianFactor(double e2) {
    return 1 - e2 / 4 - 3 * Power(e2, 2) / 64 - 5 * Power(e2, 3) / 256;
}

/// What the series need of a latitude.
struct Terms {
    Terms(const ProjectionParameters& projection, double latitude)
        : w(1 - projection.eccentricitySquared * Power(std::sin(latitude), 2)),
          n(projection.semiMajorAxis / std::sqrt(w)), t(Power(std::tan(latitude), 2)),
          ep2(projection.secondEccentricitySquared), c(ep2 * Power(std::cos(latitude), 2)) {}

    double w, n, t, ep2, c;
};

} // namespace

ProjectionParameters::ProjectionParameters(std::string_view text) {
    bool hasSpheroid = false;
    for (Tokens tokens(text); !tokens.AtEnd();) {
        const std::string_view token = tokens.Next();
        if (token == "PROJCS") {
            SetZone(tokens.Next());
        } else if (token == "SPHEROID") {
            tokens.Next();
            const double axis = LeadingNumber<double>(tokens.Next());
            SetSpheroid(axis, LeadingNumber<double>(tokens.Next()));
            hasSpheroid = true;
        }
    }
    if (!hasSpheroid || zone == 0)
        throw std::runtime_error(kInvalidFormat);
}

void ProjectionParameters::SetSpheroid(double axis, double inverseFlattening) {
    semiMajorAxis = axis;
    flattening = inverseFlattening == 0 ? 0 : 1 / inverseFlattening; // 0 is how a sphere is written
    semiMinorAxis = (1 - flattening) * axis;
    eccentricitySquared = 2 * flattening - flattening * flattening;
    secondEccentricitySquared = eccentricitySquared / (1 - eccentricitySquared);
}

void ProjectionParameters::SetZone(std::string_view projectionName) {
    zone = LeadingNumber<int>(projectionName.substr(projectionName.rfind('_') + 1));
    if (zone < 1 || zone > kZoneCount)
        throw std::runtime_error(kInvalidFormat);
    centralMeridian = (6 * zone - 183) * std::numbers::pi / 180;
    southern = !projectionName.ends_with('N');
    falseNorthing = southern ? kSouthernFalseNorthing : 0;
}

double ProjectionParameters::MeridianArc(double latitude) const {
    const double e2 = eccentricitySquared;
    const double e4 = Power(e2, 2);
    const double e6 = Power(e2, 3);
    return semiMajorAxis *
           (MeridianFactor(e2) * latitude - (3 * e2 / 8 + 3 * e4 / 32 + 45 * e6 / 1024) * std::sin(2 * latitude) +
            (15 * e4 / 256 + 45 * e6 / 1024) * std::sin(4 * latitude) - 35 * e6 / 3072 * std::sin(6 * latitude));
}

double ProjectionParameters::UtmEasting(double longitude, double latitude) const {
    const auto [w, n, t, ep2, c] = Terms(*this, latitude);
    const double a = std::cos(latitude) * (longitude - centralMeridian);
    const double series =
        a + (1 - t + c) * Power(a, 3) / 6 + (5 - 18 * t + t * t + 72 * c - 58 * ep2) * Power(a, 5) / 120;
    return kScaleFactor * n * series + kFalseEasting;
}

double ProjectionParameters::UtmNorthing(double longitude, double latitude) const {
    const auto [w, n, t, ep2, c] = Terms(*this, latitude);
    const double a = std::cos(latitude) * (longitude - centralMeridian);
    const double series = a * a / 2 + (5 - t + 9 * c + 4 * c * c) * Power(a, 4) / 24 +
                          (61 - 58 * t + t * t + 600 * c - 330 * ep2) * Power(a, 6) / 720;
    return kScaleFactor * (MeridianArc(latitude) + n * std::tan(latitude) * series) + falseNorthing;
}

double ProjectionParameters::FootpointMu(double northing) const {
    return (northing - falseNorthing) / kScaleFactor / (semiMajorAxis * MeridianFactor(eccentricitySquared));
}

double ProjectionParameters::FootpointLatitude(double northing) const {
    const double mu = FootpointMu(northing);
    const double root = std::sqrt(1 - eccentricitySquared);
    const double e1 = (1 - root) / (1 + root);
    return mu + (3 * e1 / 2 - 27 * Power(e1, 3) / 32) * std::sin(2 * mu) +
           (21 * e1 * e1 / 16 - 55 * Power(e1, 4) / 32) * std::sin(4 * mu) +
           151 * Power(e1, 3) / 96 * std::sin(6 * mu) + 1097 * Power(e1, 4) / 512 * std::sin(8 * mu);
}

double ProjectionParameters::UtmToLatitude(double easting, double northing) const {
    const double footpoint = FootpointLatitude(northing);
    const auto [w, n, t, ep2, c] = Terms(*this, footpoint);
    const double r = semiMajorAxis * (1 - eccentricitySquared) / (w * std::sqrt(w));
    const double d = (easting - kFalseEasting) / (n * kScaleFactor);
    const double series = d * d / 2 - (5 + 3 * t + 10 * c - 4 * c * c - 9 * ep2) * Power(d, 4) / 24 +
                          (61 + 90 * t + 298 * c + 45 * t * t - 252 * ep2 - 3 * c * c) * Power(d, 6) / 720;
    return footpoint - n * std::tan(footpoint) / r * series;
}

double ProjectionParameters::UtmToLongitude(double easting, double northing) const {
    const double footpoint = FootpointLatitude(northing);
    const auto [w, n, t, ep2, c] = Terms(*this, footpoint);
    const double d = (easting - kFalseEasting) / (n * kScaleFactor);
    const double series = d - (1 + 2 * t + c) * Power(d, 3) / 6 +
                          (5 - 2 * c + 28 * t - 3 * c * c + 8 * ep2 + 24 * t * t) * Power(d, 5) / 120;
    return centralMeridian + series / std::cos(footpoint);
}

} // namespace jqMap
