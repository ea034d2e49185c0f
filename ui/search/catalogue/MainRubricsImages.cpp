#include "ui/search/catalogue/MainRubricsImages.h"

#include "city/City.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/rubrics/rubric_tables.h"
#include "map/engine/device/JQRaster.h"

namespace CoolRubricator {
namespace {

std::wstring NameOf(std::wstring stem, std::uint32_t rubric) {
    return stem.append(std::to_wstring(rubric)).append(L".png");
}

} // namespace

MainRubricsImages::MainRubricsImages(City& city) {
    const auto& tables = city.GetDataFile().get_tables();
    const auto* rubricTable = tables.get<VeskData::tbl_rub1>();
    const auto* pictureTable = tables.get<VeskData::tbl_rub1_picture>();
    if (!rubricTable || !pictureTable)
        return;

    const auto rubrics = rubricTable->open_query_rub1();
    const auto pictures = pictureTable->open_query();
    for (std::uint32_t rubric = 1; rubric <= rubricTable->table_row_count(); ++rubric) {
        if (const auto* bytes = pictures->pict(rubrics->pict(rubric)); bytes && !bytes->empty())
            AddPicture(rubric, {bytes->begin(), bytes->end()});
    }
}

std::wstring MainRubricsImages::GetImageName(std::uint32_t rubric) const {
    return NameOf(m_pictured.contains(rubric) ? L"rubric" : L"default/rub", rubric);
}

void MainRubricsImages::AddPicture(std::uint32_t rubric, const std::string& bytes) try {
    Add(NameOf(L"rubric", rubric), std::make_shared<jqMap::JQRaster>(bytes.data(), static_cast<int>(bytes.size())));
    m_pictured.insert(rubric);
} catch (const std::runtime_error&) {
    // A damaged picture must not cost the catalogue: its rubric gets the default one.
}

} // namespace CoolRubricator
