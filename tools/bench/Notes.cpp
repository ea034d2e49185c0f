#include "api/host/PluginManagerImpl.h"
#include "api/host/plugins/ProhibitedPlugins.h"
#include "data/writer/dump_reader.h"
#include "tools/bench/Child.h"
#include "tools/bench/Column.h"

#include <filesystem>
#include <fstream>

namespace Bench {
namespace {

namespace fs = std::filesystem;

constexpr std::uint32_t kNotes = 10'000;
constexpr int kCategories = 7;
constexpr int kRounds = 10;
constexpr const wchar_t* kPlugin = L"Velm.LumoNotes";

/// Spread over all organisations.
void WriteNotes(const City& city) {
    const VeskData::table_content organisations = VeskData::read_dumped_table(city.dump, "org");
    Require(organisations.row_count() >= kNotes, "the city is too small");
    const fs::path folder = fs::path(std::getenv("HOME")) / ".config/Vesk/DirNotes";
    fs::create_directories(folder);
    std::ofstream file(folder / fs::path(city.path).stem().concat(".xml"));
    file << "<a><MapName>" << WideToAnsi(VeskData::read_dumped_table(city.dump, "city").text(1, "name"))
         << "</MapName>";
    for (std::uint32_t note = 0; note < kNotes; ++note) {
        const std::uint32_t row = 1 + note * std::uint64_t{organisations.row_count()} / kNotes;
        file << "<Note><id>" << organisations.number(row, "id")
             << "</id><comment><text>Звонить после обеда, спросить № " << note << "</text></comment><marker><color>"
             << note % kCategories << "</color></marker></Note>";
    }
    file << "</a>";
    Require(file.flush().good(), "can't write the notes");
}

/// The view opens without the plug-in, which is then loaded as the opening would have done it.
Samples MeasureStart(const City& city) {
    const std::wstring folder = PluginManagerImpl::GetPluginsFolder() + L"/LumoNotes";
    const std::wstring descriptor = folder + L"/LumoNotes.jqxpi";
    Samples samples;
    for (int round = 0; round < kRounds; ++round) {
        ProhibitedPlugins().Save(descriptor, false);
        BaseViewThreadContext context(ReferenceTo(city).Get());
        context.OpenView();
        PluginManagerImpl& manager = *context.GetPluginManagerImpl();
        Require(!FindPluginShellByTag(manager.GetLoadedPlugins(), kPlugin), "the plug-in is loaded too early");

        manager.SetPluginEnabled(descriptor, true);
        Require(manager.IsPluginEnabled(descriptor), "the plug-in stays disabled");
        samples.Measure([&] { manager.LoadPlugins(folder); });
        Require(FindPluginShellByTag(manager.GetLoadedPlugins(), kPlugin) != nullptr, "the plug-in has not started");
    }
    return samples;
}

void MeasureSearch(Column& column, const std::string& what, const wchar_t* criterion, const wchar_t* value) {
    Samples samples;
    for (int round = 0; round < kRounds; ++round) {
        samples.Measure([&] { column.Search(criterion, value); });
        column.Rest();
    }
    Require(column.GetCount() > 0, "no note is found");
    Report(what + ", " + std::to_string(column.GetCount()) + " found", samples, 20);
}

void MeasureNotes(const City& city) {
    unsetenv("DISPLAY");
    WriteNotes(city);
    Report("start-up time that the plug-in adds with 10,000 notes", MeasureStart(city), 100);

    Column column(city);
    MeasureSearch(column, "a category", L"Velm.SampleSearch.Criterion.ByColor", L"MYUNIQUETAG3");
    MeasureSearch(column, "a text of every note", L"Velm.SampleSearch.Criterion.ByText", L"ОБЕД");
    MeasureSearch(column, "a text of few notes", L"Velm.SampleSearch.Criterion.ByText", L"№ 777");
}

const Benchmark kNotesBenchmark("notes", MeasureNotes);

} // namespace
} // namespace Bench
