#include "core/text/Conversion.h"
#include "stat/files/formats/BdUsage.h"
#include "stat/files/formats/FileNames.h"
#include "stat/files/formats/OrgStatFile.h"
#include "stat/files/formats/SharedFiles.h"
#include "stat/files/formats/StatFile.h"
#include "stat/files/packing/PackStatistics.h"
#include "tools/probe/Verb.h"

#include <filesystem>
#include <fstream>
#include <sstream>

namespace Probe {
namespace {

using namespace Stat;
using namespace Stat::ExtStat;

struct File {
    std::wstring path;
    std::string bytes;
};

/// Without holding it: files are only ever replaced as a whole, and a program that flushes meanwhile is not disturbed.
File ReadWhole(const std::wstring& path) {
    const std::filesystem::path native = WideToAnsi(path);
    std::ifstream stream;
    if (is_regular_file(native))
        stream.open(native, std::ios::binary);
    if (!stream.is_open())
        throw std::runtime_error("can't read data");
    std::ostringstream bytes;
    bytes << stream.rdbuf();
    return {path, bytes.str()};
}

void PrintFields(const FieldSet& fields, const AttributeFieldSet& attributes, std::ostream& out) {
    for (const FieldAttributes& field : attributes)
        out << ' ' << WideToAnsi(field.tag + L'=' + fields.GetValue(field.tag).AsText());
}

void PrintTables(const File& file, std::ostream& out) {
    StatFile content = StatFile::Load(file.bytes);
    const CommonAttributeFieldSet& schema = content.GetSchema();
    content.VisitRecords([&](const FieldSet& tableKey, const FieldSet& recordKey, const FieldSet& counted) {
        out << content.GetFormatId();
        PrintFields(tableKey, *schema.tableId, out);
        PrintFields(recordKey, *schema.recordId, out);
        PrintFields(counted, *schema.recordContent, out);
        out << '\n';
    });
}

void PrintUsage(const File& file, std::ostream& out) {
    for (const BdUsage usage = ReadUsageXml(file.bytes, file.path); const auto& [city, issues] : usage.cities)
        for (const auto& [date, record] : issues)
            out << "usage " << city << " issue_date=" << date << " run_count=" << record.runCount
                << " activity=" << record.activity << " first_run=" << record.firstRun << " last_run=" << record.lastRun
                << '\n';
}

void PrintOrganisations(const File& file, std::ostream& out) {
    for (const OrgStatFile content = OrgStatFile::Load(file.bytes); const auto& block : content.GetBlocks())
        for (const auto& [key, counters] : block.records)
            out << "organisations " << WideToAnsi(block.name) << ' ' << block.text << ' ' << key << ' ' << counters[0]
                << ' ' << counters[1] << ' ' << counters[2] << '\n';
}

void PrintFiles(const std::wstring& folder, const wchar_t* pattern, void (*print)(const File&, std::ostream&),
                std::ostream& out) {
    for (const std::wstring& path : ListFiles(folder, pattern))
        try {
            print(ReadWhole(path), out);
        } catch (const std::runtime_error& error) {
            out << "skipped " << WideToAnsi(path) << ": " << error.what() << '\n';
        }
}

/// Sends nothing, so the packages stay; prints their paths.
class NoServer final : public IStatSender {
public:
    NoServer(std::filesystem::path folder, std::ostream& out) : m_folder(std::move(folder)), m_out(out) {}

    Answer Send(const std::wstring& name, std::string_view, bool, HANDLE) override {
        m_out << "package " << (m_folder / WideToAnsi(name)).native() << '\n';
        return Answer::Silence;
    }

private:
    std::filesystem::path m_folder;
    std::ostream& m_out;
};

/// Prints a line for each record of a statistics folder. Packing first moves them into the upload folder that goes with
/// it, ../VelmUpdate/StatUL.
void PrintStatistics(const Arguments& arguments, std::ostream& out) {
    const std::filesystem::path path = std::filesystem::canonical(arguments.City());
    const std::wstring folder = AnsiToWide((path / "").native());
    if (arguments.Has("--pack")) {
        const std::filesystem::path upload = path.parent_path() / "VelmUpdate/StatUL";
        NoServer sender(upload, out);
        PackStatistics(sender, {folder, AnsiToWide(upload.native())}, nullptr, false);
    }
    PrintFiles(folder, kUsagePattern, PrintUsage, out);
    PrintFiles(folder, kOrganisationPattern, PrintOrganisations, out);
    PrintFiles(folder, kTablePattern, PrintTables, out);
}

const Verb kStats("stats", "[--pack]", PrintStatistics, Verb::Subject::Folder);

} // namespace
} // namespace Probe
