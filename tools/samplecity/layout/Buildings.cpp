#include "tools/samplecity/layout/Buildings.h"

#include "tools/samplecity/layout/Site.h"
#include "tools/samplecity/words/PlaceWords.h"

#include <span>

namespace SampleCity {
namespace {

enum class Form { Box, Ell, Horseshoe, Courtyard, Aitch, Cross, Stepped, Porch };

struct Range {
    double low;
    double high;
};

/// A type of building; lengths are in metres.
struct Design {
    double weight;
    Form form;
    Purpose purpose;
    Range width;
    Range depth;
    std::uint32_t fewestFloors;
    std::uint32_t mostFloors;
};

// clang-format off
constexpr Design kCentreFronts[] = {
    {5.0, Form::Box,       Purpose::Flats,   {18, 44}, {12, 15}, 3, 7},
    {2.0, Form::Ell,       Purpose::Flats,   {28, 46}, {22, 30}, 4, 7},
    {1.5, Form::Horseshoe, Purpose::Flats,   {38, 56}, {24, 32}, 4, 6},
    {1.5, Form::Courtyard, Purpose::Flats,   {38, 54}, {34, 42}, 4, 6},
    {1.5, Form::Porch,     Purpose::Offices, {22, 40}, {16, 22}, 3, 10},
    {0.8, Form::Box,       Purpose::Shop,    {14, 24}, {12, 18}, 1, 3},
    {0.2, Form::Aitch,     Purpose::Culture, {38, 52}, {26, 34}, 2, 4},
    {0.2, Form::Box,       Purpose::Mall,    {40, 60}, {28, 40}, 3, 5},
};
constexpr Design kCentreYards[] = {
    {2, Form::Box, Purpose::Flats, {18, 32}, {11, 14}, 2, 5},
    {1, Form::Box, Purpose::Shed,  {10, 20}, {6, 8},   1, 1},
};
constexpr Design kEstateFronts[] = {
    {4.0, Form::Box,       Purpose::Flats,   {58, 105}, {12, 13}, 9, 10},
    {2.0, Form::Stepped,   Purpose::Flats,   {70, 110}, {19, 22}, 9, 12},
    {2.0, Form::Ell,       Purpose::Flats,   {55, 85},  {40, 56}, 9, 12},
    {1.0, Form::Horseshoe, Purpose::Flats,   {75, 100}, {44, 56}, 9, 14},
    {1.2, Form::Cross,     Purpose::Flats,   {25, 30},  {25, 30}, 14, 25},
    {0.6, Form::Porch,     Purpose::Shop,    {22, 38},  {16, 22}, 1, 2},
    {0.1, Form::Porch,     Purpose::Mall,    {60, 90},  {40, 55}, 2, 4},
    {0.2, Form::Box,       Purpose::Offices, {28, 40},  {16, 20}, 4, 12},
};
constexpr Design kEstateYards[] = {
    {4.0, Form::Box,   Purpose::Flats, {48, 70}, {12, 13}, 5, 5},
    {1.0, Form::Cross, Purpose::Flats, {24, 28}, {24, 28}, 12, 17},
    {0.2, Form::Box,   Purpose::Shed,  {8, 12},  {6, 8},   1, 1},
};
constexpr Design kCottageFronts[] = {
    {5.0, Form::Box,   Purpose::Cottage, {8, 13},  {8, 12},  1, 2},
    {4.0, Form::Porch, Purpose::Cottage, {10, 15}, {10, 14}, 1, 3},
    {0.1, Form::Box,   Purpose::Shop,    {14, 20}, {10, 13}, 1, 1},
};
constexpr Design kGardens[] = {{1, Form::Box, Purpose::Shed, {4, 8}, {4, 5}, 1, 1}};
constexpr Design kIndustryFronts[] = {
    {2, Form::Box,   Purpose::Offices, {30, 50},  {13, 16}, 2, 4},
    {3, Form::Box,   Purpose::Works,   {60, 120}, {24, 48}, 1, 2},
    {1, Form::Porch, Purpose::Works,   {60, 100}, {45, 70}, 1, 3},
};
constexpr Design kIndustryYards[] = {
    {3, Form::Box, Purpose::Works, {40, 90}, {18, 36}, 1, 2},
    {1, Form::Box, Purpose::Shed,  {30, 60}, {7, 12},  1, 1},
};

constexpr Design kSchool       = {1, Form::Aitch,     Purpose::School,       {56, 68}, {36, 42}, 3, 4};
constexpr Design kKindergarten = {1, Form::Horseshoe, Purpose::Kindergarten, {38, 44}, {22, 26}, 2, 2};
constexpr Design kHospital     = {1, Form::Aitch,     Purpose::Hospital,     {60, 80}, {36, 44}, 4, 7};
// clang-format on

/// How the blocks of one use are built up: a row along the streets, then what fits inside.
struct Character {
    LandUse use;
    std::span<const Design> fronts;
    Range setback;
    Range frontGap;
    std::span<const Design> yards;
    double yardGap;
    /// Between the places that are tried inside.
    double yardStep;
};

constexpr Character kCharacters[] = {
    {LandUse::Centre, kCentreFronts, {0.8, 1.2}, {0.6, 2.5}, kCentreYards, 6, 13},
    {LandUse::Estate, kEstateFronts, {5, 7}, {13, 20}, kEstateYards, 19, 15},
    {LandUse::Cottages, kCottageFronts, {1.5, 4}, {9, 17}, kGardens, 7, 41},
    {LandUse::Industry, kIndustryFronts, {4, 9}, {10, 30}, kIndustryYards, 13, 24},
};

/// In the plot's own coordinates.
struct Footprint {
    Path outer;
    std::vector<Path> holes;
    Vec roof;
};

Path Rectangle(double w, double d) {
    return {{-w, -d}, {w, -d}, {w, d}, {-w, d}};
}

/// For a plot of half width w and half depth d; its wings are t thick.
Footprint FootprintOf(Form form, double w, double d) {
    const double t = std::min(12.0, 0.9 * d);
    const Vec front{0, t / 2 - d};
    const double a = w - t;
    const double s = 2 * d - 12;
    const double x = w / 2;
    const double y = d / 2;
    // clang-format off
    switch (form) {
    case Form::Ell:
        return {{{-w, -d}, {w, -d}, {w, t - d}, {-a, t - d}, {-a, d}, {-w, d}}, {}, front};
    case Form::Horseshoe:
        return {{{-w, -d}, {w, -d}, {w, d}, {a, d}, {a, t - d}, {-a, t - d}, {-a, d}, {-w, d}}, {}, front};
    case Form::Courtyard:
        return {Rectangle(w, d), {Rectangle(a + 1, d - t + 1)}, front};
    case Form::Aitch:
        return {{{-w, -d}, {-a, -d}, {-a, -t / 2}, {a, -t / 2}, {a, -d}, {w, -d},
                 {w, d}, {a, d}, {a, t / 2}, {-a, t / 2}, {-a, d}, {-w, d}}, {}, {}};
    case Form::Cross:
        return {{{-x, -d}, {x, -d}, {x, -y}, {w, -y}, {w, y}, {x, y},
                 {x, d}, {-x, d}, {-x, y}, {-w, y}, {-w, -y}, {-x, -y}}, {}, {}};
    case Form::Stepped:
        return {{{-w, -d}, {t / 2, -d}, {t / 2, s - d}, {w, s - d}, {w, d}, {-t / 2, d}, {-t / 2, d - s}, {-w, d - s}},
                {}, {}};
    case Form::Porch:
        return {{{-w, -d}, {w, -d}, {w, y}, {0, y}, {0, d}, {-w, d}}, {}, {0, -y / 2}};
    default:
        return {Rectangle(w, d), {}, {}};
    }
    // clang-format on
}

Path OnPlot(const Plot& plot, Path path, bool mirrored) {
    for (Vec& point : path)
        point = plot.At({mirrored ? -point.x : point.x, point.y});
    return path;
}

Vec MainDirection(const Path& ring) {
    // Directions a quarter turn apart count as one.
    Vec sum;
    for (std::size_t i = 0; i < ring.size(); ++i) {
        const Vec side = ring[(i + 1) % ring.size()] - ring[i];
        sum = sum + Heading(4 * Angle(side)) * Length(side);
    }
    return Heading(Angle(sum) / 4);
}

class Builder {
public:
    Builder(City& city, const Block& block, const Obstacles& obstacles, Random& random)
        : m_city(city), m_block(block), m_random(random), m_site(block, obstacles), m_axis(MainDirection(block.ring)) {}

    /// Builds it in the middle of the block, if there is room.
    bool BuildInstitution(const Design& design) {
        constexpr double kPitchHalfWidth = 30;
        constexpr double kPitchHalfDepth = 17;
        Plot plot = PlotFor(design, m_block.centre, m_axis);
        const Vec behind = Right(m_axis) * (plot.halfDepth + 4);
        if (design.purpose == Purpose::School)
            plot.centre = plot.centre - behind;
        if (!Build(design, plot, 0))
            return false;
        const Plot pitch{m_block.centre + behind, m_axis, kPitchHalfWidth, kPitchHalfDepth};
        if (design.purpose == Purpose::School && m_site.Claim(pitch, 0)) {
            const Path ring = OnPlot(pitch, Rectangle(pitch.halfWidth, pitch.halfDepth), false);
            m_city.areas.push_back({Cover::Pitch, ToPolygon(ring)});
        }
        return true;
    }

    void BuildFronts(const Character& character) {
        constexpr double kRetryStep = 3;
        const Ruler street(Closed(m_block.ring));
        for (double along = 0; along < street.Length();) {
            const Design& design = m_random.PickWeighted(character.fronts);
            Plot plot = PlotFor(design, {}, {});
            const double end = along + 2 * plot.halfWidth;
            const Vec from = street.At(along);
            const Vec to = street.At(std::min(end, street.Length()));
            const bool isStraight = Distance(from, to) > 0.99 * (end - along);
            if (isStraight) {
                const double setback = m_block.margins[street.SegmentAt((along + end) / 2)] + Within(character.setback);
                plot.axis = Unit(to - from);
                plot.centre = Mix(from, to, 0.5) + Right(plot.axis) * (setback + plot.halfDepth);
            }
            const bool built = isStraight && Build(design, plot, character.frontGap.low * 0.8);
            along = built ? end + Within(character.frontGap) : along + kRetryStep;
        }
    }

    void BuildYards(const Character& character) {
        const Vec axis = m_random.Chance(0.5) ? m_axis : Right(m_axis);
        const double radius = m_site.Radius();
        for (double y = -radius; y < radius; y += character.yardStep) {
            for (double x = -radius; x < radius; x += character.yardStep) {
                const Vec place = m_block.centre + axis * x + Right(axis) * y;
                if (!Contains(m_block.ring, place))
                    continue;
                const Design& design = m_random.PickWeighted(character.yards);
                Build(design, PlotFor(design, place, axis), character.yardGap);
            }
        }
    }

private:
    double Within(Range range) { return m_random.Uniform(range.low, range.high); }

    Plot PlotFor(const Design& design, Vec centre, Vec axis) {
        return {centre, axis, Within(design.width) / 2, Within(design.depth) / 2};
    }

    std::wstring NameFor(Purpose purpose) {
        if (purpose == Purpose::Mall)
            return Concat({L"ТЦ ", m_random.Pick(kProperNames)});
        if (purpose == Purpose::Offices && m_random.Chance(0.1))
            return Concat({L"БЦ ", m_random.Pick(kProperNames)});
        return {};
    }

    bool Build(const Design& design, const Plot& plot, double gap) {
        constexpr std::uint32_t kSmallTownFloors = 4;
        if (!m_site.Claim(plot, gap))
            return false;

        Footprint footprint = FootprintOf(design.form, plot.halfWidth, plot.halfDepth);
        const bool mirrored = m_random.Chance(0.5);
        for (Path& hole : footprint.holes)
            hole = OnPlot(plot, hole, mirrored);
        Building& building = m_city.buildings.emplace_back();
        building.shape = ToPolygon(OnPlot(plot, footprint.outer, mirrored), footprint.holes);
        building.centre = ToPoint(plot.At(footprint.roof));
        building.purpose = design.purpose;
        building.floors = m_random.Between(design.fewestFloors, design.mostFloors);
        if (m_block.settlement != 0)
            building.floors = std::min(building.floors, kSmallTownFloors);
        const bool hasLowWing = design.form == Form::Ell || design.form == Form::Stepped;
        building.lowestFloors = hasLowWing ? building.floors - m_random.Below(3) : building.floors;
        building.name = NameFor(design.purpose);
        building.district = m_block.district;
        return true;
    }

    City& m_city;
    const Block& m_block;
    Random& m_random;
    Site m_site;
    Vec m_axis;
};

void BuildUp(City& city, const Block& block, std::vector<const Design*>& institutions, const Obstacles& obstacles,
             Random& random) {
    const auto character = std::ranges::find(kCharacters, block.use, &Character::use);
    if (character == std::end(kCharacters))
        return;
    Builder builder(city, block, obstacles, random);
    if (!institutions.empty() && builder.BuildInstitution(*institutions.back()))
        institutions.pop_back();
    builder.BuildFronts(*character);
    builder.BuildYards(*character);
}

} // namespace

void AddBuildings(City& city, const StreetPlan& plan, const Obstacles& obstacles, Random& random) {
    constexpr unsigned kEstatesForHospital = 4;
    unsigned estates = 0;
    for (const Quarter& quarter : plan.quarters) {
        std::vector<const Design*> institutions;
        if (quarter.use == LandUse::Estate) {
            institutions = {&kKindergarten, &kSchool};
            if (estates++ % kEstatesForHospital == 0)
                institutions.insert(institutions.begin(), &kHospital);
        }
        for (const Index block : quarter.blocks)
            BuildUp(city, plan.blocks[block], institutions, obstacles, random);
    }
    for (const Block& block : plan.blocks) {
        if (std::vector<const Design*> none; block.face == kNone)
            BuildUp(city, block, none, obstacles, random);
    }
}

} // namespace SampleCity
