#pragma once

#include "plugins/layers/api/JQMain.h"
#include "plugins/layers/api/JQMapWork.h"
#include "plugins/layers/document/TUIGroup.h"
#include "plugins/layers/document/TUIMapObject.h"
#include "plugins/layers/document/WebPictures.h"
#include "plugins/layers/kml/TKMLParser.h"

#include <unordered_set>

namespace LumoLayer {

struct TLayerFile;
class LongWork;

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
    std::vector<TUIGroup*> FGroups;
    /// Of the save that runs: the first object of each look, whose style the others share.
    std::unordered_set<const TUIObject*, TLookHash, THasSameLook> FLooks;
};

/// The layers of one city. First come those of the release, then from FUserPartStart on the user's own, each part with
/// a file of its own.
///
/// A reload handles messages while it waits for the web. The city may be closed meanwhile: hold the document by a
/// shared pointer, and call Close before letting go.
class TUIDocument : public TObjectRegister, public TUIFolder, public std::enable_shared_from_this<TUIDocument> {
public:
    explicit TUIDocument(TDocumentSurroundings surroundings);
    ~TUIDocument() override;

    /// Takes everything off the map for good, and ends a reload.
    void Close();
    bool IsClosed() const { return FClosed; }

    enum class OpenResult { Done = 0, OtherCity = 1, Unreadable = 2, NoConnection = 3, Stopped = 4, NoRoom = 5 };

    /// Whether it takes longer than a moment to read that file.
    bool IsLarge(const std::wstring& location) const;
    // The objects are not on the map yet.
    OpenResult LoadReleasePart(const std::wstring& fileName, bool distrustIndices);
    OpenResult AppendUserPart(const std::wstring& fileName);
    /// Shows all that is in these folders and objects on the map, while the user works on. False when he has stopped
    /// it, or the city has closed.
    bool ShowAll();
    // The tree has let go of the objects before.
    void RemoveUserPart();
    void RemoveBothParts();
    /// -1 or 0: all is the user's.
    bool IsInUserPart(const TUIObject& object) const;

    // Each replaces the file in one step; false leaves it as it was. What takes longer than a moment shows its progress
    // meanwhile, and the user may stop it and go on with his work.
    bool SaveReleasePart(const std::wstring& fileName);
    bool SaveUserPart(const std::wstring& fileName);
    // As the parts are now, for a KML file.
    TKMLDraft DraftReleasePart();
    TKMLDraft DraftUserPart();
    /// Tells the user when the file can't be written. The object may be gone afterwards.
    bool SaveObject(const std::wstring& fileName, const TUIObject& object);

    struct Opened {
        OpenResult result = OpenResult::Done;
        std::wstring mapName;
        /// Null when nothing was added.
        TUIObject* first = nullptr;
        /// What the file holds and layers can't show; mostly empty.
        std::wstring omitted;

        /// Whether nothing was added, and the user doesn't know why.
        bool HasFailed() const;
        /// For him then.
        std::wstring Complaint() const;
    };
    /// The caller has the map drawn.
    Opened OpenFile(const std::wstring& fileName, bool readOnly, const std::function<void(TUIObject&)>& onAdded);

    /// Puts a backup in the place of the user's part, or changes nothing when it can't be read or is another city's.
    /// Hears of each top-level object that is about to go; the new ones are not on the map yet.
    Opened RestoreUserPart(const std::wstring& fileName, const std::function<void(TUIObject&)>& onRemove);

    /// The notes of an older version, as points.
    TUIFolder& AddMapNotesFolder(const std::wstring& notesFile, const TPicture& picture,
                                 const std::wstring& iconFileName, const std::wstring& iconFolder);

    /// The layer object that was last asked for its text; asking forgets it.
    TUILayerObject* TakeIdentifiedObject();
    /// Null for a number that no object has.
    TUIObject* FindObject(ULONG handle);

    /// Handles messages; the group, and the document's content, may be gone afterwards.
    void ReloadGroup(const std::wstring& source, TUIGroup& group);
    void StartGroupTimers();
    /// No group changes until the next start, not even one that is being read.
    void PauseGroupTimers();
    /// Whether a group is being read, and no other can be.
    bool IsReloading() const { return FReloading != 0; }
    /// Whether a file is being opened, which would have to wait for whatever waits for the web meanwhile.
    bool IsOpening() const { return FFilesInWork > 0; }
    /// The group won't take what is being read for it.
    void StopReload(const TUIGroup& group);

    /// The user has changed what is to be saved.
    void Changed();

    /// With the main one's settings and the folder in use. It is the borrower's alone while he holds it, and forgets
    /// then what it has read.
    std::shared_ptr<TKMLParser> LendParser();
    /// Relative names start there, for parsers that are lent from then on. At first it is the main one's.
    void UseFolder(const std::wstring& folder) { FFolder = folder; }

    std::unique_ptr<TUIObject> InsertChild(std::unique_ptr<TUIObject> object, TUIObject& before) override;
    std::unique_ptr<TUIObject> RemoveChild(TUIObject& child) override;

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
    /// Of the user's own layers, by their paths: other ones stand for them.
    std::set<std::wstring> FLostPictures;
    /// Of the layer object that was last asked for its text, or 0.
    ULONG FIdentifiedObject = 0;
    /// From StartGroupTimers on.
    bool FTimersEnabled = false;
    bool FTimersPaused = false;
    /// "LumoLayerSelector": marks the object whose callout is open.
    ComPtr<VeskCore::ISelection> FSelection;

    const TDocumentSurroundings surroundings;
    WebPictures FWebPictures{*this};

protected:
    void ApplyTimeFilter() override;

    int FUserPartStart = -1;

private:
    /// `isWanted` ends a reading that waits for the web.
    OpenResult Read(const std::shared_ptr<TKMLParser>& parser, const std::wstring& location, LongWork& work,
                    const std::function<bool()>& isWanted, std::optional<TLayerFile>& file);

    std::wstring IssueDateText() const;

    struct Part {
        OpenResult result = OpenResult::Unreadable;
        /// How many of the last children have come from it. After a failure they are not all.
        int count = 0;
    };
    /// Appends the objects of one of the document's own files, unless its hearer refuses it. The text is for the user.
    Part AppendPart(const std::wstring& fileName, const std::wstring& text,
                    const std::function<bool(const TKMLDocument&)>& onRead);
    void TakeOwnValues(const TLayerFile& file);

    /// Makes a Root that describes the objects.
    using Description = std::function<void(TKMLParser& parser)>;
    enum class SaveOutcome { Done, Failed, Stopped };
    SaveOutcome Save(const std::wstring& fileName, const Description& describe);
    TKMLDraft Draft(const Description& describe);
    void Describe(TKMLParser& parser, const std::vector<TUIObject*>& objects,
                  const std::function<void(TKMLDocument&)>& complete);
    void DescribePart(TKMLParser& parser, int first, int last, const std::wstring& issueDate);
    void DescribeReleasePart(TKMLParser& parser);
    void DescribeUserPart(TKMLParser& parser);

    struct Made {
        std::vector<ULONG> handles;
        /// Else there are only the first ones, or none when the work has ended meanwhile.
        bool isWhole = true;
    };
    Made MakeObjects(const TLayerFile& file, bool readOnly, LongWork& work);
    /// Of these objects, and of those in them, how many the map doesn't reach.
    unsigned CountOutside(const std::vector<ULONG>& handles);
    /// False, with none of them left, when the work has ended meanwhile.
    bool Show(const std::vector<ULONG>& handles, LongWork& work);

    /// Throws when that has become unwanted meanwhile.
    bool ReplaceContent(TUIGroup& group, const TLayerFile& file, LongWork& work);

    struct Lendable {
        std::shared_ptr<TKMLParser> parser;
        std::weak_ptr<TKMLParser> lent;
    };
    std::vector<Lendable> FParsers;
    std::wstring FFolder;
    /// For what is saved while the user goes on. To make one, with its temporary folders, takes longer than a frame.
    const std::shared_ptr<TKMLParser> FDraftParser = std::make_shared<TKMLParser>();
    int FFilesInWork = 0;
    /// The handle of the one that is being read, or 0.
    ULONG FReloading = 0;
    std::shared_ptr<TKMLParser> FReloadParser;
    bool FClosed = false;
};

} // namespace LumoLayer
