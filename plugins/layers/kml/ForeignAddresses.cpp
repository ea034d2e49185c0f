#include "plugins/layers/kml/ForeignAddresses.h"

#include "plugins/layers/http/Hosts.h"

namespace LumoLayer {
namespace {

void Mark(TKMLLink* link, const std::string& host) {
    if (link)
        link->foreign = HostOf(link->href).empty() || HostOf(link->href) == host ? L"" : L"1";
}

void MarkIn(const auto& objects, const std::string& host) {
    for (const auto& object : objects) {
        if (auto* style = dynamic_cast<TKMLStyle*>(object.get()); style && style->IconStyle)
            Mark(style->IconStyle->Icon.get(), host);
        auto* const container = dynamic_cast<TKMLContainer*>(object.get());
        if (!container)
            continue;
        if (container->refresh)
            Mark(container->refresh->Link.get(), host);
        MarkIn(container->styles, host);
        MarkIn(container->features, host);
    }
}

} // namespace

void MarkForeignAddresses(TKMLRoot& root, const std::string& host) {
    MarkIn(root.objects, host);
}

} // namespace LumoLayer
