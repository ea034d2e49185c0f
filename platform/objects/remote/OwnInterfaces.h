#pragma once

#include "platform/objects/TypeLibrary.h"

namespace Platform {

/// The library "Objects": those of the platform's interfaces that cross threads and processes.
const TypeLibrary& OwnInterfaces();

/// That of IFont, which stays within the process.
const TypeInfo& FontInterface();

} // namespace Platform
