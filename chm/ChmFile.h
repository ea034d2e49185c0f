#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

/// A compiled help file in memory, compressed or not. It may come from anybody: nothing is written to a disk, and what
/// it can make the reader allocate is bounded. For one thread at a time.
class ChmFile {
public:
    static constexpr std::size_t kLargestEntry = 16 << 20;

    /// Throws std::runtime_error when the bytes are no such file.
    explicit ChmFile(std::shared_ptr<const std::string> image);
    ~ChmFile();

    /// A path begins with "/", and its case does not matter. Nothing when the file has no such entry. Throws
    /// std::runtime_error for one that is damaged or too large.
    std::optional<std::string> Read(std::wstring_view path);

    /// As the file names it, else "index.html". Throws as Read does.
    std::wstring GetDefaultPage();

    const std::string& GetImage() const { return *m_image; }

private:
    class Directory;

    std::shared_ptr<const std::string> m_image;
    std::unique_ptr<Directory> m_directory;
};

/// A page, a style sheet or a name of a help file: UTF-8 if it is well-formed as that, else code page 1251.
std::wstring DecodeHelpText(std::string_view bytes);
