#pragma once

// The template engine. It has a BOOL of its own, so no header of the platform may stand beside this one.

#include "core/Exceptions.h"

#include <cstdarg>
#include <cstdio>

#include <util/neo_misc.h>

#include <cs/cs.h>

namespace HtmlGen {

constexpr char kEngineError[] = "clearsilver error";

inline void ThrowOnEngineError(NEOERR* error) {
    if (error == STATUS_OK)
        return;
    nerr_ignore(&error);
    throw Tesvil::exception(kEngineError);
}

} // namespace HtmlGen
