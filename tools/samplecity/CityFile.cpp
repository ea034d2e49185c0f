#include "tools/samplecity/CityFile.h"

#include "core/file/Crc32.h"
#include "core/text/Dates.h"
#include "core/text/Utf8.h"
#include "search/writer/CityDictionary.h"
#include "tools/samplecity/UiArchive.h"
#include "tools/samplecity/map/Geography.h"
#include "tools/samplecity/map/MapPart.h"
#include "tools/samplecity/pictures/Artwork.h"
#include "tools/samplecity/tables/Tables.h"
#include "tools/samplecity/words/Grammar.h"

namespace SampleCity {
namespace {

// OLE day numbers: the earliest "bvd" and the latest "mpd" that the program accepts.
constexpr std::chrono::sys_days kOleEpoch = std::chrono::year(1899) / 12 / 30;
constexpr double kVersionDate = 40878;
constexpr double kProgramDate = 40876;

/// Six digits, which differ between cities of other names or sizes.
std::uint32_t StatisticsCodeOf(const City& city) {
    const std::string facts = WideToUtf8(city.settlements.front().name) + std::to_string(city.addresses.size());
    return 100'000 + Tesvil::crc32::of(facts) % 900'000;
}

VeskData::data_file_header MakeHeader(const City& city, const Edition& edition) {
    VeskData::data_file_header header;
    header.bd = (std::chrono::sys_days(edition.issued) - kOleEpoch).count();
    header.bvd = kVersionDate;
    header.mpd = kProgramDate;
    header.name = city.settlements.front().name;
    header.ic16 = DrawIcon(header.name, 16);
    header.ic32 = DrawIcon(header.name, 32);
    header.minfo = Concat({L"Справочник «", header.name, L"», выпуск за ", FormatVariantDate(header.bd, true),
                           L" года.\r\n", L"Город, его улицы и организации вымышлены; все совпадения случайны."});
    header.lang = L"ru";
    header.stat = std::to_wstring(StatisticsCodeOf(city));
    return header;
}

VeskData::data_file_options MakeOptions(const Edition& edition) {
    const auto stored = [](std::int32_t number) { return static_cast<std::uint32_t>(number); };
    VeskData::data_file_options options;
    options.maaon = options.mp3d = true;
    options.fbon = edition.feedback;
    options.dphcr = {{L"+7", L"8"}};
    options.msref = {std::string(kProjection),
                     {stored(kScale), stored(-kScale), stored(-kScale * kEasting), stored(kScale * kNorthing)}};
    options.abtct = 20'000;
    options.ssact = edition.countdown.value_or(options.ssact);
    options.adcop = "Данные о городе вымышлены.";
    return options;
}

void FillTables(VeskData::data_file_content& file, const City& city, Edition::Splash splash) {
    FillPlaceTables(file.tables, city);
    FillOrganisationTables(file.tables, city);
    FillAdvertTables(file.tables, city);
    if (splash != Edition::Splash::None)
        FillSplashTables(file.tables, file.quick_tables, city, splash == Edition::Splash::Tiles);
    FillTransitTables(file.tables, city);
    FillRoadTables(file.tables, city);
    AssignUids(file.tables, city.directory);
}

/// The parts of the main block that lie beside the tables.
void AddParts(VeskData::data_file_content& file, const City& city) {
    file.parts.emplace(VeskData::kMapPart, MakeMapPart(city));
    file.parts.emplace(VeskData::kUiPart, MakeUiArchive());
    // An empty part container: the whole network of public transport is in the tables.
    file.parts.emplace(VeskData::kTransportPart, VeskData::byte_string{0});
}

} // namespace

VeskData::data_file_content AssembleCityFile(const City& city, const Edition& edition) {
    VeskData::data_file_content file;
    file.header = MakeHeader(city, edition);
    file.options = MakeOptions(edition);
    FillTables(file, city, edition.splash);
    file.aligned_data = UniSearch::Dictionary::CompileCityDictionary(file.tables);
    AddParts(file, city);
    return file;
}

} // namespace SampleCity
