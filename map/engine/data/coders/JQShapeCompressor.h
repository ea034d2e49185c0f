#pragma once

#include "map/engine/data/coders/JQIntegerCompressor.h"
#include "map/engine/data/coders/ShapeBlockHeader.h"
#include "map/engine/geometry/GeoObject.h"

#include <array>
#include <optional>

namespace jqMap::jqcmp {

/// Codes shapes as one chain of steps from point to point. Reads the versions 1 to 4 and writes 2 to 4; only 4 keeps
/// all attributes. A null shape is one without parts; a block of those alone cannot be written.
class JQShapeCompressor final : public JQCompressor {
public:
    /// Where a record begins, with all that its decoding depends on.
    struct Place {
        std::uint64_t position = 0;
        std::uint64_t pointsAllowed = 0;
        tagGeoPoint running{};
        std::array<std::uint32_t, kShapeStreamCount> previous{};
    };

    explicit JQShapeCompressor(int version) : m_header{.version = version} {}

    std::string_view GetName() const override { return kShapeCoder; }
    int GetVersion() const override { return m_header.version; }
    bool Compress(std::span<const JQValue> values, BitWriter& writer) override;
    void LoadTables(BitReader& reader) override;
    bool Decode(JQDestination destination, bool& isNull) override;

    /// Passes the next record in a fraction of the time that its shape would take, and finds the same damage.
    void Skip();
    /// The place of the next record.
    Place GetPlace() const;
    void GoTo(const Place& place);

private:
    void WriteParams(BitWriter& writer) const override { m_header.Write(writer); }
    void ReadParams(BitReader& reader) override { m_header.Read(reader); }

    /// `absent` when the block has no such stream.
    std::int32_t Next(ShapeStream stream, std::int32_t absent = 0) {
        return m_coders[stream] ? m_coders[stream]->DecodeNext() : absent;
    }
    GeoComplex DecodePart();
    void DecodeFixedAttributes(int type, GeoComplex& part);
    void DecodeAnnotation(GeoComplex& part);
    std::vector<tagGeoPoint> DecodePoints(int type);
    std::uint32_t DecodePointCount();
    void DecodeStep();
    void SkipPart();

    ShapeBlockHeader m_header;
    std::array<std::optional<JQIntegerCompressor>, kShapeStreamCount> m_coders;
    BitReader* m_reader = nullptr;
    tagGeoPoint m_running{};
    std::uint64_t m_pointsAllowed = 0;
};

} // namespace jqMap::jqcmp
