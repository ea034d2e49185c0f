#pragma once

#include "tools/samplecity/Profile.h"
#include "tools/samplecity/Random.h"
#include "tools/samplecity/geometry/Path.h"

#include <array>

namespace SampleCity {

/// A smooth random function of one number, between -1 and 1.
class Wave {
public:
    Wave(double length, Random& random);

    double At(double position) const;
    double SlopeAt(double position) const;

private:
    double m_frequency;
    std::array<double, 2> m_phases;
};

/// The lie of the land. The city is planned on a sheet where all is straight: its centre is (0, 0), the river runs
/// along x and the main road along y. `Bend` then winds the sheet smoothly onto the map, so that what did not cross on
/// the sheet does not cross there.
class Terrain {
public:
    Terrain(const Profile& profile, Random& random);

    Vec SheetLow() const { return m_low; }
    Vec SheetHigh() const { return m_high; }
    double RiverY() const { return m_riverY; }
    Vec Satellite() const { return m_satellite; }

    /// 0 in the centre of the nearer settlement, 1 on its outline.
    double Remoteness(Vec onSheet) const;
    Index SettlementAt(Vec onSheet) const;
    /// Between -1 and 1, alike for neighbouring quarters.
    double Patchiness(Vec onSheet) const;

    Vec Bend(Vec onSheet) const;
    /// The curve on the map for a segment on the sheet.
    Path Bend(Vec from, Vec to) const;

private:
    double RemotenessFrom(Vec offset, double radius) const;
    Vec Meander(Vec point) const;

    const Profile& m_profile;
    double m_riverY;
    Vec m_satellite;
    Vec m_low;
    Vec m_high;
    Vec m_turn;
    double m_meanderLength;
    Wave m_meander;
    /// Pairs that shift x by y and y by x, from the longest to the shortest.
    std::vector<std::pair<Wave, Wave>> m_sways;
    std::pair<Wave, Wave> m_patches;
    std::vector<double> m_outlinePhases;
};

} // namespace SampleCity
