#include "tools/packagemaker/CityFiles.h"

#include "city/Opening.h"
#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "update/packages/PackageCategory.h"

#include <algorithm>

namespace PackageMaker {
namespace {

constexpr char kCitySuffix[] = ".jqdat";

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
            CheckOpening(AnsiToWide(entry.path().string()));
        } catch (const std::exception& error) {
            throw Tesvil::exception(entry.path().string() + " doesn't open: " + error.what() +
                                    ". \"probe FILE check\" finds all faults of a city");
        }
    }
}

} // namespace PackageMaker
