#include "map/view/balloons/LogoTables.h"

#include "core/drawing/LoadImage.h"
#include "map/engine/data/JQDatabase.h"
#include "map/engine/device/JQRaster.h"
#include "platform/drawing/WinImage.h"

namespace jqMap {

LogoTables::Table& LogoTables::TableOf(const std::string& code) {
    const auto found = m_tables.find(code);
    return found != m_tables.end() ? found->second : m_tables.emplace(code, ReadTable(code)).first->second;
}

LogoTables::Table LogoTables::ReadTable(const std::string& code) const {
    if (code.empty())
        throw jqcmp::JqException(L"ERROR IMAGE TABLE CODE");
    const auto entry = m_database.OpenEntry(code + "_LOGO");
    if (!entry)
        throw jqcmp::JqException(L"Can not find Logotip data");
    // It grows with what is read: a damaged count then ends with the bytes.
    Table table;
    for (auto left = entry->ReadNumber<std::uint32_t>(); left > 0; --left) {
        const auto length = entry->ReadNumber<std::uint32_t>();
        entry->Skip(sizeof(std::uint32_t));
        table.push_back({entry->ReadBytes(length), nullptr});
    }
    return table;
}

std::shared_ptr<JQRaster> LogoTables::GetLogoRaster(const std::string& code, int index) {
    Table& table = TableOf(code);
    if (index < 0 || index >= std::ssize(table))
        return nullptr;
    if (!table[index].raster)
        Decode(table[index]);
    return table[index].raster;
}

void LogoTables::Decode(LogoRecord& record) {
    // A stored picture may lack its last few bytes.
    constexpr std::size_t kPadding = 4;
    std::vector<BYTE> file = std::exchange(record.data, {});
    file.resize(file.size() + kPadding, file.empty() ? BYTE{0} : BYTE{file.back()});
    const auto image = LoadImageFromMemory(file);
    record.raster = std::make_shared<JQRaster>(image ? image : std::make_shared<fipWinImage>(), false);
    m_maxLogoSize = {std::max(m_maxLogoSize.cx, record.raster->GetWidth()),
                     std::max(m_maxLogoSize.cy, record.raster->GetHeight())};
}

} // namespace jqMap
