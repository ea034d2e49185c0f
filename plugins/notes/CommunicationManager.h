#pragma once

#include "plugins/notes/Interfaces.h"
#include "plugins/notes/cards/CardCommandGroup.h"
#include "plugins/notes/map/NodesInfoBlock.h"
#include "plugins/notes/model/Categories.h"
#include "plugins/notes/model/NotesCollection.h"
#include "plugins/notes/search/SearchControls.h"
#include "plugins/shared/saving/AutoSaver.h"

#include <memory>

namespace LumoNotes {

/// The core of the plug-in: what it does for one open city, from its start to its end.
///
/// The host keeps the plug-in's cards, filters and search group for longer, so they hold the core by weak references.
class CommunicationManager final : public IDirectoryInterface,
                                   public IOnButtonClick,
                                   public ILayerBlockManager,
                                   public IOptionsWork,
                                   public std::enable_shared_from_this<CommunicationManager> {
public:
    explicit CommunicationManager(VeskCore::IBaseViewThread* view) : m_view(view) {}

    /// Loads the notes and registers all parts with the host. Throws _com_error when the host refuses something.
    void Start();
    /// Saves the notes and takes back what Start has registered; also after a failed start, when it saves nothing.
    void Stop();

    // For cards: cards/CardNotes.cpp
    void FillCardMenu(VeskCore::IMenu* menu, VeskCore::IStdDirectoryCellInfo* card) override;
    ComPtr<VeskCore::IRasterSet> GetCardImages() const override;
    std::wstring GetNoteHtml(int row, VeskCore::CellAdditionalContentType type) const override;
    std::wstring GetCategoryIconsHtml(int row) const override;
    void OnButtonClick(const std::wstring& command) override;

    // For searches: search/NotesSearch.cpp
    void SetCategoryTag(const std::wstring& tag) override;
    int MatchCategory(int row) const override;
    void SetText(const std::wstring& text) override;
    int MatchText(int row) const override;
    bool SearchByCategory(const std::wstring& tag) override;

    // For the map: map/CategoryBlocks.cpp
    void ShowOrgInBlocks(VeskCore::IDataRow* organisation, VeskCore::IStdDirectoryCellInfo* card) override;
    void HideOrgFromBlocks(VeskCore::IDataRow* organisation, VeskCore::IStdDirectoryCellInfo* card) override;
    bool IsOrgInBlock(const std::wstring& blockTag, int row) const override;

    // For the dialog of settings: model/NotesFiles.cpp
    int ExportNotes(const std::wstring& path) override;
    int ImportNotesReplacing(const std::wstring& path) override;
    int ImportNotesKeeping(const std::wstring& path) override;
    ISearchAndImageManager& GetCategories() override { return m_categories; }
    void SetCategoryNames(const std::vector<std::wstring>& names) override;
    bool HasNotes() const override { return m_notes.Count() != 0; }
    int DeleteAllNotes() override;
    std::vector<CollectionElement> ReadNotesFile(const std::wstring& path) const override;
    bool HasNoConflicts(const std::vector<CollectionElement>& notes) const override;
    std::wstring GetCityName() const override;

private:
    enum class ImportMode {
        KeepExistingNotes,   ///< adds notes to organisations that have none
        ReplaceExistingNotes ///< takes the category names, and the file's notes win
    };

    /// From then on the notes are saved as they change.
    void LoadNotes();
    /// Throws a loadException, and then has changed nothing.
    int LoadNotesFile(const std::wstring& path, ImportMode mode);
    void ShowCategoryNames();

    void CreateNotesSearchGroup();
    void CreateNotesSearchControls(const ComPtr<VeskCore::IControlSet>& group);
    /// After a change of many notes: brings the map's marks and the cards in step, and searches again unless another
    /// directory than that of the organisations is shown.
    void RerunCurrentSearch();

    using Cards = std::vector<ComPtr<VeskCore::IStdDirectoryCellInfo>>;

    /// An organisation whose cards are shown. Only these mark the map.
    struct ListedOrg {
        ComPtr<VeskCore::IDataRow> row;
        Cards cards;
        std::set<int> markedCategories;
    };

    /// These two may be called in turns. The blocks keep their marks, and get the categories' present names.
    void RegisterBlocks();
    void UnregisterBlocks();
    void CreateBlocks();

    /// Marks the organisation's buildings in the block of one category, or takes its marks away.
    void UpdateBlockForOrg(const CollectionElement& note, int category, bool remove);
    void HideOrgByStableId(int id);
    /// Brings all marks in step with the notes.
    void UpdateBlocks();

    /// Has the content of those made anew that are still shown.
    static void UpdateCards(Cards cards);

    ListedOrg* FindListedOrg(int stableId);
    void UpdateMarks(ListedOrg& listed, const std::function<bool(int category)>& isMarked);
    void SetMark(ListedOrg& listed, int category, bool marked);

    void RegisterDirectoryController();
    void UnregisterDirectoryController();
    void EditNoteText(int row, CollectionElement note);
    void StoreNote(int row, CollectionElement note);

    bool m_isStarted = false;
    ComPtr<VeskCore::IBaseViewThread> m_view;
    ComPtr<VeskCore::IStableTable> m_organisations;
    NotesCollection m_notes;
    Categories m_categories;
    std::unique_ptr<AutoSaver> m_saver;

    CardCommandGroup m_commands;
    /// The card whose menu was filled last.
    ComPtr<VeskCore::IStdDirectoryCellInfo> m_currentCard;
    ComPtr<IUnknown> m_directoryController;

    ComPtr<ICategoriesSupporter> m_categorySearch;
    int m_soughtCategory = -1;
    std::wstring m_soughtText;

    std::vector<ComPtr<INodeLayerBlock>> m_blocks;
    std::map<int, ListedOrg> m_listedOrgs;
};

} // namespace LumoNotes
