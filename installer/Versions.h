#pragma once

#include <filesystem>
#include <set>
#include <string>

namespace Installer {

/// The files of one package that lie directly in the program folder, such as programs and the libraries that fit them.
/// They change all in one step: links there lead through a link of the package to a folder with one version's files,
/// and an update exchanges that link. Whoever dies at any moment leaves one whole version. Failures throw.
class Versions {
public:
    Versions(const std::filesystem::path& program, const std::string& package);

    /// False where the disk has no links.
    bool AreSupported() const;

    /// Where the file is now, if there is one.
    std::filesystem::path Find(const std::string& name) const;

    /// Takes the folder of new files, whose names those are, and makes them the current ones. Where a folder is in the
    /// way, the link is missing until it has gone and AddLinks is called.
    void Exchange(const std::filesystem::path& folder, const std::set<std::string>& names) const;
    void AddLinks(const std::set<std::string>& names) const;
    /// No file of the package is linked any more.
    void Forget() const;

    /// Whether that is a link to a file of some package's version.
    static bool IsLinked(const std::filesystem::path& path);

    /// Deletes the folders of all packages to which nothing leads: earlier versions, and what a killed installer has
    /// begun.
    static void DeleteUnused(const std::filesystem::path& program);
    /// All links and all versions of all packages.
    static void DeleteAll(const std::filesystem::path& program);

private:
    std::filesystem::path Target(const std::string& name) const;
    std::filesystem::path MakeFolder() const;
    void PointTo(const std::filesystem::path& folder) const;
    void Gather(const std::set<std::string>& names) const;

    const std::filesystem::path m_program;
    const std::filesystem::path m_folder;
    const std::filesystem::path m_current;
};

} // namespace Installer
