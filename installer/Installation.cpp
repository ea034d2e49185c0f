#include "installer/Installation.h"

#include "core/Exceptions.h"
#include "core/system/Publisher.h"
#include "core/text/Conversion.h"
#include "installer/FindMissing.h"
#include "installer/Places.h"
#include "installer/Versions.h"
#include "platform/files/FileRights.h"
#include "platform/programs/ProgramFile.h"
#include "update/engine/RunningInstallation.h"
#include "update/engine/store/InstalledCity.h"
#include "update/packages/ExistingRepository.h"
#include "update/packages/InfoFile.h"
#include "update/packages/PackageArchive.h"
#include "update/packages/PublicKey.h"
#include "update/packages/SignFileInfo.h"
#include "update/packages/UnpackPackage.h"

#include <algorithm>
#include <fstream>
#include <optional>
#include <ranges>
#include <unistd.h>

namespace Installer {

namespace fs = std::filesystem;
using namespace UpdateServerLib;

namespace {

constexpr char kPackageSuffix[] = ".msi", kMarkSuffix[] = ".mark", kSignSuffix[] = ".sign";
constexpr std::uint64_t kLargestSignFile = 64 * 1024;
/// In the program folder, for the time of an installation.
constexpr char kNewFilesFolder[] = ".installing", kNewVersionFolder[] = "version";

fs::path Unfinished(const fs::path& path) {
    return path.string() + WideToAnsi(kUnfinishedSuffix);
}

/// pkexec tells for whom it has started the installer, which reads for him only what he could read himself.
Platform::Descriptor OpenForCaller(const fs::path& path) {
    const char* caller = std::getenv("PKEXEC_UID");
    const Platform::FileRights rights(caller && geteuid() == 0 ? std::atoi(caller) : geteuid());
    return OpenPlainFile(path);
}

/// The paths of the files and folders of some packages.
struct Contents {
    void Add(const PackageArchive& package) {
        for (const PackageArchive::File& file : package.GetFiles())
            files.insert(file.path);
        folders.insert(package.GetFolders().begin(), package.GetFolders().end());
    }

    bool Has(const std::string& path) const { return files.contains(path) || folders.contains(path); }

    std::set<std::string> files;
    std::set<std::string> folders;
};

/// Whether what lies there is reached by a link in place of a folder, which the installer hasn't made.
bool IsElsewhere(const fs::path& program, const fs::path& file) {
    const fs::path folder = file.parent_path();
    return !folder.empty() && (fs::is_symlink(program / folder) || IsElsewhere(program, folder));
}

/// Deletes them unless they are among those to keep, and folders only when they are empty.
void Delete(const fs::path& program, const Contents& contents, const Contents& kept) {
    for (const std::string& file : contents.files)
        if (!kept.files.contains(file) && !IsElsewhere(program, file))
            unlink((program / file).c_str()); // never a folder that has taken its place
    for (const std::string& folder : contents.folders | std::views::reverse)
        if (!kept.folders.contains(folder) && !IsElsewhere(program, folder))
            rmdir((program / folder).c_str());
}

/// The packages that were kept by earlier installations, and what they hold. One that cannot be read is reported.
struct KeptPackages {
    KeptPackages(const std::string& name, const Report& report) {
        for (const fs::directory_entry& entry : fs::directory_iterator(KeptPackagesFolder())) {
            const fs::path& file = entry.path();
            if (file.extension() != kPackageSuffix)
                continue;
            try {
                const bool isOfName = V3::ParsePackageFullName(file.stem()).name == name;
                if (isOfName)
                    filesOfName.push_back(file);
                (isOfName ? ofName : ofOthers).Add(PackageArchive(file));
            } catch (const std::exception& error) {
                report("passing over " + file.string() + ": " + error.what());
            }
        }
    }

    Contents ofName;
    Contents ofOthers;
    std::vector<fs::path> filesOfName;
};

V3::PackageInfo CheckMark(const std::string& text, const fs::path& file) {
    const V3::PackageInfo package = V3::InfoFile(text, PackagePublicKey(), true).GetPackage();
    const V3::PackageParsedName& name = package.parsedName;
    if (package.fullName + kPackageSuffix != file.filename())
        throw Tesvil::exception("the file holds another package: " + package.fullName);
    if (name.isDelta || name.name.empty() || !V3::IsSafeInFileName(package.fullName))
        throw Tesvil::exception("no package can be named " + package.fullName);
    return package;
}

/// `present` is the installed version, and `kept` is where the package lies if it is that.
void CheckVersion(const V3::PackageParsedName& name, const ExistingRepository::SharedInfo& present,
                  const fs::path& package, const fs::path& kept, bool isForced) {
    if (!present || name.version > present->GetParsedName().version)
        return;
    if (name.version < present->GetParsedName().version)
        throw NewerIsInstalled("a newer version is installed: " + present->GetPackage().fullName);
    if (!isForced && fs::exists(kept) && !AreAlike(package, kept) && !UpdateUtil::IsLostCity(present->GetPackage()))
        throw Tesvil::exception("another package of this version is installed");
}

/// A program, or a library that programs load when they need it.
bool IsProgram(const PackageArchive::File& file) {
    return file.path.find('/') == file.path.npos && (file.isExecutable || file.path.ends_with(".so"));
}

bool IsPlugin(const PackageArchive::File& file) {
    return fs::path(file.path).extension() == ".jqxpi";
}

bool NamesPublishersKey(const fs::path& file) {
    std::ifstream text(file);
    return !ReadPublisher(text).packageKey.empty();
}

/// Programs that were built without a publisher leave the machine its own.
bool WouldRemovePublisher(const fs::path& newFile, const fs::path& target) {
    return target.filename() == "publisher.conf" && NamesPublishersKey(target) && !NamesPublishersKey(newFile);
}

/// What a killed installer has left.
void DeleteUnfinished(const fs::path& folder) {
    const std::vector<fs::directory_entry> entries(fs::directory_iterator(folder), {});
    for (const fs::path& file : entries)
        if (file.extension() == WideToAnsi(kUnfinishedSuffix))
            fs::remove(file);
}

/// Whether a package would lie in the installer's own folders.
bool IsInstallers(const std::string& path) {
    return path == kNewFilesFolder || path == Platform::kVersionsFolder;
}

class Installation {
public:
    explicit Installation(const Report& report) : m_report(report) { DeleteLeftovers(); }

    ~Installation() {
        try {
            DeleteLeftovers();
        } catch (const std::exception&) {
            // The next one tries again.
        }
    }

    void Run(const fs::path& source, bool isForced) {
        const fs::path kept = KeptPackagesFolder() / source.filename(), keptUnfinished = Unfinished(kept);
        CopyChecked(source, keptUnfinished);
        const PackageArchive package(keptUnfinished);
        const V3::PackageParsedName name = CheckMark(package.GetMark(), source).parsedName;
        const ExistingRepository installed(AnsiToWide((MarksFolder() / "").string()));
        const ExistingRepository::SharedInfo present = installed.Find(name.name);
        CheckVersion(name, present, keptUnfinished, kept, isForced);
        m_isUsersCity = !present || !std::is_eq(UpdateUtil::CompareWithInstalled(present->GetPackage()));
        CheckFolders(package);
        const KeptPackages earlier(name.name, m_report);
        CheckConflicts(package, earlier.ofOthers);

        m_report("unpacking");
        const Versions versions(m_program, name.name);
        if (versions.AreSupported())
            FindTogether(package, earlier.ofOthers);
        Unpack(package);
        CheckItLoads(package, earlier);
        const fs::path mark = MarksFolder() / (name.name + kMarkSuffix);
        WriteNewFile(Unfinished(mark), package.GetMark());
        Sync(keptUnfinished);

        // From here on the next installation knows what this one may have left, whichever version it installs.
        m_report("keeping the package");
        fs::rename(keptUnfinished, kept);
        Sync(kept.parent_path());
        Replace(package);
        ReplaceTogether(versions);

        m_report("deleting what only the previous version had");
        Contents current = earlier.ofOthers;
        current.Add(package);
        Delete(m_program, earlier.ofName, current);
        ReplaceDelayed(package);
        versions.AddLinks(m_together);
        for (const fs::path& other : earlier.filesOfName)
            if (other != kept)
                fs::remove(other);

        m_report("writing the mark");
        SyncFolders(package);
        fs::rename(Unfinished(mark), mark);
        Sync(mark.parent_path());
    }

private:
    void DeleteLeftovers() const {
        fs::remove_all(m_new);
        fs::remove_all(m_trial);
        Versions::DeleteUnused(m_program);
        DeleteUnfinished(KeptPackagesFolder());
        DeleteUnfinished(MarksFolder());
    }

    /// Whoever owns the source could still change it. Nobody else reads the copy before the signature has told that it
    /// is a package.
    void CopyChecked(const fs::path& source, const fs::path& copy) const {
        m_report("copying " + source.string());
        const Platform::Descriptor file = OpenForCaller(source);
        CopyPart(file, 0, SizeOf(file), copy, kPrivateMode);
        m_report("checking the package");
        CheckSignature(copy, FindSignFile(source));
        fs::permissions(copy, fs::perms(kPlainMode));
    }

    /// Of the copy, by a copy of the sign file.
    static void CheckSignature(const fs::path& package, const fs::path& signFile) {
        const Platform::Descriptor file = OpenForCaller(signFile);
        const fs::path copy = Unfinished(KeptPackagesFolder() / signFile.filename());
        CopyPart(file, 0, std::min(SizeOf(file), kLargestSignFile), copy, kPrivateMode);
        const SignFileInfo sign = SignFileInfo::Load(AnsiToWide(copy.string()), PackagePublicKey());
        if (!sign.VerifyDataFile(AnsiToWide(package.string())))
            throw Tesvil::exception("the package is not the one that was signed");
    }

    /// A link among them would lead out of the program folder.
    void CheckFolders(const PackageArchive& package) const {
        for (const std::string& folder : package.GetFolders())
            if (fs::is_symlink(m_program / folder) && !Versions::IsLinked(m_program / folder))
                throw Tesvil::exception("a link in the place of a folder: " + folder);
    }

    /// What could not be put in place would be found only when files have been replaced.
    static void CheckConflicts(const PackageArchive& package, const Contents& others) {
        for (const PackageArchive::File& file : package.GetFiles())
            if (others.folders.contains(file.path) || IsInstallers(file.path))
                throw Tesvil::exception("a folder in the place of a file: " + file.path);
        for (const std::string& folder : package.GetFolders())
            if (others.files.contains(folder) || IsInstallers(folder))
                throw Tesvil::exception("a file in the place of a folder: " + folder);
    }

    /// A single file changes in one step anyway, and one that another package has too must outlive this one's versions.
    /// A city fits any file beside it, and the user may have put a later one there.
    void FindTogether(const PackageArchive& package, const Contents& others) {
        for (const PackageArchive::File& file : package.GetFiles())
            if (file.path.find('/') == file.path.npos && !others.files.contains(file.path) &&
                !file.path.ends_with(".jqdat"))
                m_together.insert(file.path);
        if (m_together.size() == 1)
            m_together.clear();
    }

    fs::path NewFile(const PackageArchive& package, std::size_t index) const {
        const std::string& path = package.GetFiles()[index].path;
        return m_together.contains(path) ? m_newVersion / path : m_new / std::to_string(index);
    }

    void Unpack(const PackageArchive& package) const {
        const auto& files = package.GetFiles();
        fs::create_directories(m_newVersion);
        for (std::size_t i = 0; i < files.size(); ++i) {
            const fs::path file = NewFile(package, i), target = m_program / files[i].path;
            package.Unpack(files[i], file);
            if (WouldRemovePublisher(file, target))
                fs::copy_file(target, file, fs::copy_options::overwrite_existing);
        }
        for (std::size_t i = 0; i < files.size(); ++i)
            Sync(NewFile(package, i));
    }

    /// What can't start could install no update that mends it either.
    void CheckItLoads(const PackageArchive& package, const KeptPackages& earlier) const {
        const auto& files = package.GetFiles();
        if (std::ranges::none_of(files, [](const auto& file) { return IsProgram(file) || IsPlugin(file); }))
            return;
        m_report("trying whether the system has all that it needs");
        ArrangeTrial(package, earlier);
        // A program that comes after its plug-ins may bring what they need.
        const bool isProgramThere = fs::exists(m_trial / "vesk");
        std::set<std::string> missing;
        for (std::size_t i = 0; i < files.size(); ++i)
            if (IsProgram(files[i]))
                missing.merge(
                    FindMissing(m_together.contains(files[i].path) ? NewFile(package, i) : m_trial / files[i].path));
            else if (IsPlugin(files[i]) && isProgramThere)
                missing.merge(FindMissingOfPlugin(m_trial, m_trial / files[i].path));
        std::string names;
        for (const std::string& name : missing)
            names += (names.empty() ? "" : ", ") + name;
        if (!names.empty())
            throw Tesvil::exception("missing on this computer: " + names);
    }

    /// Libraries are found by where a file lies. So links show the program folder as it will be.
    void ArrangeTrial(const PackageArchive& package, const KeptPackages& earlier) const {
        std::vector<std::string> folders{""};
        folders.insert(folders.end(), package.GetFolders().begin(), package.GetFolders().end());
        for (const std::string& folder : folders)
            fs::create_directory(m_trial / folder);
        for (std::size_t i = 0; i < package.GetFiles().size(); ++i)
            fs::create_symlink(NewFile(package, i), m_trial / package.GetFiles()[i].path);

        for (const std::string& folder : folders) {
            std::error_code isNew;
            for (const fs::path& present : fs::directory_iterator(m_program / folder, isNew)) {
                const std::string path = present.lexically_relative(m_program);
                if (!earlier.ofName.Has(path) || earlier.ofOthers.Has(path))
                    fs::create_symlink(present, m_trial / path, isNew);
            }
        }
    }

    void Replace(const PackageArchive& package) {
        for (const std::string& folder : package.GetFolders()) {
            const fs::path path = m_program / folder;
            if (!fs::is_directory(path))
                fs::remove(path); // a file of the previous version
            fs::create_directory(path);
        }

        const auto& files = package.GetFiles();
        for (std::size_t i = 0; i < files.size(); ++i)
            if (m_together.contains(files[i].path))
                continue;
            else if (fs::is_directory(fs::symlink_status(m_program / files[i].path)))
                m_delayed.push_back(i);
            else
                MoveIntoPlace(package, i);
    }

    /// The files where the previous version had folders, which are deleted by now. Of others, only empty ones may go.
    void ReplaceDelayed(const PackageArchive& package) {
        for (const std::size_t i : m_delayed) {
            rmdir((m_program / package.GetFiles()[i].path).c_str());
            MoveIntoPlace(package, i);
        }
    }

    // Who installs the same again doesn't trouble those who use the program.

    void MoveIntoPlace(const PackageArchive& package, std::size_t index) {
        const fs::path file = NewFile(package, index), target = m_program / package.GetFiles()[index].path;
        if (AreAlike(file, target))
            return;
        if (m_isUsersCity && UpdateUtil::IsLaterIssue(target, file))
            return Leave(target);
        BeginReplacing(package.GetFiles()[index].path);
        fs::rename(file, target);
    }

    /// His copy may have been readable for him alone, and he could still change what all see.
    void Leave(const fs::path& city) const {
        m_report("leaving the later issue " + city.string());
        if (lchown(city.c_str(), geteuid(), getegid()) != 0)
            m_report("it still belongs to another user");
        std::error_code isLink;
        fs::permissions(city, fs::perms(kPlainMode), fs::perm_options::replace | fs::perm_options::nofollow, isLink);
    }

    void ReplaceTogether(const Versions& versions) {
        const auto isReplaced = [&](const std::string& name) {
            return !AreAlike(m_newVersion / name, versions.Find(name));
        };
        const auto first = std::ranges::find_if(m_together, isReplaced);
        if (m_together.empty())
            versions.Forget();
        else if (first != m_together.end()) {
            BeginReplacing(*first + " and all beside it");
            versions.Exchange(m_newVersion, m_together);
        }
    }

    void BeginReplacing(const std::string& what) {
        if (!m_running)
            m_running.emplace();
        m_report("replacing " + what);
    }

    void SyncFolders(const PackageArchive& package) const {
        for (const std::string& folder : package.GetFolders())
            Sync(m_program / folder);
        Sync(m_program);
    }

    const Report& m_report;
    /// An administrator may have put it on another disk, and a link in its place.
    const fs::path m_program = fs::weakly_canonical(ProgramFolder());
    const fs::path m_new = m_program / kNewFilesFolder;
    const fs::path m_newVersion = m_new / kNewVersionFolder;
    /// With the marks, since the program's disk may have no links.
    const fs::path m_trial = MarksFolder().parent_path() / kNewFilesFolder;
    std::vector<std::size_t> m_delayed;
    /// No package that is installed has put there what lies in the city's place.
    bool m_isUsersCity = false;
    /// The files that change in one step.
    std::set<std::string> m_together;
    /// Since the first file was replaced.
    std::optional<UpdateUtil::RunningInstallation> m_running;
};

} // namespace

V3::PackageInfo ReadMark(const fs::path& package) {
    return CheckMark(PackageArchive(package).GetMark(), package);
}

fs::path FindSignFile(const fs::path& package) {
    const fs::path folder = package.parent_path(), name = package.stem().string() + kSignSuffix;
    for (const fs::path& place : {folder, folder / "../Repository/Sign"})
        if (fs::exists(place / name))
            return place / name;
    throw Tesvil::exception("there is no sign file " + (folder / name).string());
}

void InstallPackage(const fs::path& package, const Report& report, bool isForced) {
    const InstallerLock lock;
    Installation(report).Run(package, isForced);
}

void RemovePackages(const Report& report) {
    const InstallerLock lock;
    const UpdateUtil::RunningInstallation running;
    const KeptPackages kept("", report); // no package has that name
    for (const fs::path& program : FoldersToRemove()) {
        if (!fs::exists(program))
            continue;
        report("deleting the installed packages from " + program.string());
        Delete(program, kept.ofOthers, {});
        Versions::DeleteAll(program);
        fs::remove_all(program / kNewFilesFolder);
        rmdir(program.c_str());
    }
    // The store, and beside it the statistics of whoever has used the program with root's rights.
    fs::remove_all(MarksFolder().parent_path().parent_path());
}

} // namespace Installer
