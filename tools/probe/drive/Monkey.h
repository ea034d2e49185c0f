#pragma once

#include "tools/probe/drive/Matches.h"

namespace Probe::Drive {

/// What a user without sense does next, as a line of a script that can be played now. It depends only on the arguments,
/// so a run that is started anew goes on as it would have.
std::string NextMonkeyStep(const Screen& screen, bool isChoosingFile, unsigned seed, unsigned number);

/// Whether the monkey opens another city after this step, which is done from outside the program.
bool OpensSecondCity(unsigned seed, unsigned number);

} // namespace Probe::Drive
