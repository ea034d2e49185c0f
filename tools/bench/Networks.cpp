#include "api/host/BaseReference.h"
#include "api/host/PluginManagerImpl.h"
#include "api/host/bases/BaseFileRecord.h"
#include "api/idl/BaseView.h"
#include "api/idl/Commands.h"
#include "api/idl/Criteria.h"
#include "api/idl/Database.h"
#include "api/idl/Directory.h"
#include "api/idl/Factory.h"
#include "api/idl/Map.h"
#include "api/idl/MapInfo.h"
#include "api/util/ApiCall.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/marks/VeskMapInfoLayer.h"
#include "tools/bench/Child.h"
#include "tools/bench/RealWindow.h"

#include <filesystem>
#include <random>

namespace Bench {
namespace {

using namespace VeskCore;
namespace fs = std::filesystem;

constexpr int kRounds = 10;
constexpr int kHouses = 200;

/// Of the plug-in beside this program, with the networks of the sample cities. The first start of a process takes some
/// 40 ms more, for memory that it has not used before.
Samples MeasureStarts(PluginManagerImpl& plugins, bool isFirst) {
    const std::wstring folder = PluginManagerImpl::GetPluginsFolder() + L"/LumoLan";
    Samples samples;
    for (int round = 0; round < kRounds; ++round) {
        plugins.ReleasePlugins();
        if (isFirst)
            fs::remove_all(fs::path(std::getenv("HOME")) / ".config/Vesk/LumoLan");
        samples.Measure([&] { plugins.LoadPlugins(folder); });
        Require(plugins.GetLoadedPlugins().size() == 1, "the plug-in has not started");
    }
    return samples;
}

/// What fills the tab "Компьютерные сети" of callouts.
ComPtr<IMapInfoController> FindController(const MapView& map) {
    constexpr int kMostBlocks = 1000;
    for (const auto& layer : map.GetProject().GetLayers()) {
        const auto* marks = dynamic_cast<const VeskMapInfoLayer*>(layer.get());
        for (int serial = 1; marks && serial < kMostBlocks; ++serial) {
            const auto block = marks->GetBlock(serial);
            if (block && Ask(block.As<IControlAppearance>(), &IControlAppearance::get_Tag) == L"LumoLan2.InfoBlock")
                return Ask(block, &IMapInfoLayerBlock::get_MapInfoController);
        }
    }
    throw std::runtime_error("the plug-in marks nothing on the map");
}

Samples MeasureChecks(const MapView& map, const ComPtr<IBaseViewThread>& view) {
    const auto controller = FindController(map);
    const auto houses = Ask(Ask(view, &IBaseViewThread::get_Database), &IDatabase::get_Table, L"vesk_map_building");
    std::mt19937 random;
    std::uniform_int_distribution<LONG> rows(1, Ask(houses, &ITable::get_RecordCount));
    Samples samples;
    for (int round = 0; round < kHouses; ++round) {
        const auto house = Ask(houses, &ITable::GetRecord, rows(random)).As<IFeature>();
        samples.Measure([&] { Ask(controller, &IMapInfoController::Check, house); });
    }
    return samples;
}

using Card = ComPtr<IDirectoryHTMLViewCellController>;

std::vector<Card> FindAllCards(const ComPtr<IBaseViewThread>& view) {
    const auto frame = Ask(view, &IBaseViewThread::get_Frame);
    const auto directory = Ask(Ask(frame, &IBaseViewFrame::get_DirectoryCollection),
                               &IDirectoryCollection::get_Directory, L"LumoLan3.Directory")
                               .As<IDirectoryCustom>();
    const auto criteria =
        Ask(Ask(view, &IBaseViewThread::get_Factory), &IVeskObjectFactory::CreateCriteriaSet, nullptr);
    Tell(criteria, &ICriteriaSet::put_Criterion, L"lumolan_all", 0);
    const auto cursor = Ask(directory, &IDirectoryCustom::Search, criteria);
    std::vector<Card> cards;
    while (const auto card = Ask(cursor, &IDirectorySearchCursor::Next))
        cards.push_back(card.As<IDirectoryHTMLViewCellController>());
    return cards;
}

/// From the click on the card's link to the painted map.
void MeasureCoverage(RealWindow& window, const ComPtr<IBaseViewThread>& view) {
    window.Map().GetProject().SetParam(jqMap::kParamAnimatedNavigation, false);
    const auto map = Ask(Ask(view, &IBaseViewThread::get_Frame), &IBaseViewFrame::get_Map);
    const auto show = [&](const Card& card) {
        Tell(card, &IDirectoryHTMLViewCellController::OnLink, L"lumolan_showmap");
        window.Idle();
        return Ask(Ask(map, &IMap::GetSelection, L"LumoLan2.Selection", VARIANT_FALSE), &ISelection::get_Count);
    };
    const std::vector<Card> cards = FindAllCards(view);
    const Card& largest = *std::ranges::max_element(cards, {}, show);

    LONG buildings = 0;
    Samples samples;
    for (int round = 0; round < kRounds; ++round) {
        Tell(map, &IMap::ShowFullExtent);
        window.Idle();
        samples.Measure([&] { buildings = show(largest); });
    }
    Report("largest coverage shown, " + std::to_string(buildings) + " buildings", samples, 300);
}

void MeasureNetworks(const City& city) {
    const auto base = OpenBaseReference(BaseFileRecord(AnsiToWide(fs::absolute(city.path).native())), {});
    RealWindow window(base.Get(), {1920, 1080});
    PluginManagerImpl& plugins = *window.Context().GetPluginManagerImpl();
    Report("first start, which finds the houses", MeasureStarts(plugins, true), 3000);
    Report("start with the houses known", MeasureStarts(plugins, false), 50);

    const auto view = window.Context().GetBaseViewThread(std::make_shared<COMClientPlugin>(L"bench"));
    Report("whether a house has networks", MeasureChecks(window.Map(), view), 2);
    MeasureCoverage(window, view);
}

const Benchmark kNetworks("networks", MeasureNetworks);

} // namespace
} // namespace Bench
