#pragma once

#include <string>

namespace Testing {

/// How many damaged copies a test tries: the environment's VESK_DAMAGE_ROUNDS, or else the test's own small number.
unsigned DamageRounds(unsigned usual);

/// A copy with a few bytes changed, overwritten by extreme numbers or cut off. The same seed gives the same copy.
std::string Damaged(std::string bytes, unsigned seed);

} // namespace Testing
