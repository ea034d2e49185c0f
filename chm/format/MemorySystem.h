#pragma once

#include <mspack.h>

#include <string>
#include <string_view>

/// What libmspack takes for a file system: whichever name it opens, it reads the image and writes to `output`.
struct MemorySystem : mspack_system {
    explicit MemorySystem(std::string_view bytes);

    /// The library asks for whatever memory a file's headers and directory claim. On this thread it gets a fixed sum,
    /// counted from the making of a system or from this call.
    static void RenewAllowance();

    std::string_view image;
    std::string output;
};
