#pragma once

#include <cstdio>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

/// The content of a file, which can be much. What exceeds a megabyte lies in a file without a name, which goes with
/// this object or the process; in memory only where the disk has no room for it. For one thread at a time.
class LongContent {
public:
    LongContent() = default;
    LongContent(std::string bytes) : m_rest(std::move(bytes)) {}
    /// That of the file; nothing, with the last error, when it can't be read.
    static std::optional<LongContent> Read(const std::wstring& path);

    void Append(std::string_view bytes);
    /// Leaves out what lies behind the first bytes.
    void Cut(std::size_t size);

    std::size_t Size() const { return m_filed + m_rest.size(); }
    std::string Bytes() const;
    using TakeBlock = std::function<bool(std::string_view block)>;
    /// Hands out a part block by block. False when `take` gives that, or with the last error.
    bool ForEachBlock(std::size_t start, std::size_t end, const TakeBlock& take) const;
    /// Whether the file holds the same now.
    bool IsIn(const std::wstring& path) const;

    /// Puts it in the file's place in one step, so that even a crash leaves the old content or the new one. Makes no
    /// folder. False, with the last error, when all is as it was.
    bool Replace(const std::wstring& path) const;
    /// The same where there is no file yet: else that stays, and the last error is ERROR_ALREADY_EXISTS.
    bool Create(const std::wstring& path) const;

private:
    bool WriteTo(const std::wstring& path) const;

    struct Closer {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    std::unique_ptr<std::FILE, Closer> m_file;
    /// So many bytes lie in the file.
    std::size_t m_filed = 0;
    std::string m_rest;
};
