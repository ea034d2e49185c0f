#include "map/engine/data/JQDBTable.h"

#include "map/engine/data/JQBlockCache.h"
#include "map/engine/data/JQDatabase.h"
#include "map/engine/data/MapText.h"

#include <algorithm>

namespace jqMap::jqcmp {
namespace {

using Kind = JQCashEntry::Kind;

template <class Value>
const Value* ValueOfKind(Kind kind, const JQCashEntry& entry, std::uint32_t row) {
    return entry.GetKind() == kind ? static_cast<const Value*>(entry.ValueAt(row)) : nullptr;
}

std::vector<GeoRect> ReadBlockRects(IDataInputStream& input, std::size_t blockCount) {
    if (input.ReadNumber<std::uint32_t>() != blockCount)
        throw JqException(L"Illegal spatial index");
    std::vector<std::array<tagGeoPoint, 2>> corners(blockCount);
    input.ReadExactly(corners.data(), static_cast<std::uint32_t>(std::span(corners).size_bytes()));

    std::vector<GeoRect> rects;
    for (const auto& [first, second] : corners)
        rects.emplace_back(first, second);
    return rects;
}

bool BlockMeets(const GeoRect& block, const GeoRect& rect) {
    return block.BoundsMeet(rect) && !rect.GetBounds().IsEmpty();
}

} // namespace

JQDBTable::JQDBTable(const JQDatabase* database, const JQFileEntry& entry)
    : m_database(database), m_name(entry.name), m_alias(entry.name) {}

JQDBTable::~JQDBTable() = default;

const JQDatabase& JQDBTable::Database() const {
    if (!m_database)
        throw JqException(L"Database not defened");
    return *m_database;
}

JQBlockCache& JQDBTable::Cache() {
    if (!m_cache) [[unlikely]]
        Open();
    return *m_cache;
}

void JQDBTable::Open() {
    if (IsOpen())
        return;
    auto input = Database().OpenEntry(m_name);
    if (!input)
        throw JqException(L"Can not open file table: ");
    auto cache = std::make_unique<JQBlockCache>(std::move(input));
    LoadMeta();
    m_shapeField = FindShapeField(cache->GetFields());
    m_cache = std::move(cache);
}

void JQDBTable::LoadMeta() {
    const auto input = Database().OpenEntry(m_name + kMetaSuffix);
    if (!input)
        return;
    const auto size = input->ReadNumber<std::uint32_t>();
    if (size < kMetaAliasOffset)
        throw JqException(L"Illegal meta block");
    input->Seek(kMetaRecordCountOffset, kFromStart);
    const auto recordCount = input->ReadNumber<std::uint32_t>();
    input->Skip(kMetaAliasOffset - input->Tell());
    const auto alias = input->ReadBytes(size - kMetaAliasOffset);

    m_recordCount = recordCount;
    m_alias.assign(alias.begin(), std::ranges::find(alias, 0));
}

void JQDBTable::LoadSpatialIndex() {
    if (m_spatialIndexLoaded)
        return;
    if (const auto input = Database().OpenEntry(m_name + kSpatialIndexSuffix))
        m_blockRects = ReadBlockRects(*input, Cache().GetRowCounts().size());
    for (const GeoRect& rect : m_blockRects)
        m_extent = Union(m_extent, rect);
    m_spatialIndexLoaded = true;
}

void JQDBTable::Release() {
    m_cache.reset();
    m_recordCount = 0;
    m_spatialIndexLoaded = false;
    m_blockRects.clear();
    m_extent.SetEmpty();
    m_query = {};
}

int JQDBTable::GetFieldCount() {
    return static_cast<int>(Cache().GetFields().size());
}

const JQFieldEntry& JQDBTable::FieldEntryAt(int field) {
    return Cache().FieldAt(field);
}

int JQDBTable::FindField(std::string_view name, bool byAlias) {
    for (int field = 0; field < GetFieldCount(); ++field) {
        if (const JQFieldEntry& entry = FieldEntryAt(field); SameMapName(byAlias ? entry.alias : entry.name, name))
            return field;
    }
    return -1;
}

int JQDBTable::GetShapeField() {
    Open();
    return m_shapeField;
}

GeoRect JQDBTable::GetExtent() {
    LoadSpatialIndex();
    return m_extent;
}

bool JQDBTable::IsWithin(JQRowPlace place, const GeoRect& rect) {
    LoadSpatialIndex();
    return place.block < m_blockRects.size() && !rect.IsEmpty() && rect.BoundsCover(m_blockRects[place.block]);
}

std::optional<JQRowPlace> JQDBTable::Locate(std::uint32_t oid) {
    return Cache().GetOidIndex().Locate(oid);
}

const void* JQDBTable::GetValue(std::uint32_t oid, int field, bool* isNull) {
    const auto place = Locate(oid);
    const void* value = place ? Cache().Get(place->block, field).ValueAt(place->row) : nullptr;
    if (isNull)
        *isNull = !value;
    return value;
}

std::optional<std::int32_t> JQDBTable::GetInteger(std::uint32_t oid, int field) {
    const auto place = Locate(oid);
    return place ? GetInteger(*place, field) : std::nullopt;
}

const char* JQDBTable::GetString(std::uint32_t oid, int field) {
    const auto place = Locate(oid);
    return place ? GetString(*place, field) : nullptr;
}

const GeoObject* JQDBTable::GetShape(std::uint32_t oid, int field) {
    const auto place = Locate(oid);
    return place ? GetShape(*place, field) : nullptr;
}

std::optional<std::int32_t> JQDBTable::GetInteger(JQRowPlace place, int field) {
    const auto value = ValueOfKind<std::int32_t>(Kind::Integers, Cache().Get(place.block, field), place.row);
    return value ? std::optional(*value) : std::nullopt;
}

const char* JQDBTable::GetString(JQRowPlace place, int field) {
    return ValueOfKind<char>(Kind::Texts, Cache().Get(place.block, field), place.row);
}

const GeoObject* JQDBTable::GetShape(JQRowPlace place, int field) {
    if (field == kShapeField && (field = GetShapeField()) < 0)
        return nullptr;
    return ValueOfKind<GeoObject>(Kind::Shapes, Cache().GetForOne(place.block, field), place.row);
}

int JQDBTable::CheckedShapeField(int field) {
    if (field == kShapeField && (field = GetShapeField()) < 0)
        throw JqException(L"There is no shape field");
    if (FieldEntryAt(field).fieldType != kFieldShape)
        throw JqException(L"Rect query field not a shape");
    return field;
}

const JQCashEntryShape& JQDBTable::ShapesOf(std::uint32_t block, int field) {
    const JQCashEntry& entry = Cache().Get(block, field == kShapeField ? m_shapeField : field);
    if (entry.GetKind() != Kind::Shapes)
        throw JqException(L"Rect query field not a shape");
    return static_cast<const JQCashEntryShape&>(entry);
}

void JQDBTable::CollectInRect(const GeoRect& rect, std::vector<JQRecord>& records) {
    const int field = CheckedShapeField(kShapeField);
    LoadSpatialIndex();
    const GeoRect wanted = rect.GetBounds();
    for (std::uint32_t block = 0; block < m_blockRects.size(); ++block) {
        if (!BlockMeets(m_blockRects[block], wanted))
            continue;
        JQRowPlace place{static_cast<std::uint16_t>(block), 0};
        for (const JQCashEntryShape::Row& row : ShapesOf(block, field).GetRows()) {
            if (row.Meets(wanted))
                records.push_back({row.shape, place, row.layerCode});
            ++place.row;
        }
    }
}

int JQDBTable::SetRectQuery(const GeoRect& rect, int field) {
    m_shapeField = CheckedShapeField(field);
    LoadSpatialIndex();
    m_query = {.rect = rect};
    return static_cast<int>(m_blockRects.size());
}

bool JQDBTable::EnterNextBlock() {
    while (m_query.block + 1 < std::ssize(m_blockRects)) {
        if (!BlockMeets(m_blockRects[++m_query.block], m_query.rect))
            continue;
        m_query.nextRow = 0;
        m_query.rowCount = Cache().GetRowCounts()[m_query.block];
        return true;
    }
    m_query = {.rect = m_query.rect};
    return false;
}

const GeoObject* JQDBTable::NextShapeInRect(std::uint32_t* oid, int field) {
    while (m_query.nextRow < m_query.rowCount || EnterNextBlock()) {
        const auto& rows = ShapesOf(m_query.block, field).GetRows();
        while (m_query.nextRow < m_query.rowCount) {
            const JQCashEntryShape::Row& row = rows[m_query.nextRow++];
            if (!row.Meets(m_query.rect))
                continue;
            if (oid)
                *oid = row.shape->GetObjectId();
            return row.shape;
        }
    }
    return nullptr;
}

std::int64_t JQDBTable::NextOidInRect() {
    do {
        while (m_query.nextRow < m_query.rowCount) {
            const JQRowPlace place{static_cast<std::uint16_t>(m_query.block),
                                   static_cast<std::uint16_t>(m_query.nextRow++)};
            if (const auto oid = Cache().GetOidIndex().OidAt(place))
                return *oid;
        }
    } while (EnterNextBlock());
    return -1;
}

} // namespace jqMap::jqcmp
