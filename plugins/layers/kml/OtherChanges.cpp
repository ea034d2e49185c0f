#include "plugins/layers/kml/OtherChanges.h"

#include "platform/objects/ComError.h"
#include "platform/text/LetterCase.h"
#include "plugins/layers/kml/ContentReader.h"
#include "plugins/layers/kml/SeveralShapes.h"
#include "plugins/layers/kml/Uids.h"
#include "plugins/shared/xml/XmlInMemory.h"

#include <deque>
#include <map>
#include <ranges>
#include <unordered_set>

namespace LumoLayer {
namespace {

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

/// An object of one version.
struct Node {
    /// Null for the document.
    std::unique_ptr<TKMLFeature> object;
    /// The same one, or null when nothing can lie in it.
    TKMLContainer* container = nullptr;
    Node* parent = nullptr;
    std::uint64_t uid = 0;
    std::size_t content = 0;
    /// To the other part of the layers and back, alone or with a folder around it.
    unsigned moves = 0;
    /// An older version has written it.
    bool isWithoutUid = false;
    /// In the version from which both sides come, and in that of the other side. Null when it isn't there.
    const Node* former = nullptr;
    Node* other = nullptr;
    bool isWanted = false;
};

/// A document that has been taken apart.
class Version {
public:
    explicit Version(TKMLDocument& document) : reader(document) {
        nodes.push_back({.container = &document});
        m_byUid.emplace(0, &nodes.front());
        TakeApart(nodes.front());
    }

    Node* Find(std::uint64_t uid) const {
        const auto node = m_byUid.find(uid);
        return node != m_byUid.end() ? node->second : nullptr;
    }

    const ContentReader reader;
    /// First the document, and each folder before what lies in it.
    std::deque<Node> nodes;

private:
    void TakeApart(Node& folder) {
        for (auto& feature : std::exchange(folder.container->features, {}))
            for (auto& object : SplitShapes(std::move(feature)))
                Add(std::move(object), folder);
    }

    void Add(std::unique_ptr<TKMLFeature> object, Node& folder) {
        Node& node = nodes.emplace_back();
        node.container = dynamic_cast<TKMLContainer*>(object.get());
        node.parent = &folder;
        node.uid = UidOf(*object);
        node.content = reader.ContentOf(*object);
        node.moves = folder.moves + MovesOf(*object);
        node.isWithoutUid = node.uid & kGivenLater;
        node.object = std::move(object);
        m_byUid.emplace(node.uid, &node);
        if (node.container && !IsReadAgain(*node.container)) // else each view has its own content for it
            TakeApart(node);
    }

    static bool IsReadAgain(const TKMLContainer& group) {
        return !SourceOf(group).empty() && Platform::EqualInAnyCase(group.refresh->Link->refreshMode, L"onInterval");
    }

    std::unordered_map<std::uint64_t, Node*> m_byUid;
};

class Merger {
public:
    Merger(TKMLDocument& own, TKMLDocument& former, TKMLDocument& present)
        : m_own(own), m_present(present), m_ours(own), m_before(former), m_now(present) {}

    void Run() {
        FindCounterparts();
        for (Node& theirs : m_now.nodes | std::views::drop(1))
            Merge(theirs);
        Rebuild();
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

    // Which object is which

    void FindCounterparts() {
        for (Version* version : {&m_before, &m_ours})
            for (Node& node : version->nodes)
                node.former = m_before.Find(node.uid);
        Identify(m_now.nodes.front(), 0);

        const auto uid = [](const Node& node) { return node.uid; };
        const auto whole = [](const Node& node) { return UidFor(node.uid, node.content); };
        const auto place = [](const Node& node) {
            const std::hash<std::wstring> hash;
            return UidFor(node.parent->uid,
                          node.container ? hash(node.object->name + L"\n" + SourceOf(*node.container)) : node.content);
        };
        const auto content = [](const Node& node) { return node.content; };
        const auto known = [](const Node& node) { return !node.container || node.former ? node.content : node.uid; };
        Match(whole, whole);
        Match(content, uid); // what has got another uid (see Take)
        Match(uid, content);
        if (m_before.nodes.size() > 1) // else one uid may stand for two states of an object
            Match(uid, uid);
        Match(known, content); // older versions write no uids; but new folders are often called alike
        MatchFoldersOfMatched();
        Match(place, place);
        Match(uid, uid);
        for (const auto& [version, contents] : {std::pair(&m_ours, &m_ourContents), {&m_now, &m_theirContents}})
            for (const Node& node : version->nodes)
                if ((node.container && version == &m_ours) || (node.former && node.content != node.former->content))
                    contents->insert(node.content);
    }

    /// Looks for folders that have moved by what lies in them.
    void MatchFoldersOfMatched() {
        for (const Node& theirs : m_now.nodes | std::views::reverse)
            if (const Node* ours = theirs.other ? theirs.other->parent : nullptr;
                ours && !ours->other && !theirs.parent->other && ours->content == theirs.parent->content &&
                m_found.insert(ours->uid).second)
                Identify(*theirs.parent, ours->uid);
    }

    /// Looks for those of their objects that are still unknown.
    void Match(const auto& keyOfOurs, const auto& keyOfTheirs) {
        using Key = std::pair<bool, std::uint64_t>;
        std::multimap<Key, std::uint64_t> known;
        for (const Version* version : {&m_before, &m_ours})
            for (const Node& node : version->nodes)
                if (node.parent && !m_found.contains(node.uid))
                    known.emplace(Key(node.container, keyOfOurs(node)), node.uid);
        for (Node& theirs : m_now.nodes)
            while (!theirs.former && !theirs.other) {
                const auto same = known.extract(Key(theirs.container, keyOfTheirs(theirs)));
                if (!same)
                    break;
                if (m_found.insert(same.mapped()).second)
                    Identify(theirs, same.mapped());
            }
    }

    void Identify(Node& theirs, std::uint64_t uid) {
        theirs.uid = uid;
        theirs.former = m_before.Find(uid);
        Node* const ours = m_ours.Find(uid);
        if (!ours || !ours->container != !theirs.container)
            return;
        ours->other = &theirs;
        theirs.other = ours;
    }

    // What becomes of it

    /// Whether an older version has written it beside the one that it comes from. Its folder comes only with what is
    /// new in it.
    static bool IsTwin(const Node& node, const std::unordered_set<std::uint64_t>& contents) {
        return (!node.container || node.isWithoutUid) && !node.former && !node.other && contents.contains(node.content);
    }

    /// Whether the other side has deleted it.
    static bool IsDeleted(const Node& node) {
        if (node.other)
            return false;
        if (node.former) // and neither changed nor moved since
            return node.content == node.former->content && node.parent->former == node.former->parent &&
                   node.moves <= node.former->moves;
        const bool isGroups = !node.parent->former || !SourceOf(*node.parent->container).empty();
        return isGroups && IsDeleted(*node.parent); // what a group has read goes with it
    }

    void Merge(Node& theirs) {
        if (!theirs.other) {
            if (!IsDeleted(theirs) && !IsTwin(theirs, m_ourContents))
                Take(theirs);
            return;
        }
        Node& ours = *theirs.other;
        const Node* const former = ours.former;
        if (former && ours.parent->former == former->parent && theirs.parent->former != former->parent)
            Move(ours, Obtain(*theirs.parent));
        if (theirs.content == ours.content || (former && theirs.content == former->content))
            return; // they have not changed it, or we have done the same
        if (former)
            Join(ours, theirs);
        else if (!ours.container)
            Take(theirs);
    }

    /// Takes up the parts that only they have changed. Of a mark whose same part both have changed, there are two then.
    void Join(Node& ours, Node& theirs) {
        const auto former = m_before.reader.PartsOf(*ours.former->object), own = m_ours.reader.PartsOf(*ours.object),
                   present = m_now.reader.PartsOf(*theirs.object);
        bool isTheirs[std::size(own)], isDisputed = false;
        for (std::size_t i = 0; i < std::size(own); ++i) {
            isTheirs[i] = present[i] != former[i] && own[i] == former[i];
            isDisputed |= present[i] != former[i] && own[i] != former[i] && own[i] != present[i];
        }
        if (isDisputed && !ours.container) {
            Take(theirs);
            return;
        }
        ForgetHouse(*theirs.object);
        const std::wstring& uid = theirs.object->uid;
        if (ours.object->uid.find(L'+') == uid.npos) // else a copy in the other part wouldn't get their change
            ours.object->uid += uid.substr(std::min(uid.find(L'+'), uid.size()));
        const auto& [isName, isDescription, isPlace, isRest] = isTheirs;
        if (isName != isRest)
            std::swap(ours.object->name, theirs.object->name);
        if (isDescription != isRest)
            std::swap(ours.object->description, theirs.object->description);
        if (isPlace != isRest)
            SwapPlaces(*ours.object, *theirs.object);
        if (isRest)
            Replace(ours, theirs);
    }

    /// The folder in our version, even if we have deleted it.
    Node& Obtain(Node& theirs) { return theirs.other ? *theirs.other : Take(theirs); }

    /// What both sides have changed keeps its uid here. Theirs gets one by which its own view finds it.
    Node& Take(Node& theirs) {
        Node& parent = Obtain(*theirs.parent);
        Adapt(*theirs.object);
        const std::uint64_t uid = m_ours.Find(theirs.uid) ? theirs.content : theirs.uid;
        if (UidOf(*theirs.object) != uid) // whose text may say more
            theirs.object->uid = UidText(uid);
        Node& taken = m_ours.nodes.emplace_back();
        taken = {.object = std::move(theirs.object),
                 .container = theirs.container,
                 .parent = &parent,
                 .uid = theirs.uid,
                 .content = theirs.content,
                 .former = theirs.former,
                 .other = &theirs};
        if (!theirs.other)
            theirs.other = &taken;
        return taken;
    }

    /// Not into itself, which the two sides together may have done.
    static void Move(Node& ours, Node& folder) {
        const Node* around = &folder;
        while (around && around != &ours)
            around = around->parent;
        if (!around)
            ours.parent = &folder;
    }

    void Replace(Node& ours, Node& theirs) {
        Adapt(*theirs.object);
        theirs.object->uid = ours.object->uid;
        theirs.object->visibility = ours.object->visibility;
        if (ours.container)
            theirs.container->layerTag = ours.container->layerTag;
        ours.object = std::move(theirs.object);
        ours.container = theirs.container;
    }

    void Rebuild() {
        for (Node& node : m_ours.nodes)
            if (!IsDeleted(node) && !IsTwin(node, m_theirContents))
                for (Node* wanted = &node; wanted && !wanted->isWanted; wanted = wanted->parent)
                    wanted->isWanted = true;
        for (Node& node : m_ours.nodes)
            if (node.isWanted && node.parent) {
                auto& features = node.parent->container->features;
                node.object->Owner = node.parent->container;
                if (features.empty() || !JoinShapes(*features.back(), *node.object))
                    features.push_back(std::move(node.object));
            }
    }

    /// It may be of another issue of the city.
    static void ForgetHouse(TKMLFeature& feature) {
        if (feature.address)
            feature.address->id.clear();
    }

    void Adapt(TKMLFeature& feature) {
        Rename(feature.styleUrl);
        ForgetHouse(feature);
        if (auto* container = dynamic_cast<TKMLContainer*>(&feature))
            for (const auto& child : container->features)
                Adapt(*child);
    }

    TKMLDocument& m_own;
    TKMLDocument& m_present;
    Version m_ours, m_before, m_now;
    /// Of ours, and of those before, whose counterparts there are known.
    std::unordered_set<std::uint64_t> m_found;
    /// Of our folders, and of the marks that either side has changed.
    std::unordered_set<std::uint64_t> m_ourContents, m_theirContents;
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
