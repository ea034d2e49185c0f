#pragma once

#include "tools/bench/Child.h"

#include <filesystem>
#include <optional>

namespace Bench {

/// A black display whose pixels can be read from a file, for the programs that are started meanwhile.
class Screen {
public:
    static constexpr int kWidth = 1920;
    static constexpr int kHeight = 1080;

    Screen();
    ~Screen();

    /// Of a row's pixels from there to the right edge. A window that is not painted yet has one or two.
    std::size_t CountColours(int left, int row) const;

private:
    const std::filesystem::path m_folder;
    std::optional<Child> m_server;
};

} // namespace Bench
