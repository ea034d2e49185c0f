#pragma once

#include "plugins/layers/api/JQMain.h"
#include "plugins/layers/api/JQMapWork.h"
#include "plugins/layers/document/GroupReloads.h"
#include "plugins/layers/document/ParserPool.h"
#include "plugins/layers/document/TUIGroup.h"
#include "plugins/layers/document/TUIMapObject.h"
#include "plugins/layers/document/WebPictures.h"

#include <unordered_set>

namespace LumoLayer {

/// What the document needs of its surroundings.
struct TDocumentSurroundings {
    TJQBaseView& view;
    TJQMap& map;
    std::shared_ptr<TKMLParser> parser;
    std::wstring cityName;
    /// "defpin.png".
    TPicture defaultIcon;
    /// In the legend.
    TPicture documentIcon;
    /// A built-in picture of the tree, by its number.
    std::function<TPicture(int)> getIcon;
    /// Has the tabs of the marked buildings.
    ComPtr<TJQMapInfoController> infoController;
    std::function<void(TUIGroup&)> onGroupReloaded;
    /// An object has changed by itself, and is called or looks otherwise in the tree.
    std::function<void(TUIObject&)> onRowChanged = [](TUIObject&) {};
    /// The legend switches a layer on or off.
    std::function<void()> onSwitched = [] {};
    /// The user has changed what is to be saved.
    std::function<void()> onChanged = [] {};
};

struct TLookHash {
    std::size_t operator()(const TUIObject* object) const { return object->LookHash(); }
};
struct THasSameLook {
    bool operator()(const TUIObject* one, const TUIObject* other) const {
        return one == other || (one->FKind == other->FKind && one->LooksLike(*other));
    }
};

/// What the objects of a document tell it at their beginning and end. It outlives them.
struct TObjectRegister {
    ULONG FLastHandle = 0;
    /// Another one after each change, and each save that begins or ends.
    std::uint64_t FVersion = 0;
    std::unordered_map<ULONG, TUIObject*> FObjects;
    /// Of the save that runs: the first object of each look, whose style the others share.
    std::unordered_set<const TUIObject*, TLookHash, THasSameLook> FLooks;
};

/// The layers of one city, as a tree. First come those of the release, then from FUserPartStart on the user's own, each
/// part with a file of its own. See LayerReader and LayerWriter.
///
/// Whoever waits for the web handles messages, and the city may be closed meanwhile: hold the document by a shared
/// pointer, and call Close before letting go.
class TUIDocument : public TObjectRegister, public TUIFolder, public std::enable_shared_from_this<TUIDocument> {
public:
    explicit TUIDocument(TDocumentSurroundings surroundings);
    ~TUIDocument() override;

    /// Takes everything off the map for good, and ends a reload.
    void Close();
    bool IsClosed() const { return FClosed; }

    // The tree has let go of the objects before.
    void RemoveBothParts();
    void RemoveObjects(const std::unordered_set<ULONG>& handles);
    /// -1 or 0: all is the user's.
    bool IsInUserPart(const TUIObject& object) const;

    /// The layer object that was last asked for its text; asking forgets it.
    TUILayerObject* TakeIdentifiedObject();
    /// Null for a number that no object has.
    TUIObject* FindObject(ULONG handle);

    /// Whether objects of a file are being made, groups among them.
    bool IsOpening() const { return FFilesInWork > 0; }

    /// The user has changed what is to be saved.
    void Changed();

    void InsertChildren(TChildren::Objects objects, const TUIObject* before) override;
    TChildren::Objects RemoveChildren(std::span<TUIObject* const> children) override;

    int FUserPartStart = -1;
    /// The handles of what the user has moved from his part to the release's since the start.
    std::vector<ULONG> FMovedToRelease;
    int FFilesInWork = 0;  ///< that are being opened
    int FGroupsInWork = 0; ///< whose new content is being made
    /// While the user edits an object, clicks on marks are his tool's.
    bool FEditing = false;
    /// Shows what overlaps the span of FBegin and FEnd.
    bool FRangeFilter = false;
    /// Shows what is on now.
    bool FNowFilter = false;
    /// The moment that "now" means; each drawing renews it.
    DATE FNow = 0;
    /// The numbers of buildings in files may be those of another issue of the city.
    bool FDistrustIndices = true;
    /// Of the layer object that was last asked for its text, or 0.
    ULONG FIdentifiedObject = 0;
    /// "LumoLayerSelector": marks the object whose callout is open.
    ComPtr<VeskCore::ISelection> FSelection;

    const TDocumentSurroundings surroundings;
    ParserPool FParsers{surroundings.parser};
    WebPictures FWebPictures{*this};
    GroupReloads FReloads{*this};

protected:
    void ApplyTimeFilter() override;

private:
    bool FClosed = false;
};

} // namespace LumoLayer
