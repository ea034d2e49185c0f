#pragma once

#include <mspack.h>

#include <string>
#include <string_view>

/// What libmspack takes for a file system: whichever name it opens, it reads the image and writes to `output`.
struct MemorySystem : mspack_system {
    explicit MemorySystem(std::string_view bytes);

    std::string_view image;
    std::string output;
};
