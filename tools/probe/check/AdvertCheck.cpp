#include "tools/probe/check/AdvertCheck.h"

#include "chm/ChmFile.h"
#include "core/drawing/LoadImage.h"
#include "core/text/Conversion.h"
#include "data/file/vesk_data_file.h"
#include "data/format/descriptions.h"
#include "data/storage/field_reader.h"
#include "platform/drawing/WinImage.h"
#include "platform/programs/Shell.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/Findings.h"
#include "ui/html/archive/ZipArchive.h"

#include <algorithm>

namespace Probe {
namespace {

using Numbers = CityTables::Numbers;

void CheckDiscountTimes(CityTables& city, Findings& findings) {
    constexpr std::uint32_t kYear2000 = 946'684'800, kYear2060 = 2'840'140'800;
    const Numbers &begins = city.Column("ad_discounts", "begin_time"), &ends = city.Column("ad_discounts", "end_time");
    findings.TryRows("ad_discounts", begins.size() - 1, [&](std::uint32_t row) -> std::string {
        for (const std::uint32_t time : {begins[row], At(ends, row)})
            if (time != 0 && (time < kYear2000 || time > kYear2060))
                return "the time " + std::to_string(time) + " lies " +
                       (time < kYear2000 ? "before 2000" : "after 2060") + ": write seconds since 1970";
        return At(ends, row) != 0 && begins[row] > At(ends, row) ? "it ends before it begins" : std::string();
    });
}

void CheckCoupons(CityTables& city, Findings& findings) {
    if (city.RowCount("ad_discounts") != 0 && city.Index("org_to_discounts").empty() &&
        city.Index("fil_to_discounts").empty())
        findings.Add("ad_discounts", "nobody has them: `org_to_discounts` and `fil_to_discounts` tell whose they are");
    RowFaults faults;
    city.ForEachText("ad_discounts", "web_coupon_href", [&](std::uint32_t row, const std::wstring& address) {
        if (!address.empty() && Platform::WebAddress(address).empty())
            faults.Add(row, "`web_coupon_href` is no web address, and so the coupon doesn't show it: \"" +
                                WideToAnsi(address) + '"');
    });
    faults.Report("ad_discounts", findings);
}

/// The pages that a column names in the help files of another.
struct Articles {
    std::string_view table, file, page;
};

constexpr Articles kArticles[] = {{"org", "ad_file", "ad_article"},
                                  {"org", "ad_discount_file", "ad_discount_article"},
                                  {"back_splash", "ad_file", "ad_article"}};

class HelpFiles {
public:
    explicit HelpFiles(const VeskData::table_set& tables) : m_tables(tables) {}

    bool HasPage(std::uint32_t file, const std::wstring& page) {
        auto& opened = m_files[file];
        if (!opened) {
            const auto table = m_tables.open<VeskData::table_base>("chm_store");
            VeskData::bytes_reader reader(*table, "data");
            opened = std::make_unique<ChmFile>(std::make_shared<const std::string>(Tesvil::as_text(reader.at(file))));
        }
        return opened->Read(L'/' + page.substr(0, page.find(L'#'))).has_value();
    }

private:
    const VeskData::table_set& m_tables;
    std::map<std::uint32_t, std::unique_ptr<ChmFile>> m_files;
};

void CheckArticles(CityTables& city, Findings& findings) {
    constexpr int kMostPages = 500; // each is unpacked
    HelpFiles help(city.Tables());
    int pages = 0;
    for (const Articles& articles : kArticles) {
        const Numbers& files = city.Column(articles.table, articles.file);
        RowFaults faults;
        city.ForEachText(articles.table, articles.page, [&](std::uint32_t row, const std::wstring& page) {
            if (At(files, row) == 0 && !page.empty())
                faults.Add(row, Quoted(articles.page) + " needs " + Quoted(articles.file) + ", the help file with it");
            else if (!page.empty() && ++pages <= kMostPages && !help.HasPage(files[row], page))
                faults.Add(row, Quoted(articles.page) + ": the help file has no page " + WideToAnsi(page));
        });
        faults.Report(articles.table, findings);
    }
}

/// Such a picture covers what stands beside it: a photograph as a banner leaves no room for the map.
void CheckPictureSizes(const VeskData::table_set& tables, Findings& findings) {
    const auto sizeText = [](int width, int height) {
        return std::to_string(width) + " × " + std::to_string(height) + " pixels";
    };
    for (const VeskData::table_description& description : VeskData::table_descriptions())
        for (const VeskData::column_description& column : description.columns) {
            if (column.width == 0 || !tables.is_available(description.name))
                continue;
            const auto table = tables.open<VeskData::table_base>(description.name);
            VeskData::bytes_reader pictures(*table, column.schema.name);
            findings.TryRows(description.name, table->table_row_count(), [&](std::uint32_t row) {
                const auto picture = LoadImageFromMemory(pictures.at(row));
                const int width = picture ? picture->getWidth() : 0, height = picture ? picture->getHeight() : 0;
                return width <= 2 * column.width && height <= 2 * column.height
                           ? std::string()
                           : Quoted(column.schema.name) + " has " + sizeText(width, height) +
                                 ", and is shown in that size, but there is room for about " +
                                 sizeText(column.width, column.height);
            });
        }
}

std::unique_ptr<HtmlUi::ZipArchive> OpenTemplates(VeskData::vesk_data_file& file, Findings& findings) {
    bool hasPart = false;
    auto archive = HtmlUi::LoadBaseViewArchive([&] {
        const Tesvil::file_view part = file.get_ui_part();
        std::string bytes(part.size(), '\0');
        Tesvil::read_exact(part, 0, bytes.data(), part.size());
        hasPart = !bytes.empty();
        return bytes;
    });
    if (hasPart && archive->Paths().empty())
        findings.Add("VeskUI", "the part is no ZIP archive with files");
    return archive;
}

void CheckThemes(VeskData::vesk_data_file& file, CityTables& city, Findings& findings) {
    const auto archive = OpenTemplates(file, findings);
    const auto check = [&](std::string_view column, const std::wstring& rest) {
        RowFaults faults;
        city.ForEachText("start_org_group", column, [&](std::uint32_t row, const std::wstring& path) {
            if (archive->Get(L"common/StartThemes/" + path + rest).empty())
                faults.Add(row, Quoted(column) + ": the part VeskUI has no file common/StartThemes/" +
                                    WideToAnsi(path + rest));
        });
        faults.Report("start_org_group", findings);
    };
    check("template_path", L"/header.html");
    check("banner_path", L"");
}

} // namespace

void CheckAdverts(VeskData::vesk_data_file& file, CityTables& city, Findings& findings) {
    findings.Try("ad_discounts", [&] { CheckDiscountTimes(city, findings); });
    findings.Try("ad_discounts", [&] { CheckCoupons(city, findings); });
    findings.Try("pictures", [&] { CheckPictureSizes(file.get_tables(), findings); });
    if (file.has_quickdata())
        findings.Try("pictures", [&] { CheckPictureSizes(file.get_quick_tables(), findings); });
    findings.Try("chm_store", [&] { CheckArticles(city, findings); });
    findings.Try("start_org_group", [&] { CheckThemes(file, city, findings); });
}

} // namespace Probe
