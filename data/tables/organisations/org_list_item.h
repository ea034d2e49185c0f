#pragma once

#include <cstdint>
#include <functional>
#include <span>

namespace VeskData {

struct fil_list_item {
    std::uint32_t fil = 0;
    bool always_shown = false;
    bool only_always_shown = false; ///< It is listed although it does not pass the search.
    bool has_coords = false;
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::uint32_t map_oid = 0; ///< The building of its first address, or 0.

    bool operator==(const fil_list_item&) const = default;
};

/// An organisation as a list shows it. In a list by rubric, position, banner and micro comment are those that it has
/// in that rubric. Texts and branches are good only during the call that receives the record.
struct org_list_item {
    enum advert_kind : std::uint32_t { ad_kind_none = 0, ad_kind_article = 1, ad_kind_comment = 2 };

    std::uint32_t org = 0;
    const wchar_t* name = nullptr;
    bool adv = false;
    bool has_discount = false;
    std::span<const fil_list_item> fils; ///< By ascending row.
    std::uint32_t id = 0;
    advert_kind ad_kind = ad_kind_none;
    const wchar_t* microcomment = nullptr; ///< Null when there is none.
    std::uint32_t microcomment_warning = 0;
    std::uint32_t listpos = 0;
    std::uint32_t ad_file = 0;
    std::uint32_t ad_level = 0;
    std::uint32_t banner = 0;
    std::uint32_t banner_warning = 0;
    std::uint32_t relevance = 1; ///< The tables rank nothing: all their records are alike.
};

/// Returns whether to go on.
using org_list_callback = std::function<bool(const org_list_item* item)>;

} // namespace VeskData
