#include "plugins/layers/kml/OtherChanges.h"

#include "platform/objects/ComError.h"
#include "platform/text/LetterCase.h"
#include "plugins/layers/kml/Uids.h"
#include "plugins/shared/xml/XmlInMemory.h"

#include <map>
#include <unordered_map>

namespace LumoLayer {
namespace {

/// Hashes of what a feature says.
struct Content {
    /// Without what lies in it.
    std::size_t head = 0;
    std::size_t all = 0;
    std::vector<Content> inner;
};
using Contents = std::vector<Content>;

/// Null for what is no layer file.
std::unique_ptr<TKMLDocument> ReadDocument(std::string_view bytes) {
    const auto root = ReadLayers(bytes);
    if (!root)
        return nullptr;
    for (auto& object : root->objects)
        if (auto* document = dynamic_cast<TKMLDocument*>(object.get())) {
            object.release();
            GiveUids(*document);
            return std::unique_ptr<TKMLDocument>(document);
        }
    return nullptr;
}

std::wstring SourceOf(const TKMLFeature& feature) {
    const auto* container = dynamic_cast<const TKMLContainer*>(&feature);
    const bool isGroup = container && container->refresh && container->refresh->Link;
    return isGroup ? container->refresh->Link->href : L"";
}

/// While it lasts, some values of an object are others.
class Disguise {
public:
    Disguise() = default;
    Disguise(const Disguise&) = delete;
    Disguise& operator=(const Disguise&) = delete;
    ~Disguise() {
        for (auto& [value, text] : m_former)
            *value = std::move(text);
    }
    void Replace(std::wstring& value, std::wstring_view text = {}) {
        m_former.emplace_back(&value, std::exchange(value, text));
    }

private:
    std::vector<std::pair<std::wstring*, std::wstring>> m_former;
};

std::string TextOf(TKMLObject& object) {
    XmlWriter xml;
    object.WriteNode(xml, object.GetTagName());
    return xml.Text();
}

/// Reads what a document's features say to the user, leaving out what differs from view to view.
class ContentReader {
public:
    explicit ContentReader(const TKMLDocument& document) {
        for (const auto& style : document.styles) {
            const std::wstring url = L'#' + style->Id;
            Disguise disguise;
            disguise.Replace(style->Id);
            m_styles.emplace(url, std::to_wstring(kHash(TextOf(*style))));
        }
    }

    Contents ContentsOf(const TKMLContainer& container) const {
        Contents contents;
        contents.reserve(container.features.size());
        for (const auto& feature : container.features)
            contents.push_back(ContentOf(*feature));
        return contents;
    }

private:
    Content ContentOf(TKMLFeature& feature) const {
        auto* const container = dynamic_cast<TKMLContainer*>(&feature);
        if (!container) {
            const std::size_t whole = kHash(HeadOf(feature));
            return {whole, whole};
        }
        auto features = std::exchange(container->features, {});
        std::string text = HeadOf(feature);
        container->features = std::move(features);
        Content content{.head = kHash(text)};
        if (SourceOf(feature).empty()) // else each view reads that for itself
            content.inner = ContentsOf(*container);
        for (const Content& inner : content.inner)
            text += std::to_string(inner.all) + ' ';
        content.all = kHash(text);
        return content;
    }

    std::string HeadOf(TKMLFeature& feature) const {
        Disguise disguise;
        for (std::wstring* value : {&feature.uid, &feature.visibility, &feature.open})
            disguise.Replace(*value);
        if (feature.address)
            disguise.Replace(feature.address->id);
        const auto style = m_styles.find(feature.styleUrl);
        disguise.Replace(feature.styleUrl, style != m_styles.end() ? style->second : L"");
        if (auto* const container = dynamic_cast<TKMLContainer*>(&feature)) {
            disguise.Replace(container->layerTag);
            if (!SourceOf(feature).empty() && container->refresh->Link->refreshMode == L"onChange")
                disguise.Replace(container->refresh->Link->refreshMode); // whether the view has managed to read it
        }
        return TextOf(feature);
    }

    static constexpr std::hash<std::string> kHash{};
    std::unordered_map<std::wstring, std::wstring> m_styles;
};

class Merger {
public:
    Merger(TKMLDocument& own, TKMLDocument& present) : m_own(own), m_present(present) {}

    void Run(TKMLDocument& former) {
        const auto read = [](const TKMLDocument& document) { return ContentReader(document).ContentsOf(document); };
        const Contents ours = read(m_own), before = read(former), now = read(m_present);
        Merge({m_own, ours}, {former, before}, {m_present, now});
        GiveUids(m_own); // what is there twice becomes two objects
        TakeStyles();
    }

private:
    /// Gives a new name to a style that comes along. Our own names end with a hexadecimal digit.
    void Rename(std::wstring& url) {
        if (url.empty())
            return;
        const std::wstring id = url.substr(url.starts_with(L'#'));
        const std::size_t number = m_own.styles.size() + m_names.size();
        const auto [entry, isNew] =
            m_names.try_emplace(Platform::FoldCase(id), L"Style_" + std::to_wstring(number) + L'_');
        url = L'#' + entry->second;
    }

    void TakeStyles() {
        const auto nameOf = [&](const TKMLObject& style) { return m_names.find(Platform::FoldCase(style.Id)); };
        auto& styles = m_present.styles;
        for (const auto& style : styles)
            if (auto* map = dynamic_cast<TKMLStyleMap*>(style.get()); map && nameOf(*map) != m_names.end())
                for (TKMLStyleMapPair& pair : map->pairs)
                    Rename(pair.styleUrl);
        for (auto& style : styles)
            if (const auto name = nameOf(*style); name != m_names.end()) {
                style->Id = name->second;
                style->Owner = &m_own;
                m_own.styles.push_back(std::move(style));
            }
    }

    struct Feature {
        std::unique_ptr<TKMLFeature>& object;
        const Content& content;
    };

    /// A container's features in one version.
    struct Features {
        Features(TKMLContainer& container, const Contents& contents) : container(container), contents(contents) {
            for (std::size_t i = 0; i < contents.size(); ++i)
                places.emplace(UidOf(*container.features[i]), i);
        }
        Feature At(std::size_t place) const { return {container.features[place], contents[place]}; }
        bool Has(const Feature& feature) const { return places.contains(UidOf(*feature.object)); }
        /// Whether that was there with this content.
        bool Had(const Feature& feature) const {
            const auto place = places.find(UidOf(*feature.object));
            return place != places.end() && contents[place->second].all == feature.content.all;
        }

        TKMLContainer& container;
        const Contents& contents;
        std::unordered_map<std::uint64_t, std::size_t> places;
    };

    /// Our folders that the other side lacks, by their names and sources.
    using Folders = std::multimap<std::pair<std::wstring, std::wstring>, std::size_t>;

    void Merge(const Features& ours, const Features& before, const Features& now) {
        std::vector<std::unique_ptr<TKMLFeature>> kept, added;
        std::vector<bool> isThere(ours.contents.size());
        Folders folders = FoldersOnlyIn(ours, now);
        for (std::size_t i = 0; i < now.contents.size(); ++i) {
            const Feature theirs = now.At(i);
            const std::size_t place = FindCounterpart(ours, folders, before, theirs);
            const bool isOurs = place < isThere.size();
            if (isOurs)
                isThere[place] = true;
            if (before.Had(theirs) || (isOurs && ours.contents[place].all == theirs.content.all))
                continue; // they have not changed it, or we have done the same
            if (!isOurs)
                added.push_back(Take(theirs.object, ours.container));
            else if (before.Had(ours.At(place)))
                ours.At(place).object = Take(theirs.object, ours.container);
            else if (IsFolder(ours.At(place)) && IsFolder(theirs))
                MergeFolder(ours.At(place), before, theirs);
            else
                added.push_back(Take(theirs.object, ours.container));
        }
        for (std::size_t i = 0; i < isThere.size(); ++i)
            if (isThere[i] || !before.Had(ours.At(i)))
                kept.push_back(std::move(ours.At(i).object));
        std::ranges::move(added, std::back_inserter(kept));
        ours.container.features = std::move(kept);
    }

    static bool IsFolder(const Feature& feature) { return dynamic_cast<const TKMLContainer*>(feature.object.get()); }

    static Folders FoldersOnlyIn(const Features& ours, const Features& now) {
        Folders folders;
        for (std::size_t i = 0; i < ours.contents.size(); ++i)
            if (const Feature feature = ours.At(i); IsFolder(feature) && !now.Has(feature))
                folders.emplace(std::pair(feature.object->name, SourceOf(*feature.object)), i);
        return folders;
    }

    /// Our form of the object, or the number of ours when there is none. Of two folders of one name, each known to one
    /// side alone, the one is the other.
    static std::size_t FindCounterpart(const Features& ours, Folders& folders, const Features& before,
                                       const Feature& theirs) {
        if (const auto same = ours.places.find(UidOf(*theirs.object)); same != ours.places.end())
            return same->second;
        const bool isNew = IsFolder(theirs) && !before.Has(theirs);
        const auto twin =
            isNew ? folders.extract({theirs.object->name, SourceOf(*theirs.object)}) : Folders::node_type();
        return twin ? twin.mapped() : ours.contents.size();
    }

    void MergeFolder(const Feature& own, const Features& before, const Feature& theirs) {
        if (!SourceOf(*own.object).empty()) // which has the content
            return;
        auto &ours = dynamic_cast<TKMLContainer&>(*own.object), &present = dynamic_cast<TKMLContainer&>(*theirs.object);
        TKMLFolder none;
        const Content nothing;
        const auto place = before.places.find(UidOf(ours));
        auto* const known = place == before.places.end()
                                ? nullptr
                                : dynamic_cast<TKMLContainer*>(before.container.features[place->second].get());
        const Content& former = known ? before.contents[place->second] : nothing;
        const bool isRenamedThere = known && own.content.head == former.head && theirs.content.head != former.head;
        Merge({ours, own.content.inner}, {known ? *known : none, former.inner}, {present, theirs.content.inner});
        if (!isRenamedThere)
            return;
        present.features.clear();
        auto taken = Take(theirs.object, dynamic_cast<TKMLContainer&>(*ours.Owner));
        present.layerTag = ours.layerTag;
        present.visibility = ours.visibility;
        present.features = std::move(ours.features);
        for (const auto& feature : present.features)
            feature->Owner = &present;
        own.object = std::move(taken);
    }

    std::unique_ptr<TKMLFeature> Take(std::unique_ptr<TKMLFeature>& feature, TKMLContainer& owner) {
        feature->Owner = &owner;
        Adapt(*feature);
        return std::move(feature);
    }

    void Adapt(TKMLFeature& feature) {
        Rename(feature.styleUrl);
        if (feature.address)
            feature.address->id.clear(); // of another issue of the city, perhaps
        if (auto* container = dynamic_cast<TKMLContainer*>(&feature))
            for (const auto& child : container->features)
                Adapt(*child);
    }

    TKMLDocument& m_own;
    TKMLDocument& m_present;
    /// Of the styles that come along, by their former ones.
    std::unordered_map<std::wstring, std::wstring> m_names;
};

} // namespace

std::shared_ptr<TKMLRoot> ReadLayers(std::string_view text) try {
    const auto element = ParseXml(text);
    auto root = element ? std::make_shared<TKMLRoot>() : nullptr;
    if (root)
        root->ReadNode(*element);
    return root;
} catch (const _com_error&) { // text where elements are listed
    return nullptr;
}

bool TakeUpChanges(TKMLDocument& own, std::string_view former, std::string_view present) {
    const auto now = ReadDocument(present);
    if (!now)
        return false;
    GiveUids(own);
    const auto before = ReadDocument(former);
    TKMLDocument none;
    Merger(own, *now).Run(before ? *before : none);
    return true;
}

} // namespace LumoLayer
