#include "stat/files/packing/PackStatistics.h"

#include "core/Exceptions.h"
#include "core/file/CompressedWriter.h"
#include "core/fs/Operations.h"
#include "core/text/Conversion.h"
#include "platform/files/Files.h"
#include "platform/sync/WallClock.h"
#include "stat/files/Quietly.h"
#include "stat/files/formats/BdUsage.h"
#include "stat/files/formats/Envelope.h"
#include "stat/files/formats/FileNames.h"
#include "stat/files/formats/OrgStatFile.h"
#include "stat/files/formats/SharedFiles.h"
#include "stat/files/formats/StatFile.h"
#include "stat/files/packing/Gzip.h"
#include "stat/files/packing/Metadata.h"

namespace Stat::ExtStat {
namespace {

constexpr std::string_view kMagic = "#VC:U:v1#";

/// Sources stay open to the end, and a process may have only so many. The others go into the next package.
constexpr std::size_t kMostSources = 500;

/// A server that refuses so many takes none at all, as a plain web server.
constexpr std::size_t kMostRefused = 10;

std::wstring NameOf(const std::wstring& path) {
    return path.substr(path.rfind(L'/') + 1);
}

/// The format's part of a table file's name.
std::wstring ParseXstatName(const std::wstring& name) {
    const std::size_t start = std::wstring_view(kTablePrefix).size(), end = name.find(L'_', start);
    if (end == name.npos)
        throw Tesvil::exception("Ошибка при разборе имени файла статистики: " + WideToAnsi(name));
    return name.substr(start, end - start);
}

/// The paths of the table files, by the format's part of their names.
std::map<std::wstring, std::vector<std::wstring>> CollectXstatFiles(const std::wstring& folder) {
    std::map<std::wstring, std::vector<std::wstring>> groups;
    for (const std::wstring& path : ListFiles(folder, kTablePattern))
        Quietly([&] { groups[ParseXstatName(NameOf(path))].push_back(path); });
    return groups;
}

/// With it begin the names of today's packages.
std::wstring DayText() {
    const std::time_t now = GetWallClockSeconds();
    std::tm utc{};
    char day[16];
    std::strftime(day, sizeof day, "%Y%m%d_", gmtime_r(&now, &utc));
    return AnsiToWide(day);
}

/// A path in the folder that no package has.
std::wstring MakeUlstatName(const std::wstring& folder) {
    if (!MakeFolder(folder))
        throw Tesvil::exception("can't create the upload folder");
    for (;;)
        if (const std::wstring path = folder + L'/' + DayText() + RandomFileNumber() + L".ulstat"; !FileExists(path))
            return path;
}

/// The newest first, so that one that is always refused keeps no later one back. One from a clock that was ahead would
/// be the newest for years.
std::vector<std::wstring> ListPackages(const std::wstring& folder) {
    std::vector<std::wstring> packages = ListFiles(folder + L'/', L"*.ulstat");
    std::ranges::sort(packages, std::greater(), [today = DayText()](const std::wstring& path) {
        const std::wstring name = NameOf(path);
        return std::pair(name.substr(0, today.size()) <= today, name);
    });
    return packages;
}

/// One package in the making, and the files that it is made of.
class Package {
public:
    explicit Package(const std::wstring& folder) : m_folder(folder) {
        MergeUsageFiles();
        MergeOrgViewFiles();
        for (const auto& [format, paths] : CollectXstatFiles(m_folder))
            MergeXstatGroup(paths);
    }

    bool IsEmpty() const { return m_sources.empty(); }

    /// The sources go only when it is whole.
    void MoveTo(const std::wstring& path) {
        WriteWhole(path, m_bytes);
        Delete(std::move(m_sources));
    }

private:
    void MergeUsageFiles() {
        BdUsage usage;
        const auto merge = [&](const HeldFile& file) { usage.Merge(ReadUsageXml(file.ReadAll(), file.Path())); };
        if (Take(ListFiles(m_folder, kUsagePattern), merge))
            AddEntry(WriteUsageXml(usage, MakeStatMetadata(false, m_folder)));
    }

    void MergeOrgViewFiles() {
        OrgStatFile all;
        const auto merge = [&](const HeldFile& file) { all.MergeFile(OrgStatFile::Load(file.ReadAll())); };
        if (Take(ListFiles(m_folder, kOrganisationPattern), merge))
            AddEntry(all.Save(MakeStatMetadata(false, m_folder)));
    }

    /// An entry for each schema among the files. An empty file, left by a killed program, is an empty entry.
    void MergeXstatGroup(const std::vector<std::wstring>& paths) {
        std::vector<std::optional<StatFile>> entries;
        Take(paths, [&](const HeldFile& file) {
            if (file.Size() == 0)
                return entries.push_back(std::nullopt);
            StatFile content = StatFile::Load(file.ReadAll());
            for (std::optional<StatFile>& entry : entries)
                if (entry && entry->IsCompatible(content))
                    return void(entry->Merge(std::move(content)));
            entries.push_back(std::move(content));
        });
        for (const std::optional<StatFile>& entry : entries)
            AddEntry(entry ? entry->Save(MakeStatMetadata(true, m_folder)) : "");
    }

    /// Each file that is free, and that `merge` does not throw for, becomes a source. False when none does.
    bool Take(const std::vector<std::wstring>& paths, const std::function<void(const HeldFile&)>& merge) {
        const std::size_t before = m_sources.size();
        for (const std::wstring& path : paths) {
            auto file = m_sources.size() < kMostSources ? TryHold(path) : std::nullopt;
            if (file && Quietly([&] { merge(*file); }))
                m_sources.push_back(std::move(*file));
        }
        return m_sources.size() > before;
    }

    void AddEntry(std::string_view document) { Tesvil::append_byte_string(m_bytes, WithChecksum(Gzip(document))); }

    const std::wstring m_folder;
    std::string m_bytes{kMagic};
    std::vector<HeldFile> m_sources;
};

} // namespace

void PackStatistics(IStatSender& sender, const StatDirs& folders, HANDLE stopEvent, bool useOldRequest) {
    using Answer = IStatSender::Answer;
    Answer answer = Answer::Taken;
    const auto sendAndDelete = [&](const std::wstring& path) {
        std::vector<HeldFile> package;
        const std::string bytes = package.emplace_back(path, OPEN_EXISTING).ReadAll();
        answer = Answer::Silence; // until there is another, also when the sender throws
        answer = bytes.empty() ? Answer::Taken : sender.Send(NameOf(path), bytes, useOldRequest, stopEvent);
        if (answer == Answer::Taken)
            Delete(std::move(package));
    };

    // Files that cannot be deleted would reach the server again with each run.
    if (!MayWriteIn(folders.upload))
        return;
    const std::vector<std::wstring> waiting = ListPackages(folders.upload);
    for (const std::wstring& path : waiting)
        if (answer == Answer::Taken)
            Quietly([&] { sendAndDelete(path); });

    const bool isPointless = answer == Answer::Refused && waiting.size() >= kMostRefused;
    if (answer == Answer::Silence || isPointless || !MayWriteIn(folders.statistics))
        return;
    Quietly([&] {
        Package package(folders.statistics);
        if (package.IsEmpty())
            return;
        const std::wstring path = MakeUlstatName(folders.upload);
        package.MoveTo(path);
        if (answer == Answer::Taken)
            sendAndDelete(path);
    });
}

} // namespace Stat::ExtStat
