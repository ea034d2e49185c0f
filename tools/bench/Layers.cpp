#include "api/host/PluginManagerImpl.h"
#include "api/idl/BaseView.h"
#include "api/idl/Factory.h"
#include "api/idl/Geometry.h"
#include "api/idl/Map.h"
#include "api/util/ApiCall.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"
#include "tools/bench/Child.h"
#include "tools/bench/Column.h"
#include "tools/bench/RealWindow.h"

#include <filesystem>
#include <fstream>
#include <random>

namespace Bench {
namespace {

using namespace VeskCore;
namespace fs = std::filesystem;

constexpr int kObjects = 10'000;
constexpr int kFolders = 10;
/// Every tenth object is in view.
constexpr int kInView = 10;
constexpr int kScale = 10'000;
/// Of lines and areas, on the map.
constexpr int kSize = 5000;
constexpr int kRounds = 10;
constexpr int kRedraws = 20;

/// The user's layers of the city: points, lines and areas, all of their folders' looks.
class LayerFile {
public:
    LayerFile(const City& city, RealWindow& window)
        : m_path(fs::path(std::getenv("HOME")) / ".config/Vesk/MyLayers" / fs::path(city.path).stem().concat(".kml")),
          m_inView(window.Map().GetVisibleExtent()), m_whole(window.Map().GetFullExtent()) {
        const auto view = window.Context().GetBaseViewThread(std::make_shared<COMClientPlugin>(L"bench"));
        const auto map = Ask(Ask(view, &IBaseViewThread::get_Frame), &IBaseViewFrame::get_Map);
        m_factory = Ask(view, &IBaseViewThread::get_Factory);
        m_places = Ask(map, &IMap::get_CoordinateTransformation).As<IMapCoordinateTransformationGeo>();
    }

    void Write(bool hasLabels) {
        std::ofstream file(m_path);
        file.precision(10);
        file << "<kml><Document><Style id='look'><LabelStyle><scale>1</scale><visible>" << hasLabels
             << "</visible></LabelStyle><LineStyle><color>ff0066ff</color><width>2</width></LineStyle><PolyStyle>"
                "<color>ff99ffff</color><fill>1</fill><outline>1</outline></PolyStyle></Style>";
        for (int folder = 0; folder < kFolders; ++folder) {
            file << "<Folder><name>Слой " << folder << "</name><styleUrl>#look</styleUrl>";
            for (int object = folder; object < kObjects; object += kFolders)
                WriteObject(file, object / kFolders);
            file << "</Folder>";
        }
        file << "</Document></kml>";
        Require(file.flush().good(), "can't write the layers");
    }

    std::string Path() const { return m_path; }

private:
    void WriteObject(std::ostream& file, int number) {
        static constexpr std::pair<const char*, const char*> kShapes[] = {
            {"<Point>", "</Point>"},
            {"<LineString>", "</LineString>"},
            {"<Polygon><outerBoundaryIs><LinearRing>", "</LinearRing></outerBoundaryIs></Polygon>"},
        };
        constexpr POINT kCorners[] = {{0, 0}, {kSize, 0}, {kSize, kSize}, {0, kSize}, {0, 0}};

        const jqMap::tagGeoPoint corner = RandomCorner(number % kInView == 0);
        const auto& [begin, end] = kShapes[number % std::size(kShapes)];
        file << "<Placemark><name>Место № " << number << "</name><description>Спросить сторожа</description>"
             << "<styleUrl>#look</styleUrl>" << begin << "<coordinates>";
        for (const POINT& offset : std::span(kCorners, number % std::size(kShapes) == 0 ? 1 : std::size(kCorners))) {
            const auto point =
                Ask(m_factory, &IVeskObjectFactory::CreateMapPoint, corner.x + offset.x, corner.y + offset.y);
            const auto place = Ask(m_places, &IMapCoordinateTransformationGeo::LocalToGeo, point);
            file << Ask(place, &IMapPoint::get_X) << ',' << Ask(place, &IMapPoint::get_Y) << ",0 ";
        }
        file << "</coordinates>" << end << "</Placemark>";
    }

    /// For an object that lies wholly in view, or wholly out of it.
    jqMap::tagGeoPoint RandomCorner(bool isInView) {
        const jqMap::GeoRect& area = isInView ? m_inView : m_whole;
        const jqMap::GeoRect near = jqMap::Inflated(m_inView, kSize);
        jqMap::tagGeoPoint corner;
        do {
            corner.x = std::uniform_int_distribution(area.x1, area.x2 - kSize)(m_random);
            corner.y = std::uniform_int_distribution(area.y1, area.y2 - kSize)(m_random);
        } while (!isInView && near.BoundsMeet({corner, corner}));
        return corner;
    }

    const fs::path m_path;
    const jqMap::GeoRect m_inView;
    const jqMap::GeoRect m_whole;
    ComPtr<IVeskObjectFactory> m_factory;
    ComPtr<IMapCoordinateTransformationGeo> m_places;
    std::mt19937 m_random;
};

const std::wstring& PluginFolder() {
    static const std::wstring folder = PluginManagerImpl::GetPluginsFolder() + L"/LumoLayer";
    return folder;
}

Samples MeasureRedraws(RealWindow& window) {
    window.Idle();
    Samples samples;
    for (int round = 0; round < kRedraws; ++round)
        samples.Measure([&] { window.Map().GetView().RedrawMap(); });
    return samples;
}

/// Leaves the plug-in started.
void MeasureFiles(PluginManagerImpl& plugins, const std::string& path) {
    Samples opening, saving, rival;
    std::vector<double> closed{HeapMegabytes()}, open;
    for (int round = 0; round <= kRounds; ++round) {
        rival.Measure([&] { RunProgram({"sh", "-c", "exec ogrinfo -al -so \"$0\" >/dev/null", path}); });
        opening.Measure([&] { plugins.LoadPlugins(PluginFolder()); });
        Require(plugins.GetLoadedPlugins().size() == 1, "the plug-in has not started");
        open.push_back(HeapMegabytes());
        if (round == kRounds)
            break;
        saving.Measure([&] { plugins.ReleasePlugins(); });
        closed.push_back(HeapMegabytes());
    }
    Report("opening 10,000 objects (aim: no slower)", opening, "ogrinfo", rival);
    Report("closing and saving them", saving);
    std::printf("  they take %.1f MB; closed %.1f MB stay, after %d times %.1f MB\n", open[0] - closed[0],
                closed[1] - closed[0], kRounds, closed.back() - closed[0]);
}

void MeasureLayers(const City& city) {
    RealWindow window(city, {1920, 1080});
    window.Map().GetView().FlashObject(jqMap::CentreOf(window.Map().GetFullExtent()), kScale, {.animate = false});
    PluginManagerImpl& plugins = *window.Context().GetPluginManagerImpl();
    plugins.ReleasePlugins();
    LayerFile file(city, window);
    const Samples without = MeasureRedraws(window);

    file.Write(true);
    MeasureFiles(plugins, file.Path());
    const Samples labelled = MeasureRedraws(window);
    plugins.ReleasePlugins();
    file.Write(false);
    plugins.LoadPlugins(PluginFolder());
    const Samples unlabelled = MeasureRedraws(window);

    Report("redraw without layers", without);
    Report("with 1,000 objects in view (aim: 16 ms more)", unlabelled);
    Report("the same with names", labelled);
}

const Benchmark kLayers("layers", MeasureLayers);

} // namespace
} // namespace Bench
