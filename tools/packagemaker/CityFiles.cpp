#include "tools/packagemaker/CityFiles.h"

#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "data/file/opening_check.h"
#include "data/file/vesk_data_file.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/JQObjectFactory.h"
#include "search/dictionary/DictionaryUnit.h"
#include "update/packages/PackageCategory.h"

#include <algorithm>

namespace PackageMaker {
namespace {

constexpr char kCitySuffix[] = ".jqdat";

void CheckCityFile(const std::wstring& path) {
    VeskData::check_opening(path);
    VeskData::vesk_data_file file(path, false);

    const auto map = jqMap::CreateMapProject();
    jqMap::JQObjectFactory factory(nullptr);
    if (map->OpenFromHandle(file.get_map_part(), factory) != 0)
        throw std::runtime_error(map->GetOpenError());
    const auto dictionary = file.get_aligned_data().map();
    UniSearch::Dictionary::Binary::Impl::DictionaryUnit(dictionary->bytes());
}

} // namespace

void CheckCityFiles(const UpdateServerLib::V3::PackageInfo& package, const std::filesystem::path& folder) {
    using UpdateServerLib::V3::PackageCategory;
    const std::wstring city = CategoryName(PackageCategory::City);
    const auto isCityFile = [](const auto& entry) { return entry.path().extension() == kCitySuffix; };
    if (std::ranges::count(package.categories, city, &UpdateServerLib::V3::TitledId::id) != 0 &&
        std::ranges::none_of(std::filesystem::directory_iterator(folder), isCityFile))
        throw Tesvil::exception(folder.string() + " has no city: its file must lie there, and end with \"" +
                                kCitySuffix + '"');
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (!isCityFile(entry))
            continue;
        try {
            CheckCityFile(AnsiToWide(entry.path().string()));
        } catch (const std::exception& error) {
            throw Tesvil::exception(entry.path().string() + " doesn't open: " + error.what() +
                                    ". \"probe FILE check\" finds all faults of a city");
        }
    }
}

} // namespace PackageMaker
