#pragma once

#include <cstdio>
#include <memory>
#include <string>
#include <string_view>

namespace LumoLayer {

/// What a file once held, to be compared with what has become of it. That can be much, and so lies in a file without a
/// name, which goes with this object or the process; in memory only where the disk has no room for it.
class FormerContent {
public:
    /// That of a file; nothing when it can't be read.
    explicit FormerContent(const std::wstring& path);

    void Take(std::string_view bytes);

    /// Whether the file holds the same now.
    bool IsIn(const std::wstring& path) const;
    std::string Bytes() const;

private:
    struct Closer {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    using File = std::unique_ptr<std::FILE, Closer>;

    File m_file;
};

} // namespace LumoLayer
