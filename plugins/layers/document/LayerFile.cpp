#include "plugins/layers/document/LayerFile.h"

namespace LumoLayer {
namespace {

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
    return file;
}

} // namespace LumoLayer
