#pragma once

#include <optional>
#include <string>

namespace Platform {

struct FontStyle {
    std::string family; ///< As MapFontFamily gives it.
    bool bold;
    bool italic;

    auto operator<=>(const FontStyle&) const = default;
};

struct FontFile {
    std::string path;
    int index;

    auto operator<=>(const FontFile&) const = default;
};

/// The installed font nearest to the style, preferring one that has the character; nothing when there is no font.
std::optional<FontFile> FindFontFile(const FontStyle& style, char32_t character);

} // namespace Platform
