#include "plugins/layers/kml/OtherChanges.h"

#include "platform/objects/ComError.h"
#include "platform/text/CodePages.h"
#include "platform/text/LetterCase.h"
#include "plugins/layers/kml/Uids.h"
#include "plugins/shared/xml/XmlInMemory.h"

#include <unordered_map>

namespace LumoLayer {
namespace {

using Contents = std::vector<std::string>;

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

std::string TextOf(TKMLObject& object, const std::function<void(TXMLObject&)>& edit) {
    XmlWriter xml;
    object.WriteNode(xml, object.GetTagName());
    return EditXml(xml.Text(), edit);
}

/// Takes away what each view reads from the group's source for itself, and whether it has managed to.
void DropLoaded(TXMLObject& group) {
    const auto refresh = group.FindChild(L"refresh");
    const auto link = refresh ? refresh->FindChild(TKMLLink::kTagName) : nullptr;
    if (!link || link->GetFieldValueEx(L"href").empty())
        return;
    for (const std::wstring_view tag : {TKMLFolder::kTagName, TKMLPlaceMark::kTagName})
        while (group.IsChildExists(tag))
            group.RemoveChild(tag);
    if (link->GetFieldValueEx(L"refreshMode") == L"onChange")
        link->RemoveChild(L"refreshMode");
}

/// A document whose features can be compared with those of others.
class Version {
public:
    explicit Version(TKMLDocument& document) : document(document) {
        for (const auto& style : document.styles)
            m_styles.emplace(L'#' + style->Id, Platform::FromUtf8(TextOf(*style, [](TXMLObject& element) {
                                 element.RemoveAttribute(L"id");
                             })));
    }

    Contents ContentsOf(const TKMLContainer& container) const {
        Contents contents;
        for (const auto& feature : container.features)
            contents.push_back(ContentOf(*feature));
        return contents;
    }

    /// Without what lies in the folder.
    std::string HeadOf(TKMLContainer& folder) const {
        auto features = std::exchange(folder.features, {});
        std::string head = ContentOf(folder);
        folder.features = std::move(features);
        return head;
    }

    TKMLDocument& document;

private:
    std::string ContentOf(TKMLFeature& feature) const {
        return TextOf(feature, [this](TXMLObject& element) { KeepContent(element); });
    }

    /// Leaves out what differs from view to view, and is no change by the user.
    void KeepContent(TXMLObject& feature) const {
        feature.RemoveAttribute(L"uid");
        feature.RemoveAttribute(L"layerTag");
        feature.RemoveChild(L"visibility");
        feature.RemoveChild(L"open");
        if (const auto address = feature.FindChild(L"Address"))
            address->RemoveAttribute(L"id");
        if (const auto url = feature.FindChild(L"styleUrl")) {
            const auto style = m_styles.find(url->AsString());
            url->SetAsString(style != m_styles.end() ? style->second : L"");
        }
        DropLoaded(feature);
        feature.ResetIterator();
        while (const auto child = feature.Next())
            if (auto* element = dynamic_cast<TXMLObject*>(child.get());
                element &&
                (element->NodeName() == TKMLFolder::kTagName || element->NodeName() == TKMLPlaceMark::kTagName))
                KeepContent(*element);
    }

    std::unordered_map<std::wstring, std::wstring> m_styles;
};

std::wstring SourceOf(const TKMLFeature& feature) {
    const auto* container = dynamic_cast<const TKMLContainer*>(&feature);
    const bool isGroup = container && container->refresh && container->refresh->Link;
    return isGroup ? container->refresh->Link->href : L"";
}

class Merger {
public:
    Merger(TKMLDocument& own, TKMLDocument& former, TKMLDocument& present)
        : m_own(own), m_former(former), m_present(present) {}

    void Run() {
        Merge(m_own.document, m_former.document, m_present.document);
        GiveUids(m_own.document); // what is there twice becomes two objects
        TakeStyles();
    }

private:
    /// Gives a new name to a style that comes along. Our own names end with a hexadecimal digit.
    void Rename(std::wstring& url) {
        if (url.empty())
            return;
        const std::wstring id = url.substr(url.starts_with(L'#'));
        const std::size_t number = m_own.document.styles.size() + m_names.size();
        const auto [entry, isNew] =
            m_names.try_emplace(Platform::FoldCase(id), L"Style_" + std::to_wstring(number) + L'_');
        url = L'#' + entry->second;
    }

    void TakeStyles() {
        const auto nameOf = [&](const TKMLObject& style) { return m_names.find(Platform::FoldCase(style.Id)); };
        auto& styles = m_present.document.styles;
        for (const auto& style : styles)
            if (auto* map = dynamic_cast<TKMLStyleMap*>(style.get()); map && nameOf(*map) != m_names.end())
                for (TKMLStyleMapPair& pair : map->pairs)
                    Rename(pair.styleUrl);
        for (auto& style : styles)
            if (const auto name = nameOf(*style); name != m_names.end()) {
                style->Id = name->second;
                style->Owner = &m_own.document;
                m_own.document.styles.push_back(std::move(style));
            }
    }

    /// A container's features in one version, with their contents.
    struct Features {
        Features(const Version& version, const TKMLContainer& container) : contents(version.ContentsOf(container)) {
            for (std::size_t i = 0; i < contents.size(); ++i)
                places.emplace(UidOf(*container.features[i]), i);
        }
        bool Has(const TKMLFeature& feature) const { return places.contains(UidOf(feature)); }
        /// Whether that was there with this content.
        bool Had(const TKMLFeature& feature, const std::string& content) const {
            const auto place = places.find(UidOf(feature));
            return place != places.end() && contents[place->second] == content;
        }

        Contents contents;
        std::unordered_map<std::uint64_t, std::size_t> places;
    };

    void Merge(TKMLContainer& own, const TKMLContainer& former, TKMLContainer& present) {
        const Features before(m_former, former), now(m_present, present), ours(m_own, own);
        std::vector<std::unique_ptr<TKMLFeature>> added;
        std::vector<bool> isThere(ours.contents.size());
        for (std::size_t i = 0; i < now.contents.size(); ++i) {
            TKMLFeature& theirs = *present.features[i];
            const std::string& content = now.contents[i];
            const std::size_t place = FindCounterpart(own, ours, before, now, theirs);
            const bool isOurs = place < isThere.size();
            if (isOurs)
                isThere[place] = true;
            if (before.Had(theirs, content) || (isOurs && ours.contents[place] == content))
                continue; // they have not changed it, or we have done the same
            if (!isOurs)
                added.push_back(Take(present.features[i], own));
            else if (before.Had(*own.features[place], ours.contents[place]))
                own.features[place] = Take(present.features[i], own);
            else if (AreFolders(*own.features[place], theirs))
                MergeFolder(own.features[place], former, before, present.features[i]);
            else
                added.push_back(Take(present.features[i], own));
        }
        for (std::size_t i = isThere.size(); i-- > 0;)
            if (!isThere[i] && before.Had(*own.features[i], ours.contents[i]))
                own.features.erase(own.features.begin() + i);
        std::ranges::move(added, std::back_inserter(own.features));
    }

    /// Our form of the object, or the number of ours when there is none. Of two folders of one name, each known to one
    /// side alone, the one is the other.
    static std::size_t FindCounterpart(const TKMLContainer& own, const Features& ours, const Features& before,
                                       const Features& now, const TKMLFeature& theirs) {
        if (const auto same = ours.places.find(UidOf(theirs)); same != ours.places.end())
            return same->second;
        const auto isSameFolder = [&](const auto& feature) {
            return AreFolders(*feature, theirs) && !now.Has(*feature) && feature->name == theirs.name &&
                   SourceOf(*feature) == SourceOf(theirs);
        };
        return before.Has(theirs) ? own.features.size()
                                  : std::ranges::find_if(own.features, isSameFolder) - own.features.begin();
    }

    static bool AreFolders(const TKMLFeature& one, const TKMLFeature& other) {
        return dynamic_cast<const TKMLContainer*>(&one) && dynamic_cast<const TKMLContainer*>(&other);
    }

    void MergeFolder(std::unique_ptr<TKMLFeature>& own, const TKMLContainer& formerParent, const Features& before,
                     std::unique_ptr<TKMLFeature>& present) {
        if (!SourceOf(*own).empty()) // which has the content
            return;
        auto &ours = dynamic_cast<TKMLContainer&>(*own), &theirs = dynamic_cast<TKMLContainer&>(*present);
        const auto place = before.places.find(UidOf(ours));
        auto* const former = place == before.places.end()
                                 ? nullptr
                                 : dynamic_cast<TKMLContainer*>(formerParent.features[place->second].get());
        const bool isRenamedThere = former && m_own.HeadOf(ours) == m_former.HeadOf(*former) &&
                                    m_present.HeadOf(theirs) != m_former.HeadOf(*former);
        static const TKMLFolder kNone;
        Merge(ours, former ? static_cast<const TKMLContainer&>(*former) : kNone, theirs);
        if (!isRenamedThere)
            return;
        theirs.features.clear();
        auto taken = Take(present, dynamic_cast<TKMLContainer&>(*ours.Owner));
        theirs.layerTag = ours.layerTag;
        theirs.visibility = ours.visibility;
        theirs.features = std::move(ours.features);
        for (const auto& feature : theirs.features)
            feature->Owner = &theirs;
        own = std::move(taken);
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

    const Version m_own, m_former, m_present;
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
    Merger(own, before ? *before : none, *now).Run();
    return true;
}

} // namespace LumoLayer
