#pragma once

#include "tools/samplecity/Profile.h"
#include "tools/samplecity/Random.h"

namespace SampleCity {

/// Makes up the profile's networks, and a last one that is too new for their directory. Each covers whole blocks.
///
/// The first six show what a city has to offer a plug-in, one thing each: an organisation in the directory, with two
/// offices in one house; an office in a house that exactly one other network covers; one in FindQuietHouse; one in the
/// small town; houses "1", "1а" and "10" of one street, and a house that does not exist; no offices.
std::vector<Network> MakeNetworks(const City& city, const Profile& profile, Random& random);

} // namespace SampleCity
