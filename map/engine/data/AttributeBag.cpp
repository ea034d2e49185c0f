#include "map/engine/data/AttributeBag.h"

#include "core/file/Compressed.h"
#include "core/file/CompressedWriter.h"
#include "map/engine/data/MapText.h"
#include "map/engine/geometry/GeoComplex.h"
#include "platform/text/CodePages.h"

#include <stdexcept>

namespace jqMap {
namespace {

using Bytes = std::vector<std::uint8_t>;
using Data = AttributeBag::Data;
using Tesvil::append_little_endian;
using Tesvil::load_little_endian;

constexpr std::string_view kSignature = "$1$";

// What the older layout of polylines holds: a number, or a mark and a counted block.
constexpr char kTagLineNumber = 'r';
constexpr char kTagLineBlock = 'i';
constexpr char kTagLineBlockMark = 'l';
constexpr std::uint16_t kLineBlockMark = 14;
constexpr char kHeightMark = 'H';

struct Record {
    char tag;
    Data data;
};

/// Stands on the first record.
Tesvil::memory_cursor Records(Data bytes) {
    return Tesvil::memory_cursor(bytes.subspan(std::min(bytes.size(), kSignature.size())));
}

Record NextRecord(Tesvil::memory_cursor& cursor) {
    const char tag = cursor.read_byte();
    return {tag, cursor.take(Tesvil::read_compressed_integral(cursor))};
}

void Append(std::string& bytes, char tag, Data data) {
    if (bytes.empty())
        bytes.assign(kSignature.begin(), kSignature.end());
    bytes.push_back(tag);
    Tesvil::append_byte_string(bytes, Tesvil::as_text(data));
}

void LoadLegacyLine(AttributeBag& bag, Data bytes) {
    if (bytes.size() == sizeof(std::uint32_t))
        return bag.Set(kTagLineNumber, bytes);
    if (bytes.size() < sizeof kLineBlockMark + sizeof(std::uint32_t) ||
        load_little_endian<std::uint16_t>(bytes.data()) != kLineBlockMark)
        return;
    const Data block = bytes.subspan(sizeof kLineBlockMark);
    const std::size_t size = sizeof(std::uint32_t) + load_little_endian<std::uint32_t>(block.data());
    if (size <= block.size())
        bag.Set(kTagLineBlock, block.first(size));
}

void LoadLegacyRing(AttributeBag& bag, Data bytes) {
    if (bytes.size() < sizeof kHeightMark + sizeof(std::int32_t) || bytes[0] != kHeightMark)
        return;
    if (const auto height = load_little_endian<std::int32_t>(&bytes[sizeof kHeightMark]))
        bag.SetNumber(kTagHeight, height);
}

void LoadLegacyAnnotation(AttributeBag& bag, Data bytes) {
    if (bytes.size() < sizeof(std::uint16_t))
        return;
    bag.Set(kTagStyle, bytes.first(sizeof(std::uint16_t)));
    bag.SetWideText(FromMapText(Tesvil::as_text(bytes.subspan(sizeof(std::uint16_t)))));
}

void AppendLegacyLine(Bytes& bytes, const AttributeBag& bag) {
    if (bag.Has(kTagLineNumber)) {
        append_little_endian<std::uint32_t>(bytes, bag.GetNumber<std::uint32_t>(kTagLineNumber, 0));
    } else if (const auto block = bag.Get(kTagLineBlock)) {
        append_little_endian<std::uint16_t>(bytes, bag.GetNumber(kTagLineBlockMark, kLineBlockMark));
        Tesvil::append_bytes(bytes, Tesvil::as_text(*block));
    }
}

} // namespace

AttributeBag::AttributeBag(Data bytes) : m_bytes(Tesvil::as_text(bytes)) {
    Parse();
}

void AttributeBag::Load(Data bytes, int legacyLayout) {
    if (Tesvil::as_text(bytes).starts_with(kSignature)) {
        *this = AttributeBag(bytes);
        return;
    }
    AttributeBag converted;
    converted.LoadLegacy(bytes, legacyLayout);
    *this = std::move(converted);
}

/// Checks the records once, so that no later walk can fail.
void AttributeBag::Parse() {
    if (m_bytes.size() < kSignature.size())
        return Clear();
    try {
        for (auto cursor = Records(GetBytes()); !cursor.at_end();)
            NextRecord(cursor);
    } catch (const std::runtime_error&) {
        Clear();
    }
}

std::optional<Data> AttributeBag::Find(char tag) const {
    for (auto cursor = Records(GetBytes()); !cursor.at_end();) {
        if (const Record record = NextRecord(cursor); record.tag == tag)
            return record.data;
    }
    return std::nullopt;
}

void AttributeBag::Set(char tag, Data data) {
    const auto old = Get(tag);
    if (!old) {
        std::string bytes = m_bytes; // `data` may lie in m_bytes
        Append(bytes, tag, data);
        m_bytes = std::move(bytes);
    } else if (old->size() != data.size()) {
        Replace(tag, data);
    } else if (!data.empty()) {
        std::memmove(&m_bytes[old->data() - GetBytes().data()], data.data(), data.size());
    }
}

void AttributeBag::Remove(char tag) {
    Replace(tag, std::nullopt);
}

void AttributeBag::Replace(char tag, std::optional<Data> data) {
    std::string bytes;
    for (auto cursor = Records(GetBytes()); !cursor.at_end();) {
        const Record record = NextRecord(cursor);
        if (const auto kept = record.tag == tag ? data : record.data)
            Append(bytes, record.tag, *kept);
    }
    m_bytes = std::move(bytes);
}

std::optional<std::wstring> AttributeBag::GetWideText() const {
    const auto data = Get(kTagText);
    if (!data)
        return std::nullopt;
    return Platform::FromUtf16Bytes(Tesvil::as_text(*data));
}

void AttributeBag::SetWideText(std::wstring_view text) {
    Set(kTagText, Tesvil::as_bytes(Platform::ToUtf16Bytes(text.substr(0, text.find(L'\0')))));
}

void AttributeBag::LoadLegacy(Data bytes, int legacyLayout) {
    switch (legacyLayout) {
    case kPartPoints:
        if (bytes.size() == sizeof(std::uint16_t))
            Set(kTagStyle, bytes);
        break;
    case kPartPolyline: LoadLegacyLine(*this, bytes); break;
    case kPartRing: LoadLegacyRing(*this, bytes); break;
    case kPartAnnotation: LoadLegacyAnnotation(*this, bytes); break;
    case kPartLogo:
        if (bytes.size() >= sizeof(std::int32_t))
            Set(kTagLogoCode, bytes.first(sizeof(std::int32_t)));
        break;
    }
}

std::vector<std::uint8_t> AttributeBag::LegacyBytes(int legacyLayout) const {
    Bytes bytes;
    switch (legacyLayout) {
    case kPartPoints: append_little_endian<std::uint16_t>(bytes, GetNumber<std::uint16_t>(kTagStyle, 0)); break;
    case kPartPolyline: AppendLegacyLine(bytes, *this); break;
    case kPartRing:
        if (const auto height = GetNumber<std::int32_t>(kTagHeight, 0)) {
            bytes.push_back(kHeightMark);
            append_little_endian<std::int32_t>(bytes, height);
        }
        break;
    case kPartAnnotation:
        bytes = LegacyBytes(kPartPoints);
        Tesvil::append_bytes(bytes, ToMapText(GetWideText().value_or(L"")));
        break;
    case kPartLogo:
        if (const auto code = GetNumber<std::int32_t>(kTagLogoCode, -1); code >= 0)
            append_little_endian<std::int32_t>(bytes, code);
        break;
    }
    return bytes;
}

} // namespace jqMap
