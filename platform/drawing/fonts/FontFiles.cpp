#include "platform/drawing/fonts/FontFiles.h"

#include "platform/drawing/FontFamilies.h"
#include "platform/drawing/Internal.h"
#include "platform/text/CodePages.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <set>

#include <fontconfig/fontconfig.h>

namespace Platform {
namespace {

constexpr std::string_view kSans = "Liberation Sans";
constexpr std::string_view kNarrowSans = "Liberation Sans Narrow";
constexpr std::string_view kWideSans = "DejaVu Sans";
constexpr std::string_view kSerif = "Liberation Serif";
constexpr std::string_view kMonospace = "Liberation Mono";

constexpr std::pair<std::string_view, std::string_view> kFamilies[] = {
    {"", kSans},
    {"arial", kSans},
    {"arial narrow", kNarrowSans},
    {"courier", kMonospace},
    {"courier new", kMonospace},
    {"georgia", kSerif},
    {"helvetica", kSans},
    {"microsoft sans serif", kSans},
    {"monospace", kMonospace},
    {"ms sans serif", kSans},
    {"ms shell dlg", kSans},
    {"ms shell dlg 2", kSans},
    {"sans-serif", kSans},
    {"segoe ui", kSans},
    {"serif", kSerif},
    {"system", kSans},
    {"tahoma", kSans},
    {"times", kSerif},
    {"times new roman", kSerif},
    {"trebuchet ms", kSans},
    {"verdana", kWideSans},
};

using Pattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;

const FcChar8* AsText(const char* text) {
    return reinterpret_cast<const FcChar8*>(text);
}

Pattern MakePattern(const FontStyle& style, char32_t character) {
    Pattern pattern(FcPatternCreate(), FcPatternDestroy);
    FcPatternAddString(pattern.get(), FC_FAMILY, AsText(style.family.c_str()));
    FcPatternAddString(pattern.get(), FC_FAMILY, AsText(kSans.data()));
    FcPatternAddInteger(pattern.get(), FC_WEIGHT, style.bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
    FcPatternAddInteger(pattern.get(), FC_SLANT, style.italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    FcPatternAddBool(pattern.get(), FC_OUTLINE, FcTrue);
    FcPatternAddBool(pattern.get(), FC_COLOR, FcFalse);
    const std::unique_ptr<FcCharSet, decltype(&FcCharSetDestroy)> characters(FcCharSetCreate(), FcCharSetDestroy);
    FcCharSetAddChar(characters.get(), character);
    FcPatternAddCharSet(pattern.get(), FC_CHARSET, characters.get());
    FcConfigSubstitute(nullptr, pattern.get(), FcMatchPattern);
    FcDefaultSubstitute(pattern.get());
    return pattern;
}

std::optional<FontFile> Match(const FontStyle& style, char32_t character) {
    FcResult result;
    const Pattern match(FcFontMatch(nullptr, MakePattern(style, character).get(), &result), FcPatternDestroy);
    FcChar8* path = nullptr;
    if (!match || FcPatternGetString(match.get(), FC_FILE, 0, &path) != FcResultMatch)
        return std::nullopt;
    FontFile file{reinterpret_cast<const char*>(path), 0};
    FcPatternGetInteger(match.get(), FC_INDEX, 0, &file.index);
    return file;
}

} // namespace

std::string MapFontFamily(std::string_view face) {
    std::string name(face);
    for (char& letter : name)
        letter = letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter - 'A' + 'a') : letter;
    if (constexpr std::string_view kCyrillicVariant = " cyr"; name.ends_with(kCyrillicVariant))
        name.resize(name.size() - kCyrillicVariant.size());
    const auto known = std::ranges::find(kFamilies, name, [](const auto& entry) { return entry.first; });
    return std::string(known == std::end(kFamilies) ? face : known->second);
}

std::vector<std::wstring> FontFamilies() {
    const Pattern wanted(FcPatternCreate(), FcPatternDestroy);
    FcPatternAddBool(wanted.get(), FC_OUTLINE, FcTrue);
    FcPatternAddBool(wanted.get(), FC_COLOR, FcFalse);
    const std::unique_ptr<FcCharSet, decltype(&FcCharSetDestroy)> letters(FcCharSetCreate(), FcCharSetDestroy);
    FcCharSetAddChar(letters.get(), U'\u0416');
    FcPatternAddCharSet(wanted.get(), FC_CHARSET, letters.get());
    const std::unique_ptr<FcObjectSet, decltype(&FcObjectSetDestroy)> facts(FcObjectSetBuild(FC_FAMILY, nullptr),
                                                                            FcObjectSetDestroy);
    const std::unique_ptr<FcFontSet, decltype(&FcFontSetDestroy)> fonts(FcFontList(nullptr, wanted.get(), facts.get()),
                                                                        FcFontSetDestroy);

    std::set<std::wstring> families;
    for (int index = 0; fonts && index < fonts->nfont; ++index)
        if (FcChar8* name = nullptr; FcPatternGetString(fonts->fonts[index], FC_FAMILY, 0, &name) == FcResultMatch)
            families.insert(FromUtf8(reinterpret_cast<const char*>(name)));
    return {families.begin(), families.end()};
}

std::optional<FontFile> FindFontFile(const FontStyle& style, char32_t character) {
    static std::mutex mutex;
    static auto& matches = *new std::map<std::pair<FontStyle, char32_t>, std::optional<FontFile>>;
    const std::lock_guard lock(mutex);
    const auto [entry, isNew] = matches.try_emplace({style, character});
    if (isNew)
        entry->second = Match(style, character);
    return entry->second;
}

} // namespace Platform
