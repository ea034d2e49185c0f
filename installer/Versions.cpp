#include "installer/Versions.h"

#include "platform/files/WholeSystem.h"
#include "platform/programs/ProgramFile.h"
#include "update/packages/files/PlainFiles.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <unistd.h>
#include <vector>

namespace Installer {

namespace fs = std::filesystem;
using namespace UpdateServerLib;

namespace {

// No name of a package holds a "-".
constexpr char kNextLink[] = "-next", kVersionSeparator = '-';

bool IsPlainFile(const fs::path& path) {
    return fs::is_regular_file(fs::symlink_status(path));
}

bool IsFolder(const fs::path& path) {
    return fs::is_directory(fs::symlink_status(path));
}

/// In one step, whatever file is there.
void ReplaceByLink(const fs::path& link, const fs::path& target, const fs::path& unfinished) {
    fs::remove(unfinished);
    fs::create_symlink(target, unfinished);
    fs::rename(unfinished, link);
}

/// A second name for the file, or a copy where the disk has none.
void Link(const fs::path& file, const fs::path& name) {
    if (linkat(AT_FDCWD, file.c_str(), AT_FDCWD, name.c_str(), 0) != 0) {
        fs::copy_file(file, name);
        Sync(name);
    }
}

} // namespace

Versions::Versions(const fs::path& program, const std::string& package)
    : m_program(program), m_folder(program / Platform::kVersionsFolder), m_current(m_folder / package) {}

bool Versions::AreSupported() const {
    fs::create_directory(m_folder);
    const fs::path attempt = m_folder / kNextLink;
    unlink(attempt.c_str());
    return symlink("-", attempt.c_str()) == 0 || (errno != EPERM && errno != EOPNOTSUPP);
}

fs::path Versions::Target(const std::string& name) const {
    return fs::path(Platform::kVersionsFolder) / m_current.filename() / name;
}

fs::path Versions::Find(const std::string& name) const {
    const fs::path known = m_program / name;
    const bool isLinked = fs::is_symlink(known) && fs::read_symlink(known) == Target(name);
    return isLinked ? m_current / name : known;
}

void Versions::Exchange(const fs::path& folder, const std::set<std::string>& names) const {
    Sync(folder);
    Gather(names);
    std::set<std::string> free = names;
    std::erase_if(free, [&](const std::string& name) { return IsFolder(m_program / name); });
    AddLinks(free);
    Sync(m_program);
    const fs::path next = MakeFolder();
    fs::rename(folder, next);
    PointTo(next);
}

void Versions::AddLinks(const std::set<std::string>& names) const {
    for (const std::string& name : names)
        if (const fs::path link = m_program / name; Find(name) == link)
            ReplaceByLink(link, Target(name), m_folder / kNextLink);
}

void Versions::Forget() const {
    unlink(m_current.c_str());
}

bool Versions::IsLinked(const fs::path& path) {
    return fs::is_symlink(path) && Platform::IsBelow(Platform::kVersionsFolder, fs::read_symlink(path));
}

void Versions::DeleteUnused(const fs::path& program) {
    const fs::path folder = program / Platform::kVersionsFolder;
    if (!IsFolder(folder))
        return;
    unlink((folder / kNextLink).c_str());
    std::set<fs::path> used;
    const std::vector<fs::path> entries(fs::directory_iterator(folder), {});
    for (const fs::path& entry : entries)
        if (fs::is_symlink(entry))
            used.insert(fs::read_symlink(entry));
    for (const fs::path& entry : entries)
        if (!fs::is_symlink(entry) && !used.contains(entry.filename()))
            fs::remove_all(entry);
    rmdir(folder.c_str());
}

void Versions::DeleteAll(const fs::path& program) {
    const std::vector<fs::path> entries(fs::directory_iterator(program), {});
    for (const fs::path& entry : entries)
        if (IsLinked(entry))
            fs::remove(entry);
    fs::remove_all(program / Platform::kVersionsFolder);
}

fs::path Versions::MakeFolder() const {
    for (int number = 1;; ++number)
        if (fs::path folder = m_current.native() + kVersionSeparator + std::to_string(number);
            fs::create_directory(folder))
            return folder;
}

void Versions::PointTo(const fs::path& folder) const {
    Sync(m_folder);
    ReplaceByLink(m_current, folder.filename(), m_folder / kNextLink);
    Sync(m_folder);
}

/// Files that lie in the program folder itself get a second name in a folder with all that are linked already. So links
/// can take their places, one after the other, and each still leads to the same file.
void Versions::Gather(const std::set<std::string>& names) const {
    if (std::ranges::none_of(names, [&](const std::string& name) { return IsPlainFile(m_program / name); }))
        return;
    const fs::path folder = MakeFolder();
    std::set<std::string> all = names;
    if (fs::exists(m_current))
        for (const fs::path& file : fs::directory_iterator(m_current))
            all.insert(file.filename());
    for (const std::string& name : all)
        for (const fs::path& file : {m_program / name, m_current / name})
            if (IsPlainFile(file) && !fs::exists(folder / name))
                Link(file, folder / name);
    Sync(folder);
    PointTo(folder);
}

} // namespace Installer
