#pragma once

#include <cstdint>
#include <cstring>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace jqMap {

constexpr char kTagLogoCode = 'b';    ///< i32
constexpr char kTagLabelOffset = 'c'; ///< i32 dx, i32 dy from the minimum corner
constexpr char kTagHeight = 'h';      ///< i32
constexpr char kTagStyle = 's';       ///< u16
constexpr char kTagText = 't';        ///< UTF-16 without terminator
constexpr char kTagVisible = 'v';     ///< u8

constexpr int kNoLegacyLayout = -1;

/// The optional attributes of a part or an object: tagged records, kept in their stored form (see FORMAT.md).
/// Damaged bytes give an empty bag, never an error. Of several records with one tag the first counts.
class AttributeBag {
public:
    using Data = std::span<const std::uint8_t>;

    AttributeBag() = default;
    /// Takes the stored form without looking at its signature.
    explicit AttributeBag(Data bytes);

    /// Takes the stored form, or else converts the older fixed layout of the part type `legacyLayout`.
    void Load(Data bytes, int legacyLayout);
    std::vector<std::uint8_t> LegacyBytes(int legacyLayout) const;
    /// The stored form, valid until the bag changes; no bytes for an empty bag.
    Data GetBytes() const { return {reinterpret_cast<const std::uint8_t*>(m_bytes.data()), m_bytes.size()}; }

    bool Has(char tag) const { return Get(tag).has_value(); }
    /// Valid until the bag changes.
    std::optional<Data> Get(char tag) const { return m_bytes.empty() ? std::nullopt : Find(tag); }
    /// Changes the record at its place or appends it; empty data make an empty record.
    void Set(char tag, Data data);
    void Remove(char tag);
    void Clear() { m_bytes.clear(); }

    /// `absent` also when the record has another size than the number.
    template <class Number>
    Number GetNumber(char tag, Number absent) const {
        if (const auto data = Get(tag); data && data->size() == sizeof absent)
            std::memcpy(&absent, data->data(), sizeof absent);
        return absent;
    }

    template <class Number>
    void SetNumber(char tag, Number value) {
        Set(tag, {reinterpret_cast<const std::uint8_t*>(&value), sizeof value});
    }

    std::optional<std::wstring> GetWideText() const;
    /// Stores the units before the first zero.
    void SetWideText(std::wstring_view text);

private:
    std::optional<Data> Find(char tag) const;
    void Parse();
    /// Gives all records with the tag the data, or drops them.
    void Replace(char tag, std::optional<Data> data);
    void LoadLegacy(Data bytes, int legacyLayout);

    /// A string holds the few bytes of a usual bag without an allocation, and every building has two bags.
    std::string m_bytes;
};

} // namespace jqMap
