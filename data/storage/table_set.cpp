#include "data/storage/table_set.h"

#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "platform/programs/Process.h"
#include "strings/CityFileText.h"

#include <algorithm>

namespace VeskData {
namespace {

std::span<const std::string_view> needs_of(std::string_view name) {
    if (const table_schema* table = find_table_schema(name))
        return table->needs;
    if (const index_schema* index = find_index_schema(name))
        return index->needs;
    return {};
}

} // namespace

bool table_set::is_available(std::string_view name) const {
    return m_parts.find(name) &&
           std::ranges::all_of(needs_of(name), [this](std::string_view needed) { return is_available(needed); });
}

const table_base* table_set::find_or_build(std::string_view name, builder build) const {
    const std::lock_guard lock(m_mutex);
    named_tables& known = m_tables[build];
    if (const auto found = known.find(name); found != known.end())
        return found->second.get();
    if (!is_available(name))
        return nullptr;
    try {
        return known.emplace(name, build(*this, name)).first->second.get();
    } catch (const missing_part& error) {
        OutputDebugStringA(error.what());
        OutputDebugStringA("\n");
        return nullptr;
    } catch (const std::bad_alloc&) {
        throw; // which is no fault of the file
    } catch (const std::exception&) {
        m_failed = true;
        throw Tesvil::exception(WideToAnsi(LoadStringResource(CityFileText::kPartlyUnread)));
    }
}

} // namespace VeskData
