#pragma once

#include "map/engine/data/JQEntries.h"
#include "map/engine/geometry/GeoObject.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace jqMap::jqcmp {

class JQBlockCache;
class JQCashEntryShape;
class JQDatabase;

/// A record that a rectangle query found. The shape tells its OID; the place leads to its fields without a search.
struct JQRecord {
    const GeoObject* shape;
    JQRowPlace place;
    std::int32_t layerCode; ///< the shape's, at hand without a look at it
};

/// A table of map objects. It opens itself when needed and decodes a block of a field when that is first asked for.
/// Texts and shapes handed out belong to the table and stay valid until Release or JQDatabase::Trim: copy what is kept
/// beyond one message. Damage raises JqException.
class JQDBTable {
public:
    /// Stands for the table's shape field.
    static constexpr int kShapeField = -1;

    JQDBTable(const JQDatabase* database, const JQFileEntry& entry);
    ~JQDBTable();

    /// A failure leaves the table unopened.
    void Open();
    bool IsOpen() const { return m_cache != nullptr; }
    void Release();

    const std::string& GetName() const { return m_name; }
    /// These two are known once the table is open; until then they are the name and 0.
    const std::string& GetAlias() const { return m_alias; }
    std::uint32_t GetRecordCount() const { return m_recordCount; }

    int GetFieldCount();
    const JQFieldEntry& FieldEntryAt(int field);
    /// Ignores ASCII case; -1 when there is none.
    int FindField(std::string_view name, bool byAlias = false);
    /// -1 when there is none.
    int GetShapeField();
    GeoRect GetExtent();
    /// Known without reading the record's shape, as that of all its block: false also where the table can't tell.
    bool IsWithin(JQRowPlace place, const GeoRect& rect);

    /// Nothing for an unknown OID; a table without OID field, whose records are numbered from 1, throws for one.
    /// The first call decodes the OID field, and no other.
    std::optional<JQRowPlace> Locate(std::uint32_t oid);

    /// Points to an std::int32_t, a zero-terminated text or a GeoObject. Null for a null value or an unknown OID.
    const void* GetValue(std::uint32_t oid, int field, bool* isNull = nullptr);

    // The same with types; a field of another type answers null. FromMapText converts the texts.
    std::optional<std::int32_t> GetInteger(std::uint32_t oid, int field);
    const char* GetString(std::uint32_t oid, int field);
    const GeoObject* GetShape(std::uint32_t oid, int field = kShapeField);
    std::optional<std::int32_t> GetInteger(JQRowPlace place, int field);
    const char* GetString(JQRowPlace place, int field);
    const GeoObject* GetShape(JQRowPlace place, int field = kShapeField);

    /// Appends the records whose bounds meet the rectangle, in stored order. The quickest way to draw, and it leaves
    /// the query of SetRectQuery alone.
    void CollectInRect(const GeoRect& rect, std::vector<JQRecord>& records);

    /// Starts the table's one running query and returns the number of block rectangles.
    int SetRectQuery(const GeoRect& rect, int field = kShapeField);
    /// The next shape whose bounds meet the rectangle; null at the end.
    const GeoObject* NextShapeInRect(std::uint32_t* oid = nullptr, int field = kShapeField);
    /// The next record of the blocks that meet the rectangle; -1 at the end.
    std::int64_t NextOidInRect();

private:
    friend JQDatabase;

    const JQDatabase& Database() const;
    JQBlockCache& Cache();
    void LoadMeta();
    void LoadSpatialIndex();
    int CheckedShapeField(int field);
    const JQCashEntryShape& ShapesOf(std::uint32_t block, int field);
    bool EnterNextBlock();

    const JQDatabase* m_database;
    std::string m_name;
    std::string m_alias;
    std::uint32_t m_recordCount = 0;
    int m_shapeField = -1;
    std::unique_ptr<JQBlockCache> m_cache;

    bool m_spatialIndexLoaded = false;
    std::vector<GeoRect> m_blockRects;
    GeoRect m_extent;

    struct Query {
        GeoRect rect;
        int block = -1;
        std::uint32_t nextRow = 0;
        std::uint32_t rowCount = 0;
    };
    Query m_query;
};

} // namespace jqMap::jqcmp
