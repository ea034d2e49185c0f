#include "city/City.h"
#include "core/text/Conversion.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "tools/probe/Verb.h"

namespace Probe {
namespace {

using namespace jqMap;

void PrintPart(const GeoComplex& part, std::ostream& out) {
    constexpr const char* kTypes[] = {"points", "line", "ring", "annotation", "logo"};
    const auto type = static_cast<std::size_t>(part.GetType());
    out << "part\t" << (type < std::size(kTypes) ? kTypes[type] : std::to_string(type));
    if (part.GetType() == kPartRing && part.GetOrientation() == kHoleRing)
        out << " hole";
    if (part.HasHeight())
        out << " height=" << part.GetHeight();
    if (part.GetLogoCode() >= 0)
        out << " logo=" << part.GetLogoCode();
    if (const auto text = part.GetText())
        out << " text=" << WideToAnsi(*text);
    char separator = '\t';
    for (const tagGeoPoint& point : part.GetPoints())
        out << std::exchange(separator, ' ') << point.x << ',' << point.y;
    out << '\n';
}

void PrintShape(const Arguments& arguments, std::ostream& out) {
    City city(AnsiToWide(arguments.City()));
    jqcmp::JQDBTable* table = city.GetMapProject().GetDatabase().FindTable(arguments.Word(0));
    if (!table)
        throw std::runtime_error("the map has no table " + arguments.Word(0));
    const std::uint32_t oid = ParseNumber(arguments.Word(1));
    const GeoObject* shape = table->GetShape(oid);
    if (!shape)
        throw std::runtime_error("no such object");
    for (int field = 0; field < table->GetFieldCount(); ++field)
        if (field != table->GetShapeField())
            out << table->FieldEntryAt(field).name << '\t' << WideToAnsi(GetFieldText(*table, oid, field)) << '\n';
    out << "layer\t" << shape->GetLayerCode() << '\n';
    out << "bounds\t" << shape->x1 << ',' << shape->y1 << ',' << shape->x2 << ',' << shape->y2 << '\n';
    for (const GeoComplex& part : shape->GetParts())
        PrintPart(part, out);
}

const Verb kShape("shape", "TABLE OID", PrintShape);

} // namespace
} // namespace Probe
