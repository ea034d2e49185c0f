#pragma once

#include "platform/objects/TypeLibrary.h"

namespace Platform {

/// The library "Objects": those of the platform's interfaces that cross threads and processes.
const TypeLibrary& OwnInterfaces();

} // namespace Platform
