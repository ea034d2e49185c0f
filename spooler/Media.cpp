#include "spooler/Media.h"

#include "platform/MulDiv.h"
#include "platform/system/CodePages.h"

#include <algorithm>

namespace Platform {
namespace {

using Medium = Spooler::Medium;

constexpr int kHundredthsPerMillimetre = 100;
constexpr int kHundredthsPerTenth = 10;

/// With the edges of an ordinary office printer.
constexpr cups_size_t kA4{"iso_a4_210x297mm", 21000, 29700, 635, 635, 635, 635};

constexpr std::pair<std::string_view, WORD> kKnownIds[] = {{"na_letter_8.5x11in", DMPAPER_LETTER},
                                                           {"na_legal_8.5x14in", DMPAPER_LEGAL},
                                                           {"iso_a3_297x420mm", DMPAPER_A3},
                                                           {"iso_a4_210x297mm", DMPAPER_A4},
                                                           {"iso_a5_148x210mm", DMPAPER_A5}};

WORD IdOf(std::string_view keyword) {
    for (const auto& [known, id] : kKnownIds) {
        if (keyword == known)
            return id;
    }

    constexpr std::uint32_t kOwnIds = 0xFE00 - DMPAPER_USER;
    std::uint32_t hash = 0;
    for (const unsigned char letter : keyword)
        hash = hash * 131 + letter;
    return static_cast<WORD>(DMPAPER_USER + 1 + hash % kOwnIds);
}

bool IsStandard(const pwg_media_t& paper) {
    return !std::string_view(paper.pwg).starts_with("custom_");
}

/// The library takes a size for a standard one up to half a millimetre beside it, but drivers round farther. What it
/// gives holds until the next question.
const pwg_media_t* FindNearest(const cups_size_t& size) {
    constexpr int kFarther[] = {0, -50, 50};
    for (const int x : kFarther) {
        for (const int y : kFarther) {
            const pwg_media_t* paper = pwgMediaForSize(size.width + x, size.length + y);
            if (paper && IsStandard(*paper))
                return paper;
        }
    }
    return pwgMediaForSize(size.width, size.length);
}

std::wstring NameOf(const pwg_media_t& standard) {
    if (standard.ppd && IsStandard(standard))
        return FromUtf8(standard.ppd);
    return std::to_wstring(MulDiv(standard.width, 1, kHundredthsPerMillimetre)) + L" × " +
           std::to_wstring(MulDiv(standard.length, 1, kHundredthsPerMillimetre)) + L" мм";
}

std::optional<Medium> ToMedium(const cups_size_t& size) {
    const pwg_media_t* own = pwgMediaForSize(size.width, size.length);
    if (!own || size.left + size.right >= own->width || size.top + size.bottom >= own->length)
        return std::nullopt;
    // A job has to name it as the printer does.
    const std::string keyword = own->pwg;
    const pwg_media_t* standard = FindNearest(size);

    const SIZE tenths{MulDiv(standard->width, 1, kHundredthsPerTenth),
                      MulDiv(standard->length, 1, kHundredthsPerTenth)};
    return Medium{{IdOf(standard->pwg), NameOf(*standard), tenths},
                  keyword,
                  {standard->width, standard->length},
                  {size.left, size.top, size.right, size.bottom}};
}

auto FindMedium(std::vector<Medium>& media, WORD id) {
    return std::ranges::find(media, id, [](const Medium& medium) { return medium.paper.id; });
}

void AddMedium(std::vector<Medium>& media, const Medium& medium) {
    const auto same = FindMedium(media, medium.paper.id);
    if (same == media.end())
        return media.push_back(medium);
    for (const auto side : {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom})
        same->edges.*side = std::max(same->edges.*side, medium.edges.*side);
}

} // namespace

Spooler::Description DescribeMedia(const std::wstring& printer, std::span<const cups_size_t> sizes,
                                   std::string_view defaultKeyword) {
    std::vector<Medium> media;
    for (const cups_size_t& size : sizes) {
        if (const auto medium = ToMedium(size))
            AddMedium(media, *medium);
    }
    if (media.empty())
        media.push_back(ToMedium(kA4).value());

    WORD defaultPaper = media.front().paper.id;
    for (const WORD id : {DMPAPER_A4, IdOf(defaultKeyword)}) {
        if (FindMedium(media, id) != media.end())
            defaultPaper = id;
    }
    return {.name = printer, .media = std::move(media), .defaultPaper = defaultPaper};
}

} // namespace Platform
