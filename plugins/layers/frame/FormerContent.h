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
    explicit FormerContent(std::string_view bytes) { Take(bytes); }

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
