#pragma once

#include "map/engine/data/JqException.h"
#include "map/engine/data/stream/BitReader.h"
#include "map/engine/data/stream/BitWriter.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <variant>

namespace jqMap {
class GeoObject;
}

namespace jqMap::jqcmp {

/// A value to be coded; the first alternative is null. It owns nothing.
using JQValue = std::variant<std::monostate, std::int32_t, std::string_view, const GeoObject*>;

/// Where a decoded value goes.
using JQDestination = std::variant<std::int32_t*, std::string*, GeoObject*>;

/// Codes the values of one block of one field (see FORMAT.md). An object serves one block: one Compress, or
/// LoadTables and then one Decode for each row. Damage and values of the wrong kind raise JqException.
class JQCompressor {
public:
    JQCompressor() = default;
    JQCompressor(const JQCompressor&) = delete;
    JQCompressor& operator=(const JQCompressor&) = delete;
    virtual ~JQCompressor() = default;

    virtual std::string_view GetName() const = 0;
    virtual int GetVersion() const { return 1; }

    /// False, with nothing written, when there are no values.
    virtual bool Compress(std::span<const JQValue> values, BitWriter& writer) = 0;
    /// The reader must outlive the decoding of the block.
    virtual void LoadTables(BitReader& reader) = 0;
    /// False when the coder does not make that kind of value.
    virtual bool Decode(JQDestination destination, bool& isNull) = 0;
    /// Decode for as many rows at once; kNullInteger stands for null.
    virtual bool DecodeIntegers(std::span<std::int32_t> values) { return values.empty(); }

protected:
    virtual void WriteParams(BitWriter& writer) const = 0;
    virtual void ReadParams(BitReader& reader) = 0;

    template <class Value>
    static Value ValueOr(const JQValue& value, Value forNull) {
        if (const Value* given = std::get_if<Value>(&value))
            return *given;
        if (!std::holds_alternative<std::monostate>(value))
            throw JqException(L"compress Invalid pointer");
        return forNull;
    }
};

constexpr std::string_view kIntegerCoder = "Integer";
constexpr std::string_view kWordCoder = "CharWord";
constexpr std::string_view kCharCoder = "CharString";
constexpr std::string_view kShapeCoder = "Shape";

constexpr int kLatestShapeVersion = 4;
/// The longest text that the text coders of CreateCompressor are made for.
constexpr std::uint32_t kMaxTextLength = 256;
/// The integer that stands for null.
constexpr auto kNullInteger = static_cast<std::int32_t>(0xEFFFFFFF);

/// By one of the four names above, in any case; null for another. Only "Shape" has versions.
std::unique_ptr<JQCompressor> CreateCompressor(std::string_view name, int version);

} // namespace jqMap::jqcmp
