#include "plugins/layers/document/LayerFile.h"

namespace LumoLayer {
namespace {

/// Puts local copies in the place of the web's pictures.
class PictureFetcher {
public:
    PictureFetcher(TKMLParser& parser, const std::function<bool()>& isWanted)
        : m_parser(parser), m_isWanted(isWanted) {}

    void FetchAll(TKMLContainer& container) {
        if (dynamic_cast<TKMLDocument*>(&container))
            for (const auto& selector : container.styles)
                if (auto* style = dynamic_cast<TKMLStyle*>(selector.get()))
                    FetchFor(*style);
        for (const auto& feature : container.features)
            if (auto* inner = dynamic_cast<TKMLContainer*>(feature.get()))
                FetchAll(*inner);
    }

private:
    void FetchFor(TKMLStyle& style) {
        if (style.IconStyle && style.IconStyle->Icon)
            Fetch(style.IconStyle->Icon->href);
        if (style.ListStyle)
            Fetch(style.ListStyle->href);
    }

    void Fetch(std::wstring& href) {
        if (TKMLFileManager::GetLocationKind(href) != TKMLFileManager::LocationKind::Web)
            return;
        const auto [entry, isNew] = m_copies.try_emplace(href);
        if (isNew && m_isWanted())
            entry->second = m_parser.ResolveResource(href);
        href = entry->second;
    }

    TKMLParser& m_parser;
    const std::function<bool()>& m_isWanted;
    std::map<std::wstring, std::wstring> m_copies;
};

TKMLDocument* FirstDocument(const TKMLRoot& root) {
    for (const auto& object : root.objects)
        if (auto* document = dynamic_cast<TKMLDocument*>(object.get()))
            return document;
    return nullptr;
}

std::vector<TKMLFeature*> FeaturesIn(const auto& objects) {
    std::vector<TKMLFeature*> features;
    for (const auto& object : objects)
        if (auto* feature = dynamic_cast<TKMLFeature*>(object.get()))
            features.push_back(feature);
    return features;
}

} // namespace

std::optional<TLayerFile> TLayerFile::Read(std::shared_ptr<TKMLParser> parser, const std::wstring& location,
                                           const std::function<bool()>& isWanted) {
    if (!parser->Load(location) || !isWanted())
        return std::nullopt;
    TLayerFile file{std::move(parser)};
    if (!file.parser->Parse())
        return file;

    file.root = file.parser->Root();
    file.document = FirstDocument(*file.root);
    file.features = file.document ? FeaturesIn(file.document->features) : FeaturesIn(file.root->objects);
    if (file.document)
        PictureFetcher(*file.parser, isWanted).FetchAll(*file.document);
    return isWanted() ? std::optional(std::move(file)) : std::nullopt;
}

} // namespace LumoLayer
