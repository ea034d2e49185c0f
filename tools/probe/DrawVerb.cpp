#include "city/City.h"
#include "core/text/Conversion.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/MapPicture.h"
#include "tools/probe/Verb.h"

namespace Probe {
namespace {

using namespace jqMap;

constexpr int kMaxSide = 8192;

SIZE SizeOf(const Arguments& arguments) {
    const auto size = ParseNumbers(arguments.Find("--size").value_or("1280x800"), 2, 'x');
    if (std::ranges::min(size) < 1 || std::ranges::max(size) > kMaxSide)
        throw std::invalid_argument("a side is 1 to " + std::to_string(kMaxSide) + " pixels");
    return {size[0], size[1]};
}

tagGeoPoint CentreOf(const Arguments& arguments, const GeoRect& extent) {
    const auto text = arguments.Find("--center");
    if (!text)
        return {std::midpoint(extent.x1, extent.x2), std::midpoint(extent.y1, extent.y2)};
    const auto centre = ParseNumbers(*text, 2);
    return {centre[0], centre[1]};
}

/// Draws the whole map unless told otherwise, and prints what the picture shows.
void DrawMap(const Arguments& arguments, std::ostream& out) {
    City city(AnsiToWide(arguments.City()));
    JQMapProjectImpl& project = city.GetMapProject();
    MapPicture picture(project, SizeOf(arguments));
    const auto& transform = *picture.GetDevice().GetTransform();
    const int scale = ParseNumber(arguments.Find("--scale").value_or(std::to_string(transform.GetScale())));
    if (scale <= 0)
        throw std::invalid_argument("the scale is a positive number");
    picture.Show(CentreOf(arguments, project.GetExtent()), scale);
    picture.Draw(arguments.Has("--antialias"));
    if (!SaveAsPng(picture.GetDC(), arguments.Word(0)))
        throw std::runtime_error("can't write " + arguments.Word(0));
    GeoRect shown;
    transform.GetVisibleRect(shown);
    out << "scale " << transform.GetScale() << " rect " << shown.x1 << ',' << shown.y1 << ',' << shown.x2 << ','
        << shown.y2 << '\n';
}

const Verb kDraw("draw", "[--center X,Y] [--scale N] [--size WxH] [--antialias] OUT.png", DrawMap);

} // namespace
} // namespace Probe
