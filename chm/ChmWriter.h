#pragma once

#include <map>
#include <string>
#include <string_view>

/// Makes a compiled help file, without compression. The same entries give the same bytes.
class ChmWriter {
public:
    /// Paths count from the file's root: "index.html", "pictures/map.png".
    explicit ChmWriter(std::wstring_view defaultPage);

    /// Throws std::invalid_argument for a path that is there already, whatever its case, or is too long.
    void Add(std::wstring_view path, std::string bytes);

    std::string Write() const;

private:
    struct Entry {
        std::string name;
        std::string bytes;
    };

    /// By their names in lower case, which is the order of the file's directory.
    std::map<std::wstring, Entry> m_entries;
};
