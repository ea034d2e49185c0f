#include "api/host/PluginManagerImpl.h"
#include "api/idl/BaseView.h"
#include "api/idl/Database.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/system/Module.h"
#include "core/text/Conversion.h"
#include "tools/bench/Child.h"
#include "tools/bench/CityReference.h"

#include <cwchar>
#include <filesystem>

namespace Bench {
namespace {

using namespace VeskCore;
namespace fs = std::filesystem;

constexpr std::size_t kPlugins = 10;
constexpr int kRounds = 7;

/// New copies each time, so that each library is really loaded.
std::wstring InstallPlugins(int round) {
    const fs::path built = fs::path(WideToAnsi(ProgramFolder())) / "../tests/plugin";
    const fs::path folder = fs::path(std::getenv("HOME")) / ("Plugins" + std::to_string(round));
    for (std::size_t number = 0; number < kPlugins; ++number) {
        const fs::path own = folder / std::to_string(number);
        fs::create_directories(own);
        for (const char* file : {"Test.so", "Test.jqxpi"})
            fs::copy_file(built / file, own / file);
    }
    return AnsiToWide(folder.native());
}

void MeasureLoading(BaseViewThreadContext& context) {
    PluginManagerImpl& manager = *context.GetPluginManagerImpl();
    Samples loading;
    for (int round = 0; round < kRounds; ++round) {
        const std::wstring folder = InstallPlugins(round);
        manager.ReleasePlugins();
        loading.Measure([&] { manager.LoadPlugins(folder); });
        Require(manager.GetLoadedPlugins().size() == kPlugins, "a plug-in has not started");
    }
    Report("start-up time that ten idle plug-ins add", loading, 50);
}

std::size_t LettersThroughApi(const ComPtr<ITable>& table) {
    std::size_t letters = 0;
    const LONG count = Ask(table, &ITable::get_RecordCount);
    for (LONG row = 1; row <= count; ++row)
        letters += SysStringLen(Ask(Ask(table, &ITable::GetRecord, row), &IDataRow::get_Value, L"name").bstrVal);
    return letters;
}

std::size_t LettersThroughData(BaseViewThreadContext& context, LONG count) {
    std::size_t letters = 0;
    auto& scan = *context.GetCity().GetQueryCache().org_query_cardscan();
    for (LONG row = 1; row <= count && scan.go_to(row); ++row)
        letters += std::wcslen(scan.name());
    return letters;
}

void MeasureNames(BaseViewThreadContext& context) {
    const auto view = context.GetBaseViewThread(std::make_shared<COMClientPlugin>(L"bench"));
    const auto table = Ask(Ask(view, &IBaseViewThread::get_Database), &IDatabase::get_Table, L"vesk_org");
    const LONG count = Ask(table, &ITable::get_RecordCount);

    Samples api, data;
    for (int round = 0; round < kRounds; ++round) {
        std::size_t throughApi = 0, throughData = 0;
        api.Measure([&] { throughApi = LettersThroughApi(table); });
        data.Measure([&] { throughData = LettersThroughData(context, count); });
        Require(throughApi == throughData, "the API and the data file disagree on the names");
    }
    Report("all " + std::to_string(count) + " organisations' names through the API", api, "data", data);
}

void MeasurePlugins(const City& city) {
    BaseViewThreadContext context(ReferenceTo(city).Get());
    context.OpenView();
    MeasureLoading(context);
    MeasureNames(context);
}

const Benchmark kPluginsBenchmark("plugins", MeasurePlugins);

} // namespace
} // namespace Bench
