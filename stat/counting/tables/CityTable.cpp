#include "stat/counting/tables/CityTable.h"

#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/text/Conversion.h"
#include "data/file/vesk_data_file.h"
#include "stat/counting/StatCollectorFactory.h"
#include "stat/files/Quietly.h"

#include <charconv>

namespace ExtStat {
namespace {

/// 0 unless the whole text is a number.
std::uint32_t ParseCode(const std::string& text) {
    std::uint32_t code = 0;
    return std::from_chars(text.data(), text.data() + text.size(), code).ptr == text.data() + text.size() ? code : 0;
}

} // namespace

std::shared_ptr<StatTable> GetCityTable(BaseViewThreadContext& context, FormatType format) try {
    const VeskData::data_file_header& header = context.GetCity().GetDataFile().get_header();
    const std::uint32_t code = ParseCode(WideToAnsi(header.stat));
    if (code == 0)
        return nullptr;

    StatCollector& collector = context.GetStatCollectorFactory().PrepareCollector(format);
    FieldSet key = collector.NewTableKey();
    key.SetValue(L"city", {.vt = VT_UINT, .uintVal = code});
    key.SetValue(L"issue", {.vt = VT_DATE, .date = header.bd});
    return collector.GetTable(key);
} catch (const std::exception& error) {
    Stat::LogFailure(error);
    return nullptr;
}

} // namespace ExtStat
