#pragma once

#include "map/engine/data/stream/DataStream.h"

#include <string>

// The entries of the container's three kinds of list; see FORMAT.md.
namespace jqMap::jqcmp {

constexpr std::uint32_t kEntryMagic = 0x04034B50;
constexpr std::uint16_t kPlainEntry = 0;
constexpr std::uint16_t kTableEntry = 1;

enum JQFieldType : std::uint16_t { kFieldInteger = 1, kFieldString = 2, kFieldShape = 4094, kFieldOid = 4095 };

constexpr std::uint32_t kMaxRowsInBlock = 65535;
constexpr std::uint32_t kMaxBlocks = 65536;

constexpr char kOidFieldName[] = "OID";
constexpr char kMetaSuffix[] = ".meta";
constexpr char kSpatialIndexSuffix[] = ".spidx";
constexpr std::uint32_t kMetaRecordCountOffset = 20;
constexpr std::uint32_t kMetaAliasOffset = 28;

/// Where a record lies in its table.
struct JQRowPlace {
    std::uint16_t block;
    std::uint16_t row;
};

struct JQEntryHeader {
    static constexpr std::size_t kStoredSize = 20;

    std::uint32_t magic = kEntryMagic;
    std::uint16_t coding = 0;
    std::uint32_t dataLength = 0;
    std::uint32_t decodedLength = 0;
    std::uint16_t recordSize = 0;
    std::uint32_t reserved = 0;
};

struct JQBaseEntry {
    virtual ~JQBaseEntry() = default;

    virtual std::uint16_t RecordSize() const { return 0; }
    /// Reads the header and the record. False at the end of a list; throws JqException when the stream ends first.
    virtual bool Read(IDataInputStream& input);
    virtual void Write(IDataOutputStream& output) const;

    std::uint32_t dataOffset = 0; ///< in the stream of the list
    JQEntryHeader header;
};

struct JQFileEntry : JQBaseEntry {
    std::uint16_t RecordSize() const override;
    bool Read(IDataInputStream& input) override;
    void Write(IDataOutputStream& output) const override;

    std::string name;
    std::uint16_t kind = kPlainEntry;
};

struct JQFieldEntry : JQBaseEntry {
    std::uint16_t RecordSize() const override;
    bool Read(IDataInputStream& input) override;
    void Write(IDataOutputStream& output) const override;

    std::uint32_t key = 0;
    std::string name = "field";
    std::string alias = "alias field";
    std::string compressorName = "unknown";
    std::uint16_t compressorVersion = 0;
    std::uint16_t fieldType = 0; ///< a JQFieldType
    std::uint16_t attributeWord = 0;
    std::uint8_t attributeByte1 = 0;
    std::uint8_t attributeByte2 = 0;
};

struct JQMiniBlockEntry : JQBaseEntry {
    std::uint16_t RecordSize() const override;
    bool Read(IDataInputStream& input) override;
    void Write(IDataOutputStream& output) const override;

    std::uint32_t rowCount = 0;
    std::uint8_t flag = 0;
};

/// The position of the field that holds the records' OIDs, and of the first shape field; -1 for none.
int FindOidField(std::span<const JQFieldEntry> fields);
int FindShapeField(std::span<const JQFieldEntry> fields);

} // namespace jqMap::jqcmp
