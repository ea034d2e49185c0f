#include "plugins/layers/kml/OtherChanges.h"

#include "platform/objects/ComError.h"
#include "platform/system/CodePages.h"
#include "platform/system/LetterCase.h"
#include "plugins/shared/xml/XmlInMemory.h"

#include <unordered_map>
#include <unordered_set>

namespace LumoLayer {
namespace {

using Contents = std::vector<std::string>;
using ContentSet = std::unordered_set<std::string_view>;

/// Null for what is no layer file.
std::unique_ptr<TKMLDocument> ReadDocument(std::string_view bytes) try {
    const auto element = ParseXml(bytes);
    if (!element)
        return nullptr;
    TKMLRoot root;
    root.ReadNode(*element);
    for (auto& object : root.objects)
        if (auto* document = dynamic_cast<TKMLDocument*>(object.get())) {
            object.release();
            return std::unique_ptr<TKMLDocument>(document);
        }
    return nullptr;
} catch (const _com_error&) { // text where elements are listed
    return nullptr;
}

std::string TextOf(TKMLObject& object, const std::function<void(TXMLObject&)>& edit) {
    return MakeXml([&](TXMLObject& parent) {
        object.WriteNode(parent, object.GetTagName());
        edit(*parent.FindChild(object.GetTagName()));
    });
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
            contents.push_back(TextOf(*feature, [this](TXMLObject& element) { KeepContent(element); }));
        return contents;
    }

    TKMLDocument& document;

private:
    /// Leaves out what differs from view to view, and is no change by the user.
    void KeepContent(TXMLObject& feature) const {
        feature.RemoveAttribute(L"layerTag");
        feature.RemoveChild(L"visibility");
        feature.RemoveChild(L"open");
        if (const auto address = feature.FindChild(L"Address"))
            address->RemoveAttribute(L"id");
        if (const auto url = feature.FindChild(L"styleUrl")) {
            const auto style = m_styles.find(url->AsString());
            url->SetAsString(style != m_styles.end() ? style->second : L"");
        }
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

    void Merge(TKMLContainer& own, const TKMLContainer& former, TKMLContainer& present) {
        const Contents formerContents = m_former.ContentsOf(former), ownContents = m_own.ContentsOf(own),
                       presentContents = m_present.ContentsOf(present);
        const ContentSet before(formerContents.begin(), formerContents.end());
        const ContentSet ours(ownContents.begin(), ownContents.end());
        const ContentSet now(presentContents.begin(), presentContents.end());

        std::vector<std::string_view> contents(ownContents.begin(), ownContents.end());
        for (std::size_t i = 0; i < presentContents.size(); ++i) {
            const std::string_view content = presentContents[i];
            if (before.contains(content) || ours.contains(content))
                continue;
            TKMLFeature& changed = *present.features[i];
            const std::size_t place = Find(own, changed, [&](std::size_t at) { return !now.contains(contents[at]); });
            const bool isKnown = place < contents.size();
            if (isKnown && before.contains(contents[place])) { // and unchanged here
                own.features[place] = Take(present.features[i], own);
                contents[place] = content;
            } else if (isKnown && dynamic_cast<TKMLContainer*>(&changed)) {
                MergeFolder(*own.features[place], former, changed);
            } else {
                own.features.push_back(Take(present.features[i], own));
                contents.push_back(content);
            }
        }
        for (std::size_t i = contents.size(); i-- > 0;)
            if (before.contains(contents[i]) && !now.contains(contents[i]))
                own.features.erase(own.features.begin() + i);
    }

    void MergeFolder(TKMLFeature& own, const TKMLContainer& formerParent, TKMLFeature& present) {
        if (!SourceOf(own).empty()) // which has the content
            return;
        static const TKMLFolder kNone;
        const std::size_t place = Find(formerParent, own, [](std::size_t) { return true; });
        const bool isNew = place == formerParent.features.size();
        Merge(dynamic_cast<TKMLContainer&>(own),
              isNew ? kNone : dynamic_cast<const TKMLContainer&>(*formerParent.features[place]),
              dynamic_cast<TKMLContainer&>(present));
    }

    /// The first counterpart of the feature that will do, or the number of features.
    static std::size_t Find(const TKMLContainer& container, const TKMLFeature& feature,
                            const std::function<bool(std::size_t)>& isWanted) {
        std::size_t place = 0;
        for (; place < container.features.size(); ++place) {
            const TKMLFeature& other = *container.features[place];
            if (other.name == feature.name && other.GetTagName() == feature.GetTagName() &&
                SourceOf(other) == SourceOf(feature) && isWanted(place))
                break;
        }
        return place;
    }

    std::unique_ptr<TKMLFeature> Take(std::unique_ptr<TKMLFeature>& feature, TKMLContainer& owner) {
        feature->Owner = &owner;
        Adapt(*feature);
        return std::move(feature);
    }

    void Adapt(TKMLFeature& feature) {
        Rename(feature.styleUrl);
        feature.address.id.clear(); // of another issue of the city, perhaps
        if (auto* container = dynamic_cast<TKMLContainer*>(&feature))
            for (const auto& child : container->features)
                Adapt(*child);
    }

    const Version m_own, m_former, m_present;
    /// Of the styles that come along, by their former ones.
    std::unordered_map<std::wstring, std::wstring> m_names;
};

} // namespace

bool TakeUpChanges(TKMLDocument& own, std::string_view former, std::string_view present) {
    const auto now = ReadDocument(present);
    if (!now)
        return false;
    const auto before = ReadDocument(former);
    TKMLDocument none;
    Merger(own, before ? *before : none, *now).Run();
    return true;
}

} // namespace LumoLayer
