#include "plugins/layers/kml/Uids.h"

#include <cwchar>
#include <unordered_set>

namespace LumoLayer {
namespace {

using Uids = std::unordered_set<std::uint64_t>;

/// Calls `visit` for all features, in the file's order.
void ForEach(const TKMLContainer& container, const auto& visit) {
    for (const auto& feature : container.features) {
        visit(*feature);
        if (const auto* inner = dynamic_cast<const TKMLContainer*>(feature.get()))
            ForEach(*inner, visit);
    }
}

} // namespace

std::uint64_t UidOf(const TKMLFeature& feature) {
    return std::wcstoull(feature.uid.c_str(), nullptr, 16);
}

std::wstring UidText(std::uint64_t uid) {
    wchar_t text[17];
    std::swprintf(text, std::size(text), L"%llx", static_cast<unsigned long long>(uid));
    return text;
}

void GiveUids(TKMLContainer& container) {
    Uids taken{0};
    std::vector<TKMLFeature*> others;
    ForEach(container, [&](TKMLFeature& feature) {
        if (!taken.insert(UidOf(feature)).second)
            others.push_back(&feature);
    });
    std::uint64_t next = 1;
    for (TKMLFeature* feature : others) {
        while (!taken.insert(next).second)
            ++next;
        feature->uid = UidText(next);
    }
}

} // namespace LumoLayer
