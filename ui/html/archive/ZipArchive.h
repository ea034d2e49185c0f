#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace HtmlUi {

class ZipArchive;
class ZipArchivePathAdapter;

/// A base view, as far as the archives know it.
class IUiArchiveOwner {
public:
    /// The city's archive, whose files override the program's.
    virtual ZipArchive& GetUiArchive() = 0;

protected:
    ~IUiArchiveOwner() = default;
};

/// "/" becomes a backslash, and each pair of backslashes one.
std::wstring NormalizePath(std::wstring_view path);

/// Templates and pictures in ZIP archives laid end to end, read in memory by their local headers. What is damaged is
/// left out. For the user-interface thread only.
class ZipArchive {
public:
    explicit ZipArchive(std::string bytes);

    /// Over bytes that outlive the archive.
    ZipArchive(const void* data, std::size_t size);

    ZipArchive(const ZipArchive&) = delete;
    ZipArchive& operator=(const ZipArchive&) = delete;

    /// Empty for a path that is no file of the archive. Throws when the data does not inflate or is unreasonably large.
    std::string Get(std::wstring_view path) const;

    /// Of all its files, in the form that NormalizePath gives.
    std::vector<std::wstring> Paths() const;

    /// The one adapter of a folder such as L"Directory/". With a base view it is the one that the view's archive keeps,
    /// and is not to be used after that view is gone.
    std::shared_ptr<ZipArchivePathAdapter> GetAdapter(const std::wstring& folder, IUiArchiveOwner* baseView = nullptr);

private:
    struct Entry {
        std::string_view data;
        bool compressed = false;
        bool isDirectory = false;
    };

    void Parse(std::string_view bytes);
    void ParseEntry(std::string_view& rest);

    std::string m_ownBytes;
    std::map<std::wstring, Entry> m_entries;
    std::map<std::wstring, std::shared_ptr<ZipArchivePathAdapter>> m_adapters;
};

/// The program's own archive. Throws Tesvil::exception when its resource is missing.
ZipArchive& GetResourceArchive();

/// A city's archive from the bytes of its part "VeskUI"; an empty one when reading them throws.
std::unique_ptr<ZipArchive> LoadBaseViewArchive(const std::function<std::string()>& readPart);

} // namespace HtmlUi
