#pragma once

#include "map/engine/data/JQEntries.h"
#include "map/engine/geometry/GeoObject.h"

#include <string>
#include <variant>
#include <vector>

namespace jqMap::jqcmp {

struct JQFieldDescription {
    std::string name;
    JQFieldType type;
    std::wstring alias = {};     ///< the name when empty
    std::string compressor = {}; ///< when empty: "Integer", "CharWord" or "Shape", by the type
};

/// One value of a row; `{}` is null, which a text field stores as the empty text.
using JQCell = std::variant<std::monostate, std::int32_t, std::wstring, GeoObject>;

/// Collects the rows of one table for JQDatabaseWriter:
///
///     JQTableWriter houses("UMLRHOUS", {{"OID", kFieldOid}, {"NAME", kFieldString}, {"SHAPE", kFieldShape}});
///     houses.AddRow({17, L"12а", shape});
///
/// With an OID field and a shape field the rows are stored by neighbourhood, so that a rectangle meets few blocks;
/// otherwise they keep their order. "CharWord" keeps only single spaces between words, "CharString" every byte.
/// Whatever the format cannot hold raises JqException.
class JQTableWriter {
public:
    /// What the container holds of a table: the data of its own entry, of ".meta" and of ".spidx" (none without
    /// shapes).
    struct Encoded {
        std::vector<std::uint8_t> fields;
        std::vector<std::uint8_t> meta;
        std::vector<std::uint8_t> spatialIndex;
    };

    JQTableWriter(std::string name, const std::vector<JQFieldDescription>& fields, const std::wstring& alias = {});

    /// One cell for each field. OIDs are unique and not 0; texts have at most 256 characters of code page 1251.
    void AddRow(std::vector<JQCell> cells);
    void SetRowsPerBlock(std::uint32_t rows);

    const std::string& GetName() const { return m_name; }
    Encoded Encode() const;

private:
    using Value = std::variant<std::monostate, std::int32_t, std::string, GeoObject>;
    using Row = std::vector<Value>;
    using Block = std::vector<const Row*>;

    static Value ToValue(JQCell&& cell, const JQFieldEntry& field);
    const GeoObject* ShapeOf(const Row& row) const;
    void CheckOids() const;
    std::vector<Block> Cut(const Block& rows) const;
    std::vector<Block> CutByNeighbourhood(const Block& rows) const;
    std::vector<std::uint8_t> EncodeField(std::size_t field, const std::vector<Block>& blocks) const;
    std::vector<std::uint8_t> EncodeMeta() const;
    std::vector<std::uint8_t> EncodeSpatialIndex(const std::vector<Block>& blocks) const;

    std::string m_name;
    std::string m_alias;
    std::vector<JQFieldEntry> m_fields;
    int m_oidField;
    int m_shapeField;
    std::uint32_t m_rowsPerBlock = 512;
    std::vector<Row> m_rows;
};

} // namespace jqMap::jqcmp
