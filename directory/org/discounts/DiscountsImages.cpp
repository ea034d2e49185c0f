#include "directory/org/discounts/DiscountsImages.h"

#include "city/City.h"
#include "core/log/Log.h"
#include "core/text/ParseUnsigned.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/adverts/picture_tables.h"
#include "map/engine/device/JQRaster.h"

namespace Discounts {
namespace {

constexpr std::wstring_view kNameStart = L"discount_picture";
constexpr std::wstring_view kNameEnd = L".png";

/// 0 for any other name.
std::uint32_t RowOf(std::wstring_view name) {
    return name.ends_with(kNameEnd) ? NumberOfLink(name.substr(0, name.size() - kNameEnd.size()), kNameStart) : 0;
}

} // namespace

std::wstring MakeDiscountPictureName(std::uint32_t row) {
    return std::wstring(kNameStart).append(std::to_wstring(row)).append(kNameEnd);
}

std::shared_ptr<IJQRasterBuffer> DiscountsImages::Get(const std::wstring& name) {
    if (auto known = ImageMap::Get(name))
        return known;

    auto picture = Load(RowOf(name));
    if (picture)
        Add(name, picture);
    return picture;
}

std::shared_ptr<IJQRasterBuffer> DiscountsImages::Load(std::uint32_t row) const try {
    const auto* table = m_city.GetDataFile().get_tables().get<VeskData::tbl_discount_picture>();
    if (!table || row == 0 || row > table->row_count())
        return nullptr;

    const auto query = table->make_query();
    if (!query->seek(row) || query->pict().empty())
        return nullptr;
    return std::make_shared<jqMap::JQRaster>(query->pict().data(), static_cast<int>(query->pict().size()));
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"DirectoryOrg") << "can't read discount picture " << row << ": " << error.what();
    return nullptr;
}

} // namespace Discounts
