#include "plugins/layers/document/Counted.h"
#include "plugins/layers/document/LayerFile.h"
#include "plugins/layers/document/TUIDocument.h"
#include "plugins/layers/forms/LongWork.h"
#include "plugins/layers/http/Hosts.h"

// How objects come to the map, and the content of groups in the place of the former.

namespace LumoLayer {
namespace {

/// Where the content of a group is made, while the map still shows the former. Its shapes are on no layer yet.
class NewContent : public TUIFolder {
public:
    explicit NewContent(TUIGroup& group) : TUIFolder(group.FDocument) {
        static_cast<TFolderValues&>(*this) = group;
        FHideLabel = group.FHideLabel;
        FParent = &group;
    }
};

struct Listed {
    std::vector<ULONG> others;
    std::vector<ULONG> shapes;
};

/// Shapes apart from what the map has to be drawn anew for, which takes long once there are many shapes.
void List(const TUIObject& object, Listed& listed) {
    const bool isShape = !object.IsFolder() && !static_cast<const TUIMapObject&>(object).FByAddress;
    (isShape ? listed.shapes : listed.others).push_back(object.FHandle);
    const auto* const folder = dynamic_cast<const TUIFolder*>(&object);
    for (int i = 0; folder && i < folder->ChildCount(); ++i)
        List(folder->Child(i), listed);
}

unsigned CountOutsideIn(const TUIObject& object) {
    const auto* const folder = dynamic_cast<const TUIFolder*>(&object);
    unsigned count = !folder && static_cast<const TUIMapObject&>(object).FOutsideMap;
    for (int i = 0; folder && i < folder->ChildCount(); ++i)
        count += CountOutsideIn(folder->Child(i));
    return count;
}

} // namespace

bool TUIDocument::ShowAll() {
    LongWork work(surroundings.view.GetHandle(), L"Слои загружаются…", [&] { return !FClosed; });
    UpdatePresentation();
    std::vector<ULONG> handles;
    std::ranges::transform(FChildren, std::back_inserter(handles), [](const auto& child) { return child->FHandle; });
    const bool isShown = Show(handles, work);
    if (isShown && !handles.empty())
        surroundings.map.Invalidate(true); // it may have been drawn meanwhile
    return isShown;
}

unsigned TUIDocument::CountOutside(const std::vector<ULONG>& handles) {
    unsigned count = 0;
    for (const ULONG handle : handles)
        if (const TUIObject* object = FindObject(handle))
            count += CountOutsideIn(*object);
    return count;
}

bool TUIDocument::Show(const std::vector<ULONG>& handles, LongWork& work) {
    Listed listed;
    for (const ULONG handle : handles)
        List(*FindObject(handle), listed);
    std::vector<ULONG>& all = listed.others;
    all.insert(all.end(), listed.shapes.begin(), listed.shapes.end());
    for (std::size_t done = 0; done < all.size() && !work.HasEnded(); ++done) {
        if (TUIObject* object = FindObject(all[done]))
            object->UpdatePresentation();
        work.GoOn(done, all.size());
    }
    if (!work.HasEnded())
        return true;
    const std::unordered_set<ULONG> unwanted(handles.begin(), handles.end());
    const auto stays = [&](const auto& child) { return !unwanted.contains(child->FHandle); };
    const auto firstToGo = std::stable_partition(FChildren.begin(), FChildren.end(), stays);
    DestroyChildren(static_cast<int>(firstToGo - FChildren.begin()), ChildCount());
    FUserPartStart = std::min(FUserPartStart, ChildCount());
    Changed();
    return false;
}

// Groups

void TUIDocument::ReloadGroup(const std::wstring& source, TUIGroup& group) {
    if (IsReloading())
        return;
    const ULONG handle = FReloading = group.FHandle;
    bool isLoaded = false;
    ApiCall([&] {
        FReloadParser = LendParser();
        FReloadParser->isReload = true;
        FReloadParser->groupFolder = group.PictureFolder();
        FReloadParser->FileManager().trustedHost = group.FForeignSource ? "" : HostOf(source);
        const auto isWanted = [&] { return FindObject(handle) && !FTimersPaused; };
        LongWork work(nullptr, L"", isWanted);
        std::optional<TLayerFile> file;
        Read(FReloadParser, source, work, isWanted, file);
        if (!file || (!file->document && file->features.empty()))
            return;
        FWebPictures.Renew(file->WebIcons());
        isLoaded = isWanted() && ReplaceContent(group, *file, work);
    });
    FReloading = 0;
    FReloadParser = nullptr;
    if (FindObject(handle) && !FTimersPaused)
        group.ShowResult(isLoaded);
}

bool TUIDocument::ReplaceContent(TUIGroup& group, const TLayerFile& file, LongWork& work) {
    const auto goOn = [&] {
        if (!work.GoOn(0, 0))
            throw std::runtime_error("the group has gone, or must stay as it is");
    };
    const Counted inWork(FFilesInWork); // pictures that come must not bring it to the map
    NewContent made(group);
    file.parser->onObject = goOn;
    for (TKMLFeature* feature : file.features)
        made.CreateChildFromKML(file.document, *file.parser, group.FReadOnly, nullptr, *feature);
    file.parser->onObject = nullptr;
    Listed listed;
    for (int i = 0; i < made.ChildCount(); ++i)
        List(made.Child(i), listed);
    for (const ULONG shape : listed.shapes) {
        FindObject(shape)->UpdatePresentation();
        goOn();
    }

    std::vector<std::unique_ptr<TUIObject>> old = group.Exchange(made);
    for (const ULONG other : listed.others)
        FindObject(other)->UpdatePresentation();
    for (const ULONG shape : listed.shapes)
        static_cast<TUILayerObject*>(FindObject(shape))->JoinLayer();
    Fire(surroundings.onGroupReloaded, group);
    while (!old.empty() && work.GoOn(0, 0))
        old.pop_back();
    return true;
}

void TUIDocument::StopReload(const TUIGroup& group) {
    if (FReloading == group.FHandle)
        FReloadParser->FileManager().Abort();
}

void TUIDocument::StartGroupTimers() {
    FTimersEnabled = true;
    FTimersPaused = false;
    for (TUIGroup* group : FGroups)
        group->StartTimers();
}

void TUIDocument::PauseGroupTimers() {
    FTimersPaused = true;
    for (TUIGroup* group : FGroups)
        group->PauseTimer();
}

} // namespace LumoLayer
