#pragma once

#include "routing/car/directions/CodeInstructions.h"

#include <string>

namespace VeskRouting {

/// The kind of an instruction and its details, for tools and tests: "begin north", "cross right ambiguous",
/// "circle 2", "maneuver TEXT". In UTF-8.
std::string InstructionCode(const CodeInstructionBase& instruction);

} // namespace VeskRouting
