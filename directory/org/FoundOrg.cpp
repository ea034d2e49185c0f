#include "directory/org/FoundOrg.h"

#include <algorithm>
#include <memory>
#include <string_view>
#include <type_traits>

namespace {

template <class Value>
std::span<Value> Allocate(std::size_t count, std::pmr::memory_resource& memory) {
    return {std::pmr::polymorphic_allocator<Value>(&memory).allocate(count), count};
}

const wchar_t* Copy(const wchar_t* text, std::pmr::memory_resource& memory) {
    const std::size_t size = std::wstring_view(text).size() + 1;
    const std::span copy = Allocate<wchar_t>(size, memory);
    std::uninitialized_copy_n(text, size, copy.begin());
    return copy.data();
}

} // namespace

FoundOrg::FoundOrg(const VeskData::org_list_item& item, std::pmr::memory_resource& memory)
    : record(item), passes(Allocate<bool>(item.fils.size(), memory)) {
    const std::span branches = Allocate<VeskData::fil_list_item>(item.fils.size(), memory);
    std::ranges::uninitialized_copy(item.fils, branches);
    record.fils = branches;
    std::ranges::uninitialized_fill(passes, true);

    record.name = item.name ? Copy(item.name, memory) : L"";
    record.microcomment = item.microcomment ? Copy(item.microcomment, memory) : nullptr;
}

FoundOrg& OrgSearchResult::Add(const VeskData::org_list_item& item) {
    static_assert(std::is_trivially_destructible_v<FoundOrg>, "nobody destroys them");
    FoundOrg* const added = new (Allocate<FoundOrg>(1, m_memory).data()) FoundOrg(item, m_memory);
    organisations.push_back(added);
    return *added;
}
