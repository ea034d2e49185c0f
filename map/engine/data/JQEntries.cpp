#include "map/engine/data/JQEntries.h"

#include "core/file/MemoryCursor.h"
#include "map/engine/data/JqException.h"

#include <algorithm>
#include <array>

namespace jqMap::jqcmp {
namespace {

std::size_t CountedSize(const std::string& text) {
    return sizeof(std::uint16_t) + text.size() + 1;
}

std::uint16_t CheckedSize(std::size_t size) {
    if (size > UINT16_MAX)
        throw JqException(L"Name too long for the map data");
    return static_cast<std::uint16_t>(size);
}

std::string ReadCounted(IDataInputStream& input) {
    const auto bytes = input.ReadBytes(input.ReadNumber<std::uint16_t>());
    if (bytes.empty())
        throw JqException(L"Illegal name in the map data");
    return {bytes.begin(), std::find(bytes.begin(), bytes.end() - 1, 0)};
}

void WriteCounted(IDataOutputStream& output, const std::string& text) {
    const std::uint16_t length = CheckedSize(text.size() + 1);
    output.WriteNumber(length);
    output.Write(text.c_str(), length);
}

/// In one read, since each may be a call to the system.
template <class... Numbers>
void ReadNumbers(IDataInputStream& input, Numbers&... numbers) {
    const auto bytes = input.ReadNumber<std::array<std::uint8_t, (sizeof(Numbers) + ...)>>();
    Tesvil::memory_cursor cursor{Tesvil::byte_span(bytes)};
    ((numbers = Tesvil::read_little_endian<Numbers>(cursor)), ...);
}

template <class... Numbers>
void WriteNumbers(IDataOutputStream& output, Numbers... numbers) {
    (output.WriteNumber(numbers), ...);
}

template <class Test>
int FindFirst(std::span<const JQFieldEntry> fields, const Test& test) {
    const auto found = std::ranges::find_if(fields, test);
    return found == fields.end() ? -1 : static_cast<int>(found - fields.begin());
}

} // namespace

bool JQBaseEntry::Read(IDataInputStream& input) {
    ReadNumbers(input, header.magic, header.coding, header.dataLength, header.decodedLength, header.recordSize,
                header.reserved);
    return header.magic == kEntryMagic;
}

void JQBaseEntry::Write(IDataOutputStream& output) const {
    WriteNumbers(output, header.magic, header.coding, header.dataLength, header.decodedLength, header.recordSize,
                 header.reserved);
}

std::uint16_t JQFileEntry::RecordSize() const {
    return CheckedSize(CountedSize(name) + sizeof kind);
}

bool JQFileEntry::Read(IDataInputStream& input) {
    if (!JQBaseEntry::Read(input))
        return false;
    name = ReadCounted(input);
    ReadNumbers(input, kind);
    return true;
}

void JQFileEntry::Write(IDataOutputStream& output) const {
    JQBaseEntry::Write(output);
    WriteCounted(output, name);
    WriteNumbers(output, kind);
}

std::uint16_t JQFieldEntry::RecordSize() const {
    return CheckedSize(sizeof key + CountedSize(name) + CountedSize(alias) + CountedSize(compressorName) +
                       sizeof compressorVersion + sizeof fieldType + sizeof attributeWord + sizeof attributeByte1 +
                       sizeof attributeByte2);
}

bool JQFieldEntry::Read(IDataInputStream& input) {
    if (!JQBaseEntry::Read(input))
        return false;
    ReadNumbers(input, key);
    for (std::string* text : {&name, &alias, &compressorName})
        *text = ReadCounted(input);
    ReadNumbers(input, compressorVersion, fieldType, attributeWord, attributeByte1, attributeByte2);
    return true;
}

void JQFieldEntry::Write(IDataOutputStream& output) const {
    JQBaseEntry::Write(output);
    WriteNumbers(output, key);
    for (const std::string* text : {&name, &alias, &compressorName})
        WriteCounted(output, *text);
    WriteNumbers(output, compressorVersion, fieldType, attributeWord, attributeByte1, attributeByte2);
}

std::uint16_t JQMiniBlockEntry::RecordSize() const {
    return sizeof rowCount + sizeof flag;
}

bool JQMiniBlockEntry::Read(IDataInputStream& input) {
    if (!JQBaseEntry::Read(input))
        return false;
    ReadNumbers(input, rowCount, flag);
    return true;
}

void JQMiniBlockEntry::Write(IDataOutputStream& output) const {
    JQBaseEntry::Write(output);
    WriteNumbers(output, rowCount, flag);
}

int FindOidField(std::span<const JQFieldEntry> fields) {
    const int byType = FindFirst(fields, [](const JQFieldEntry& field) { return field.fieldType == kFieldOid; });
    if (byType >= 0)
        return byType;
    return FindFirst(fields, [](const JQFieldEntry& field) { return field.name == kOidFieldName; });
}

int FindShapeField(std::span<const JQFieldEntry> fields) {
    return FindFirst(fields, [](const JQFieldEntry& field) { return field.fieldType == kFieldShape; });
}

} // namespace jqMap::jqcmp
