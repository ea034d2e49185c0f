#include "spooler/Media.h"

#include "platform/MulDiv.h"
#include "platform/text/CodePages.h"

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

std::optional<KnownPaper> ToKnownPaper(const pwg_media_t* paper) {
    if (!paper)
        return std::nullopt;
    return KnownPaper{paper->pwg, paper->ppd ? paper->ppd : "", paper->width, paper->length};
}

/// Nothing for a size that no paper has.
std::optional<KnownPaper> FindPaperOfSize(int width, int length) {
    return ToKnownPaper(pwgMediaForSize(width, length));
}

/// The library takes a size for a standard one up to half a millimetre beside it, but drivers round farther.
std::optional<KnownPaper> FindNearest(const cups_size_t& size) {
    constexpr int kFarther[] = {0, -50, 50};
    for (const int x : kFarther) {
        for (const int y : kFarther) {
            auto paper = FindPaperOfSize(size.width + x, size.length + y);
            if (paper && paper->IsStandard())
                return paper;
        }
    }
    return FindPaperOfSize(size.width, size.length);
}

std::wstring NameOf(const KnownPaper& paper) {
    if (paper.IsStandard() && !paper.name.empty())
        return FromUtf8(paper.name);
    return std::to_wstring(MulDiv(paper.width, 1, kHundredthsPerMillimetre)) + L" × " +
           std::to_wstring(MulDiv(paper.length, 1, kHundredthsPerMillimetre)) + L" мм";
}

std::optional<Medium> ToMedium(const cups_size_t& size) {
    // A job has to name it as the printer does.
    const auto own = FindPaperOfSize(size.width, size.length);
    const auto standard = FindNearest(size);
    if (!own || !standard || size.left + size.right >= own->width || size.top + size.bottom >= own->length)
        return std::nullopt;

    const SIZE tenths{MulDiv(standard->width, 1, kHundredthsPerTenth),
                      MulDiv(standard->length, 1, kHundredthsPerTenth)};
    return Medium{{IdOf(standard->keyword), NameOf(*standard), tenths},
                  own->keyword,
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

/// By its size: a paper that is not standard has other names in other places. Nothing when it is not there.
std::optional<WORD> FindPreferred(const std::vector<Medium>& media, const std::optional<KnownPaper>& preferred) {
    if (!preferred)
        return std::nullopt;
    const auto distance = [&](const Medium& medium) {
        return std::max(std::abs(medium.size.cx - preferred->width), std::abs(medium.size.cy - preferred->length));
    };
    const auto nearest = std::ranges::min_element(media, {}, distance);
    return distance(*nearest) < kHundredthsPerMillimetre ? std::optional(nearest->paper.id) : std::nullopt;
}

} // namespace

std::optional<KnownPaper> FindPaperNamed(const std::string& name) {
    for (const auto find : {pwgMediaForPWG, pwgMediaForLegacy, pwgMediaForPPD}) {
        if (const auto paper = ToKnownPaper(find(name.c_str())))
            return paper;
    }
    return std::nullopt;
}

Spooler::Description DescribeMedia(const std::wstring& printer, std::span<const cups_size_t> sizes,
                                   const std::optional<KnownPaper>& preferred) {
    std::vector<Medium> media;
    for (const cups_size_t& size : sizes) {
        if (const auto medium = ToMedium(size))
            AddMedium(media, *medium);
    }
    if (media.empty())
        media.push_back(ToMedium(kA4).value());

    const bool hasA4 = FindMedium(media, DMPAPER_A4) != media.end();
    const WORD defaultPaper = FindPreferred(media, preferred).value_or(hasA4 ? DMPAPER_A4 : media.front().paper.id);
    return {.name = printer, .media = std::move(media), .defaultPaper = defaultPaper};
}

} // namespace Platform
