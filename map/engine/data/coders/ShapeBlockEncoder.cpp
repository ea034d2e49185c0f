#include "map/engine/data/coders/ShapeBlockEncoder.h"

#include "core/file/Bytes.h"
#include "map/engine/data/coders/JQIntegerCompressor.h"
#include "platform/text/CodePages.h"

#include <algorithm>

namespace jqMap::jqcmp {
namespace {

/// Without a ring's closing point.
GeoChain StoredPoints(const GeoComplex& part) {
    const GeoChain points = part.GetPoints();
    const bool closed = part.GetType() == kPartRing && points.size() > 1 && points.front() == points.back();
    return points.first(points.size() - closed);
}

std::unique_ptr<JQIntegerCompressor> MakeIntegerCoder(std::span<const std::int32_t> values, BitWriter& writer,
                                                      bool repeat, bool fullIndex) {
    auto coder = std::make_unique<JQIntegerCompressor>(repeat, fullIndex);
    coder->PrepareTables(values, writer);
    return coder;
}

} // namespace

ShapeBlockEncoder::ShapeBlockEncoder(int version, std::span<const GeoObject* const> objects)
    : m_header{.version = version, .singlePart = true, .singleType = true} {
    Survey(objects);
    m_running = m_header.origin;
    for (const GeoObject* object : objects)
        AddObject(*object);
}

void ShapeBlockEncoder::Survey(std::span<const GeoObject* const> objects) {
    std::vector<const GeoComplex*> parts;
    for (const GeoObject* object : objects) {
        std::uint32_t points = 0;
        for (const GeoComplex& part : object->GetParts()) {
            parts.push_back(&part);
            points += static_cast<std::uint32_t>(StoredPoints(part).size());
        }
        m_header.mostPoints = std::max(m_header.mostPoints, points);
        m_header.mostParts = std::max<std::uint32_t>(m_header.mostParts, object->GetPartCount());
        m_header.singlePart &= object->GetPartCount() == 1;
        m_header.objectAttributes |= m_header.version == kLatestShapeVersion && !object->GetAttributeBytes().empty();
    }

    const auto firstWithPoints = std::ranges::find_if_not(parts, &GeoComplex::IsEmpty);
    if (firstWithPoints == parts.end())
        throw JqException(L"A block of null shapes cannot be written");
    m_header.origin = (*firstWithPoints)->GetPoints().front();
    m_header.commonType = parts.front()->GetType();
    for (const GeoComplex* part : parts) {
        m_header.singleType &= part->GetType() == m_header.commonType;
        SurveyAttributes(*part);
    }
}

void ShapeBlockEncoder::SurveyAttributes(const GeoComplex& part) {
    if (m_header.version == kLatestShapeVersion) {
        m_header.partAttributes |= !part.GetAttributeBytes().empty();
        return;
    }
    m_header.heights |= part.GetType() == kPartRing && part.GetHeight() != 0;
    if (m_header.version == 2)
        return;
    m_header.visibility |= !part.IsVisible();
    m_header.pointStyles |= part.GetType() == kPartPoints && part.GetStyle() != 0;
    m_header.annotationStyles |= part.GetType() == kPartAnnotation && part.GetStyle() != 0;
    m_header.logos |= part.GetType() == kPartLogo;
}

void ShapeBlockEncoder::AddObject(const GeoObject& object) {
    AddCoded(kPartCounts, object.GetPartCount());
    AddCoded(kLayerCodes, object.GetLayerCode());
    for (const GeoComplex& part : object.GetParts())
        AddPart(part);
    AddAttributeBytes(kObjectAttributeLengths, object);
}

void ShapeBlockEncoder::AddPart(const GeoComplex& part) {
    AddCoded(kPartTypes, part.GetType());
    if (m_header.version < kLatestShapeVersion)
        AddFixedAttributes(part);
    m_items.push_back({part.GetOrientation() > 0, Form::Flag});
    const GeoChain points = StoredPoints(part);
    AddCoded(kPointCounts, std::ssize(points));
    for (const tagGeoPoint point : points) {
        AddCoded(kStepsX, std::int64_t{point.x} - m_running.x);
        AddCoded(kStepsY, std::int64_t{point.y} - m_running.y);
        m_running = point;
    }
    AddAttributeBytes(kPartAttributeLengths, part);
}

void ShapeBlockEncoder::AddFixedAttributes(const GeoComplex& part) {
    const int type = part.GetType();
    if (type == kPartPoints) {
        AddCoded(kPointStyles, part.GetStyle());
    } else if (type == kPartRing) {
        AddCoded(kHeights, part.GetHeight());
    } else if (m_header.version == 2 && (type == kPartAnnotation || type == kPartLogo)) {
        AddCountedBytes(part.GetLegacyAttributes(type));
    } else if (type == kPartAnnotation) {
        AddCountedBytes(Tesvil::as_bytes(Platform::ToUtf16Bytes(part.GetText().value_or(L""))));
        AddCoded(kAnnotationStyles, part.GetStyle());
    } else if (type == kPartLogo) {
        AddCoded(kLogoCodes, part.GetLogoCode());
    }
    if (m_header.visibility)
        m_items.push_back({part.IsVisible(), Form::Flag});
}

void ShapeBlockEncoder::AddCountedBytes(std::span<const std::uint8_t> bytes) {
    m_items.push_back({static_cast<std::int32_t>(bytes.size()), Form::VarUInt});
    AddBytes(bytes);
}

void ShapeBlockEncoder::AddCoded(ShapeStream stream, std::int64_t value) {
    if (!m_header.Has(stream))
        return;
    const auto wrapped = static_cast<std::int32_t>(value);
    m_items.push_back({wrapped, Form::Coded, stream});
    m_streams[stream].push_back(wrapped);
}

void ShapeBlockEncoder::AddAttributeBytes(ShapeStream lengths, const GeoRectExt& owner) {
    if (!m_header.Has(lengths))
        return;
    AddCoded(lengths, std::ssize(owner.GetAttributeBytes()));
    AddBytes(owner.GetAttributeBytes());
}

void ShapeBlockEncoder::AddBytes(std::span<const std::uint8_t> bytes) {
    for (const std::uint8_t byte : bytes)
        m_items.push_back({byte, Form::Byte});
}

void ShapeBlockEncoder::WriteTablesAndRecords(BitWriter& writer) const {
    std::array<std::unique_ptr<JQIntegerCompressor>, kShapeStreamCount> coders;
    for (int stream = 0; stream < kShapeStreamCount; ++stream) {
        const bool steps = stream == kStepsX || stream == kStepsY;
        if (m_header.Has(ShapeStream(stream)))
            coders[stream] = MakeIntegerCoder(m_streams[stream], writer, !steps, steps);
    }
    for (const Item& item : m_items) {
        switch (item.form) {
        case Form::Coded: coders[item.stream]->EncodeNext(item.value, writer); break;
        case Form::Flag: writer.WriteFlag(item.value); break;
        case Form::Byte: writer.WriteBits(item.value, 8); break;
        case Form::VarUInt: writer.WriteVarUInt(item.value); break;
        }
    }
}

} // namespace jqMap::jqcmp
