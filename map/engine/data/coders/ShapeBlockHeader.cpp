#include "map/engine/data/coders/ShapeBlockHeader.h"

#include "map/engine/data/JqException.h"

namespace jqMap::jqcmp {
namespace {

using Header = ShapeBlockHeader;

/// The flags with which the header of a version ends.
std::vector<bool Header::*> FlagsOf(int version) {
    switch (version) {
    case 1: return {};
    case 2: return {&Header::heights};
    case 3:
        return {&Header::heights, &Header::visibility, &Header::pointStyles, &Header::annotationStyles, &Header::logos};
    case 4: return {&Header::objectAttributes, &Header::partAttributes};
    default: throw JqException(L"invalid compress version");
    }
}

bool HasAngleFlag(int version) {
    return version <= 2;
}

} // namespace

void ShapeBlockHeader::Read(BitReader& reader) {
    const auto flags = FlagsOf(version);
    if (HasAngleFlag(version) && reader.ReadFlag())
        throw JqException(L"Angle algorithm not supported!");
    singlePart = reader.ReadFlag();
    singleType = reader.ReadFlag();
    commonType = reader.ReadVarUInt();
    origin.x = reader.ReadVarUInt();
    origin.y = reader.ReadVarUInt();
    mostPoints = reader.ReadVarUInt();
    mostParts = reader.ReadVarUInt();
    for (const auto flag : flags)
        this->*flag = reader.ReadFlag();
}

void ShapeBlockHeader::Write(BitWriter& writer) const {
    if (HasAngleFlag(version))
        writer.WriteFlag(false);
    writer.WriteFlag(singlePart);
    writer.WriteFlag(singleType);
    writer.WriteVarUInt(commonType);
    writer.WriteVarUInt(origin.x);
    writer.WriteVarUInt(origin.y);
    writer.WriteVarUInt(mostPoints);
    writer.WriteVarUInt(mostParts);
    for (const auto flag : FlagsOf(version))
        writer.WriteFlag(this->*flag);
}

bool ShapeBlockHeader::Has(ShapeStream stream) const {
    switch (stream) {
    case kPartCounts: return !singlePart;
    case kPartTypes: return !singleType;
    case kHeights: return heights;
    case kAnnotationStyles: return annotationStyles;
    case kPointStyles: return pointStyles;
    case kLogoCodes: return logos;
    case kObjectAttributeLengths: return objectAttributes;
    case kPartAttributeLengths: return partAttributes;
    default: return true;
    }
}

} // namespace jqMap::jqcmp
