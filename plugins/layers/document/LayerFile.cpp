#include "plugins/layers/document/LayerFile.h"

#include <set>

namespace LumoLayer {
namespace {

/// Has the parser get the pictures that lie on the web.
class PictureFetcher {
public:
    PictureFetcher(TKMLParser& parser, const std::function<bool()>& isWanted)
        : m_parser(parser), m_isWanted(isWanted) {}

    void FetchAll(const TKMLFeature& feature) {
        for (const auto& selector : feature.styles)
            if (const auto* style = dynamic_cast<const TKMLStyle*>(selector.get()))
                FetchFor(*style);
        if (const auto* container = dynamic_cast<const TKMLContainer*>(&feature))
            for (const auto& inner : container->features)
                FetchAll(*inner);
    }

private:
    void FetchFor(const TKMLStyle& style) {
        if (style.IconStyle && style.IconStyle->Icon)
            Fetch(style.IconStyle->Icon->href);
        if (style.ListStyle)
            Fetch(style.ListStyle->href);
    }

    void Fetch(const std::wstring& href) {
        const bool isOfWeb = TKMLFileManager::GetLocationKind(href) == TKMLFileManager::LocationKind::Web;
        if (isOfWeb && m_isWanted() && m_fetched.insert(href).second)
            m_parser.ResolveResource(href);
    }

    TKMLParser& m_parser;
    const std::function<bool()>& m_isWanted;
    /// Or tried in vain, which may take long.
    std::set<std::wstring> m_fetched;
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
    file.document = FirstDocument(*file.root);
    file.features = file.document ? FeaturesIn(file.document->features) : FeaturesIn(file.root->objects);
    PictureFetcher fetcher(*file.parser, isWanted);
    if (file.document)
        fetcher.FetchAll(*file.document);
    else
        std::ranges::for_each(file.features, [&](const TKMLFeature* feature) { fetcher.FetchAll(*feature); });
    return isWanted() ? std::optional(std::move(file)) : std::nullopt;
}

} // namespace LumoLayer
