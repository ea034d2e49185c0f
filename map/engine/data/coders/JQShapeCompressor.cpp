#include "map/engine/data/coders/JQShapeCompressor.h"

#include "core/file/Bytes.h"
#include "map/engine/data/coders/ShapeBlockEncoder.h"
#include "platform/text/CodePages.h"

namespace jqMap::jqcmp {
namespace {

/// A point takes bits unless all steps of the block are alike; that is believed for so many points.
constexpr std::uint64_t kPointsWithoutBits = 1024;

std::int32_t WrappingSum(std::uint32_t a, std::uint32_t b) {
    return static_cast<std::int32_t>(a + b);
}

} // namespace

bool JQShapeCompressor::Compress(std::span<const JQValue> values, BitWriter& writer) {
    if (GetVersion() < 2 || GetVersion() > kLatestShapeVersion)
        throw JqException(L"invalid compress version");
    if (values.empty())
        return false;

    const GeoObject none;
    std::vector<const GeoObject*> objects;
    for (const JQValue& value : values) {
        const GeoObject* object = ValueOr<const GeoObject*>(value, nullptr);
        objects.push_back(object ? object : &none);
    }
    const ShapeBlockEncoder encoder(GetVersion(), objects);
    m_header = encoder.GetHeader();
    WriteParams(writer);
    encoder.WriteTablesAndRecords(writer);
    return true;
}

void JQShapeCompressor::LoadTables(BitReader& reader) {
    ReadParams(reader);
    for (int stream = 0; stream < kShapeStreamCount; ++stream) {
        if (m_header.Has(ShapeStream(stream)))
            m_coders[stream].emplace().LoadTables(reader);
        else
            m_coders[stream].reset();
    }
    m_reader = &reader;
    m_running = m_header.origin;
    m_pointsAllowed = reader.BitsLeft() + kPointsWithoutBits;
}

bool JQShapeCompressor::Decode(JQDestination destination, bool& isNull) {
    if (!std::holds_alternative<GeoObject*>(destination))
        return false;
    GeoObject& object = *std::get<GeoObject*>(destination);
    object.SetEmpty();
    const std::uint32_t partCount = Next(kPartCounts, 1);
    object.SetLayerCode(Next(kLayerCodes));
    m_reader->Require(partCount);
    for (std::uint32_t i = 0; i < partCount; ++i)
        object.AddPart(DecodePart());
    if (const std::uint32_t length = Next(kObjectAttributeLengths))
        object.LoadAttributes(m_reader->ReadRaw(length));
    isNull = object.IsEmpty();
    return true;
}

GeoComplex JQShapeCompressor::DecodePart() {
    GeoComplex part;
    const int type = Next(kPartTypes, m_header.commonType);
    if (GetVersion() < kLatestShapeVersion)
        DecodeFixedAttributes(type, part);
    const int orientation = m_reader->ReadFlag() ? kOuterRing : kHoleRing;
    part.Assign(type, DecodePoints(type), orientation);
    if (const std::uint32_t length = Next(kPartAttributeLengths))
        part.LoadAttributes(m_reader->ReadRaw(length));
    return part;
}

void JQShapeCompressor::DecodeFixedAttributes(int type, GeoComplex& part) {
    if (type == kPartPoints) {
        if (const auto style = static_cast<std::uint16_t>(Next(kPointStyles)))
            part.SetStyle(style);
    } else if (type == kPartRing) {
        part.SetHeight(Next(kHeights));
    } else if (GetVersion() <= 2 && (type == kPartAnnotation || type == kPartLogo)) {
        part.GetAttributes().Load(m_reader->ReadRaw(m_reader->ReadVarUInt()), type);
    } else if (type == kPartAnnotation) {
        DecodeAnnotation(part);
    } else if (type == kPartLogo) {
        part.SetLogoCode(Next(kLogoCodes, -1));
    }
    if (m_header.visibility && !m_reader->ReadFlag())
        part.SetVisible(false);
}

void JQShapeCompressor::DecodeAnnotation(GeoComplex& part) {
    const std::wstring text = Platform::FromUtf16Bytes(Tesvil::as_text(m_reader->ReadRaw(m_reader->ReadVarUInt())));
    if (const auto style = static_cast<std::uint16_t>(Next(kAnnotationStyles)))
        part.SetStyle(style);
    if (!text.empty())
        part.SetText(text);
}

std::vector<tagGeoPoint> JQShapeCompressor::DecodePoints(int type) {
    const std::uint32_t count = DecodePointCount();
    std::vector<tagGeoPoint> points;
    points.reserve(std::size_t{count} + (type == kPartRing));
    for (std::uint32_t i = 0; i < count; ++i) {
        DecodeStep();
        points.push_back(m_running);
    }
    return points;
}

std::uint32_t JQShapeCompressor::DecodePointCount() {
    const std::uint32_t count = Next(kPointCounts);
    if (count > m_pointsAllowed)
        throw JqException(L"More points than the map data block can hold");
    m_pointsAllowed -= count;
    return count;
}

void JQShapeCompressor::DecodeStep() {
    m_running.x = WrappingSum(m_running.x, m_coders[kStepsX]->DecodeNext());
    m_running.y = WrappingSum(m_running.y, m_coders[kStepsY]->DecodeNext());
}

void JQShapeCompressor::Skip() {
    const std::uint32_t partCount = Next(kPartCounts, 1);
    Next(kLayerCodes);
    m_reader->Require(partCount);
    for (std::uint32_t i = 0; i < partCount; ++i)
        SkipPart();
    m_reader->SkipRaw(Next(kObjectAttributeLengths));
}

void JQShapeCompressor::SkipPart() {
    const int type = Next(kPartTypes, m_header.commonType);
    if (GetVersion() < kLatestShapeVersion) {
        GeoComplex unused;
        DecodeFixedAttributes(type, unused);
    }
    m_reader->ReadFlag();
    for (std::uint32_t count = DecodePointCount(); count > 0; --count)
        DecodeStep();
    m_reader->SkipRaw(Next(kPartAttributeLengths));
}

JQShapeCompressor::Place JQShapeCompressor::GetPlace() const {
    Place place{m_reader->GetPosition(), m_pointsAllowed, m_running, {}};
    for (int stream = 0; stream < kShapeStreamCount; ++stream)
        if (m_coders[stream])
            place.previous[stream] = m_coders[stream]->GetPrevious();
    return place;
}

void JQShapeCompressor::GoTo(const Place& place) {
    m_reader->GoTo(place.position);
    m_pointsAllowed = place.pointsAllowed;
    m_running = place.running;
    for (int stream = 0; stream < kShapeStreamCount; ++stream)
        if (m_coders[stream])
            m_coders[stream]->SetPrevious(place.previous[stream]);
}

} // namespace jqMap::jqcmp
