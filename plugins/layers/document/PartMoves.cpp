#include "plugins/layers/document/PartMoves.h"

#include "plugins/layers/document/TUIProxy.h"
#include "plugins/layers/kml/ContentReader.h"
#include "plugins/layers/kml/Uids.h"

#include <cwchar>
#include <ranges>

namespace LumoLayer {
namespace {

using Copies = std::unordered_set<const TUIObject*>;

/// Calls `visit` for the object and all that is in it.
void ForEach(TUIObject& object, const auto& visit) {
    visit(object);
    const auto* const folder = dynamic_cast<const TUIFolder*>(&object);
    for (int i = 0; folder && i < folder->ChildCount(); ++i)
        ForEach(folder->Child(i), visit);
}

/// A folder stays with what else is in it, unless that is read again and again.
void Drop(TUIFolder& folder, const Copies& former) {
    std::vector<TUIObject*> dropped;
    for (int i = 0; i < folder.ChildCount(); ++i) {
        TUIObject& child = folder.Child(i);
        const auto* const group = dynamic_cast<const TUIGroup*>(&child);
        auto* const inner = group && group->IsPeriodic() ? nullptr : dynamic_cast<TUIFolder*>(&child);
        if (inner)
            Drop(*inner, former);
        if (former.contains(&child) && (!inner || inner->ChildCount() == 0))
            dropped.push_back(&child);
    }
    if (!dropped.empty())
        folder.RemoveChildren(dropped);
}

/// Alone, or with a folder around it.
unsigned CountMoves(const TUIObject& object) {
    return object.FMoves + (object.FParent ? CountMoves(*object.FParent) : 0);
}

} // namespace

std::size_t ContentOf(TUIObject& object) {
    const auto parser = object.FDocument.FParsers.Lend();
    parser->NewDocument(L"");
    TKMLDocument& element = parser->Root()->AddDocument();
    object.SaveStyle(element, *parser);
    object.SaveToKML(element, *parser);
    object.FDocument.EndSave();
    object.FDocument.FLooks.clear();
    const TKMLDraft draft = parser->TakeDraft();
    for (const TKMLDraft::PictureLink& picture : draft.pictures)
        *picture.href = std::to_wstring(std::hash<std::string>()(*picture.file));
    return ContentReader(element).ContentOf(*element.features.back());
}

PartMoves::PartMoves(std::span<TUIObject* const> objects) {
    for (TUIObject* object : objects)
        m_former.push_back({object, object->FDocument.IsInUserPart(*object), CountMoves(*object)});
}

void PartMoves::Note() const {
    for (const auto& [object, wasUsers, moves] : m_former) {
        TUIDocument& document = object->FDocument;
        if (document.IsInUserPart(*object) == wasUsers)
            continue;
        object->FMoves = moves + 1;
        if (wasUsers)
            document.FMovedToRelease.push_back(object->FHandle);
    }
}

std::vector<TUIObject*> FindMoved(TUIDocument& document, std::size_t settled) {
    const std::unordered_set<ULONG> handles(document.FMovedToRelease.begin() + settled, document.FMovedToRelease.end());
    std::map<ULONG, TUIObject*> moved;
    for (const ULONG handle : handles) {
        TUIObject* whole = nullptr;
        for (TUIObject* object = document.FindObject(handle); object; object = object->FParent)
            whole = handles.contains(object->FHandle) ? object : whole;
        if (whole && !document.IsInUserPart(*whole))
            moved.emplace(whole->FHandle, whole);
    }
    std::vector<TUIObject*> inOrder;
    std::ranges::copy(moved | std::views::values, std::back_inserter(inOrder));
    return inOrder;
}

void DropFormerCopies(TUIDocument& document) {
    std::unordered_map<std::uint64_t, TUIObject*> released;
    for (int i = 0; i < document.FUserPartStart; ++i)
        ForEach(document.Child(i), [&](TUIObject& object) { released.emplace(object.FUid, &object); });
    Copies former;
    for (int i = document.FUserPartStart; i < document.ChildCount(); ++i)
        ForEach(document.Child(i), [&](TUIObject& own) {
            const auto other = released.find(own.FUid);
            if (other == released.end())
                return;
            const unsigned moves = CountMoves(own), otherMoves = CountMoves(*other->second);
            if (moves == otherMoves) // the user has copied a file
                return;
            auto [left, moved] = std::pair(&own, other->second);
            if (moves > otherMoves)
                std::swap(left, moved);
            const std::size_t content = ContentOf(*moved);
            if (left->FFormerContent == content)
                TUIProxy(*left).WriteTo(*moved); // another window has changed it there
            else if (ContentOf(*left) != content)
                return;
            former.insert(left);
        });
    if (!former.empty())
        Drop(document, former);
    ForEach(document, [](TUIObject& object) { object.FFormerContent = 0; });
}

std::wstring UidWithMoves(const TUIObject& object, unsigned moves) {
    return UidText(object.FUid) + (moves > 0 ? L'.' + std::to_wstring(moves) : L"") +
           (object.FFormerContent != 0 ? L'+' + UidText(object.FFormerContent) : L"");
}

void LoadUid(const TKMLFeature& feature, TUIObject& object) {
    object.FUid = UidOf(feature);
    object.FMoves = MovesOf(feature);
    const std::size_t plus = feature.uid.find(L'+');
    object.FFormerContent = plus != feature.uid.npos ? std::wcstoull(&feature.uid[plus + 1], nullptr, 16) : 0;
}

} // namespace LumoLayer
