#include "plugins/layers/kml/Uids.h"

#include "plugins/layers/kml/ContentReader.h"

#include <cwchar>
#include <unordered_set>

namespace LumoLayer {
namespace {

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

unsigned MovesOf(const TKMLFeature& feature) {
    const std::size_t point = feature.uid.find(L'.');
    return point != feature.uid.npos ? std::wcstoul(&feature.uid[point + 1], nullptr, 10) : 0;
}

std::uint64_t UidFor(std::uint64_t container, std::size_t content) {
    const std::uint64_t both[]{container, content};
    return std::hash<std::string_view>()({reinterpret_cast<const char*>(both), sizeof both}) | kGivenLater;
}

void GiveUids(TKMLDocument& document) {
    std::unordered_set<std::uint64_t> taken{0};
    std::vector<TKMLFeature*> others;
    ForEach(document, [&](TKMLFeature& feature) {
        if (!taken.insert(UidOf(feature)).second)
            others.push_back(&feature);
    });
    if (others.empty())
        return;
    const ContentReader reader(document);
    std::unordered_map<std::uint64_t, std::uint64_t> last; // of those that look alike
    for (TKMLFeature* feature : others) {
        const auto& container = dynamic_cast<const TKMLFeature&>(*feature->Owner);
        const std::uint64_t first = UidFor(UidOf(container), reader.ContentOf(*feature));
        std::uint64_t& uid = last.try_emplace(first, first).first->second;
        while (!taken.insert(uid).second)
            ++uid;
        feature->uid = UidText(uid);
    }
}

} // namespace LumoLayer
