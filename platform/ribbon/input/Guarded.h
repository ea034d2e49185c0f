#pragma once

#include "platform/ribbon/CXTPCommandBars.h"

namespace Platform::Ribbon {

/// Runs code of the program for a bar. What it throws goes to the command bars, if there are any, and no further.
template <class Work>
void Guarded(CXTPCommandBars* commandBars, Work&& work) {
    try {
        work();
    } catch (...) {
        if (commandBars)
            commandBars->OnCommandFailed(std::current_exception());
    }
}

} // namespace Platform::Ribbon
