#include "plugins/layers/document/LayerFile.h"

#include "plugins/layers/kml/TextValues.h"

namespace LumoLayer {
namespace {

std::vector<TKMLFeature*> FeaturesIn(const auto& objects) {
    std::vector<TKMLFeature*> features;
    for (const auto& object : objects)
        if (auto* feature = dynamic_cast<TKMLFeature*>(object.get()))
            features.push_back(feature);
    return features;
}

/// Calls `visit` for all styles that the selector holds.
void ForEachStyle(const TKMLStyleSelector& selector, const auto& visit) {
    if (const auto* style = dynamic_cast<const TKMLStyle*>(&selector))
        visit(*style);
    else if (const auto* cascading = dynamic_cast<const TKMLCascadingStyle*>(&selector); cascading && cascading->Style)
        visit(*cascading->Style);
    else if (const auto* map = dynamic_cast<const TKMLStyleMap*>(&selector))
        for (const TKMLStyleMapPair& pair : map->pairs)
            if (pair.Style)
                visit(*pair.Style);
}

void ForEachStyleIn(const TKMLFeature& feature, const auto& visit) {
    for (const auto& selector : feature.styles)
        ForEachStyle(*selector, visit);
    if (const auto* container = dynamic_cast<const TKMLContainer*>(&feature))
        for (const auto& inner : container->features)
            ForEachStyleIn(*inner, visit);
}

} // namespace

std::set<std::wstring> TLayerFile::WebIcons() const {
    std::set<std::wstring> addresses;
    const auto add = [&](const TKMLStyle& style) {
        const TKMLIcon* const icon = style.IconStyle ? style.IconStyle->Icon.get() : nullptr;
        const std::wstring address = icon ? parser->AddressOf(icon->href) : L"";
        if (IsWebAddress(address))
            addresses.insert(address);
    };
    if (document)
        ForEachStyleIn(*document, add);
    else
        for (const TKMLFeature* feature : features)
            ForEachStyleIn(*feature, add);
    return addresses;
}

std::optional<TLayerFile> TLayerFile::Read(std::shared_ptr<TKMLParser> parser, const std::wstring& location,
                                           const std::function<bool()>& isWanted,
                                           const TKMLParser::Progress& onProgress) {
    const auto isGoingOn = [&](std::size_t done, std::size_t all) {
        return isWanted() && (!onProgress || onProgress(done, all));
    };
    if (!parser->Load(location, isGoingOn) || !isWanted())
        return std::nullopt;
    TLayerFile file{std::move(parser)};
    if (!file.parser->Parse())
        return file;

    file.root = file.parser->Root();
    file.document = file.root->FirstDocument();
    file.features = file.document ? FeaturesIn(file.document->features) : FeaturesIn(file.root->objects);
    return file;
}

} // namespace LumoLayer
