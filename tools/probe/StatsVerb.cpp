#include "core/text/Conversion.h"
#include "platform/system/Files.h"
#include "stat/files/formats/BdUsage.h"
#include "stat/files/formats/FileNames.h"
#include "stat/files/formats/OrgStatFile.h"
#include "stat/files/formats/SharedFiles.h"
#include "stat/files/formats/StatFile.h"
#include "stat/files/packing/PackStatistics.h"
#include "tools/probe/Verb.h"

#include <filesystem>

namespace Probe {
namespace {

using namespace Stat;
using namespace Stat::ExtStat;

void PrintFields(const FieldSet& fields, const AttributeFieldSet& attributes, std::ostream& out) {
    for (const FieldAttributes& field : attributes)
        out << ' ' << WideToAnsi(field.tag + L'=' + fields.GetValue(field.tag).AsText());
}

void PrintTables(const HeldFile& file, std::ostream& out) {
    StatFile content = StatFile::Load(file.ReadAll());
    const CommonAttributeFieldSet& schema = content.GetSchema();
    content.VisitRecords([&](const FieldSet& tableKey, const FieldSet& recordKey, const FieldSet& counted) {
        out << content.GetFormatId();
        PrintFields(tableKey, *schema.tableId, out);
        PrintFields(recordKey, *schema.recordId, out);
        PrintFields(counted, *schema.recordContent, out);
        out << '\n';
    });
}

void PrintUsage(const HeldFile& file, std::ostream& out) {
    for (const BdUsage usage = ReadUsageXml(file.ReadAll(), file.Path()); const auto& [city, issues] : usage.cities)
        for (const auto& [date, record] : issues)
            out << "usage " << city << " issue_date=" << date << " run_count=" << record.runCount
                << " activity=" << record.activity << " first_run=" << record.firstRun << " last_run=" << record.lastRun
                << '\n';
}

void PrintOrganisations(const HeldFile& file, std::ostream& out) {
    for (const OrgStatFile content = OrgStatFile::Load(file.ReadAll()); const auto& block : content.GetBlocks())
        for (const auto& [key, counters] : block.records)
            out << "organisations " << WideToAnsi(block.name) << ' ' << block.text << ' ' << key << ' ' << counters[0]
                << ' ' << counters[1] << ' ' << counters[2] << '\n';
}

void PrintFiles(const std::wstring& folder, const wchar_t* pattern, void (*print)(const HeldFile&, std::ostream&),
                std::ostream& out) {
    for (const std::wstring& path : ListFiles(folder, pattern))
        try {
            print(HeldFile(path, OPEN_EXISTING), out);
        } catch (const std::runtime_error& error) {
            out << "skipped " << WideToAnsi(path) << ": " << error.what() << '\n';
        }
}

/// Sends nothing, so the packages stay; prints their paths.
class NoServer final : public IStatSender {
public:
    NoServer(std::filesystem::path folder, std::ostream& out) : m_folder(std::move(folder)), m_out(out) {}

    bool Send(const std::wstring& name, std::string_view, bool, HANDLE) override {
        m_out << "package " << (m_folder / WideToAnsi(name)).native() << '\n';
        return false;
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
