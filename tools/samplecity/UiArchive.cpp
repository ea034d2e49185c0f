#include "tools/samplecity/UiArchive.h"

#include "core/text/Utf8.h"
#include "tools/samplecity/ThemeTemplates.h"
#include "tools/samplecity/ZipWriter.h"
#include "tools/samplecity/pictures/Artwork.h"
#include "tools/samplecity/tables/Tables.h"
#include "tools/samplecity/words/DirectoryWords.h"

namespace SampleCity {

using VeskData::byte_string;

byte_string MakeUiArchive() {
    const std::string folder = "common/StartThemes/";
    ZipWriter archive;
    for (const auto& [name, text] : kThemeTemplates)
        archive.Add(folder + WideToUtf8(kThemeFolder) + "/" + std::string(name), text);
    for (Index theme = 0; theme < std::size(kStartThemes); ++theme) {
        const Picture banner = DrawBanner(kStartThemes[theme].description, kStartThemes[theme].section, 280, 70);
        archive.Add(folder + WideToUtf8(ThemeBannerPath(theme)), Tesvil::as_text(banner));
    }
    return archive.Bytes();
}

} // namespace SampleCity
