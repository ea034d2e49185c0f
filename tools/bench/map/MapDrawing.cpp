#include "city/City.h"
#include "core/text/Utf8.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/MapPicture.h"
#include "tools/bench/Benchmark.h"
#include "tools/bench/map/MapnikStyles.h"

namespace Bench {
namespace {

using namespace jqMap;

constexpr SIZE kScreen{1920, 1080};
constexpr int kScales[] = {2'000, 10'000, 50'000};
constexpr int kViews = 20;
constexpr int kRedraws = 3;
/// With this variable set, both sides leave their first picture of each scale in the folder that it names.
constexpr char kPictureFolder[] = "VESK_BENCH_PICTURES";

/// The middle of the city, then a spiral over its inner half.
std::vector<tagGeoPoint> ViewCentres(IJQMapProject& project) {
    constexpr double kGoldenAngle = 2.39996;
    const GeoObject* city = nullptr;
    project.GetLayerByName("UMLRCITY")->QueryObjects(project.GetExtent(), [&](const GeoObject& settlement) {
        if (!city || settlement.SpanX() > city->SpanX())
            city = &settlement;
    });
    std::vector<tagGeoPoint> centres;
    for (int view = 0; view < kViews; ++view) {
        const double distance = city->SpanX() / 4.0 * std::sqrt(double(view) / kViews);
        centres.push_back(
            PointAdd(ObjectRepresentativePoint(*city), {ToCoordinate(distance * std::cos(view * kGoldenAngle)),
                                                        ToCoordinate(distance * std::sin(view * kGoldenAngle))}));
    }
    return centres;
}

void MeasureWarm(Samples& samples, const std::function<void()>& draw) {
    draw();
    for (int redraw = 0; redraw < kRedraws; ++redraw)
        samples.Measure(draw);
}

void SavePictures(MapPicture& ours, const MapnikScene& rival, int scale) {
    const char* folder = std::getenv(kPictureFolder);
    if (!folder)
        return;
    const std::string stem = std::string(folder) + '/' + std::to_string(scale);
    if (!SaveAsPng(ours.GetDC(), stem + ".png"))
        throw std::runtime_error("can't write to " + std::string(folder));
    rival.SavePng(stem + "-mapnik.png");
}

/// Mapnik has only the antialiased way of drawing, so it stands beside both of ours.
void MeasureScale(JQMapProjectImpl& project, int scale, bool withLabels) {
    MapPicture picture(project, kScreen);
    project.SetLabelsShown(withLabels);
    Samples plain, antialiased, rival;
    const std::vector<tagGeoPoint> centres = ViewCentres(project);
    for (const tagGeoPoint centre : centres) {
        picture.Show(centre, scale);
        MeasureWarm(antialiased, [&] { picture.Draw(true); });
        MeasureWarm(plain, [&] { picture.Draw(false); });
        const auto scene = TranslateForMapnik(project, picture.GetDevice(), kScreen.cx, kScreen.cy, withLabels);
        MeasureWarm(rival, [&] { scene->Render(); });
        if (withLabels && centre == centres.front())
            SavePictures(picture, *scene, scale);
    }
    const std::string what = "1:" + std::to_string(scale) + (withLabels ? ", labels" : ", no labels");
    const double aim = scale == 10'000 && withLabels ? 16 : 0;
    Report(what, plain, "mapnik", rival, aim);
    Report(what + ", antialiased", antialiased, "mapnik", rival, aim);
}

void MeasureWholeMap(JQMapProjectImpl& project) {
    MapPicture picture(project, kScreen);
    project.SetLabelsShown(true);
    Samples first, warm;
    first.Measure([&] { picture.Draw(false); });
    MeasureWarm(warm, [&] { picture.Draw(false); });
    Report("the whole map, first picture", first);
    Report("the whole map", warm);
}

void MeasureMapDrawing(const City& city) {
    ::City opened(Utf8ToWide(city.path));
    JQMapProjectImpl& project = opened.GetMapProject();
    MeasureWholeMap(project);
    for (const int scale : kScales)
        for (const bool withLabels : {true, false})
            MeasureScale(project, scale, withLabels);
}

const Benchmark kMapDrawing("map", MeasureMapDrawing);

} // namespace
} // namespace Bench
