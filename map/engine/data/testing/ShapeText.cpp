#include "map/engine/data/testing/ShapeText.h"

#include <iomanip>
#include <sstream>

namespace Testing {
namespace {

std::string BagText(const jqMap::GeoRectExt& owner) {
    std::ostringstream text;
    for (const unsigned byte : owner.GetAttributeBytes())
        text << std::hex << std::setw(2) << std::setfill('0') << byte;
    return text.str();
}

} // namespace

std::string ShapeText(const jqMap::GeoObject* shape) {
    if (!shape || shape->IsEmpty())
        return "null";
    std::ostringstream text;
    text << shape->GetLayerCode() << ':';
    for (const jqMap::GeoComplex& part : shape->GetParts()) {
        text << ' ' << part.GetType() << (part.GetOrientation() > 0 ? '+' : '-');
        for (int i = 0; i < part.GetPointCount() - (part.GetType() == jqMap::kPartRing); ++i)
            text << '(' << part.GetPoints()[i].x << ',' << part.GetPoints()[i].y << ')';
        text << BagText(part);
    }
    text << ' ' << BagText(*shape);
    return text.str();
}

} // namespace Testing
