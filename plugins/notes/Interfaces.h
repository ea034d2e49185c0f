#pragma once

#include "api/idl/Directory.h"
#include "platform/objects/ComPtr.h"

#include <string>
#include <vector>

// What the parts of the plug-in ask of its core (CommunicationManager). A row is an organisation's index in the table
// of the open city; a tag is that of a category (Categories::Tag).

namespace LumoNotes {

class CollectionElement;
class ISearchAndImageManager;

/// For the quick filters. The match functions give 0 when the row passes, else the number of rows to the next one that
/// has a note; -1 when there is none.
class ICategoryMatcher {
public:
    virtual void SetCategoryTag(const std::wstring& tag) = 0;
    virtual int MatchCategory(int row) const = 0;

protected:
    ~ICategoryMatcher() = default;
};

class IInfoMatcher {
public:
    virtual void SetText(const std::wstring& text) = 0;
    virtual int MatchText(int row) const = 0;

protected:
    ~IInfoMatcher() = default;
};

/// For the cards of organisations.
class INodeDisplayer {
public:
    virtual void FillCardMenu(VeskCore::IMenu* menu, VeskCore::IStdDirectoryCellInfo* card) = 0;
    virtual ComPtr<VeskCore::IRasterSet> GetCardImages() const = 0;
    virtual std::wstring GetNoteHtml(int row, VeskCore::CellAdditionalContentType type) const = 0;
    virtual std::wstring GetCategoryIconsHtml(int row) const = 0;
    /// False when the tag is none of a category.
    virtual bool SearchByCategory(const std::wstring& tag) = 0;
    /// From the first of these calls to the second the card is shown, in the list or pinned to the map.
    virtual void ShowOrgInBlocks(VeskCore::IDataRow* organisation, VeskCore::IStdDirectoryCellInfo* card) = 0;
    virtual void HideOrgFromBlocks(VeskCore::IDataRow* organisation, VeskCore::IStdDirectoryCellInfo* card) = 0;

protected:
    ~INodeDisplayer() = default;
};

class IDirectoryInterface : public ICategoryMatcher, public IInfoMatcher, public INodeDisplayer {
protected:
    ~IDirectoryInterface() = default;
};

/// Takes the commands of a card's menu.
class IOnButtonClick {
public:
    virtual void OnButtonClick(const std::wstring& command) = 0;

protected:
    ~IOnButtonClick() = default;
};

class ILayerBlockManager {
public:
    virtual bool IsOrgInBlock(const std::wstring& blockTag, int row) const = 0;

protected:
    ~ILayerBlockManager() = default;
};

/// For the dialog of settings. The numbers are those of notes. Failures are exceptions derived from tstd::uexception,
/// whose text is for the user.
class IOptionsWork {
public:
    virtual int ExportNotes(const std::wstring& path) = 0;
    virtual int ImportNotesReplacing(const std::wstring& path) = 0;
    virtual int ImportNotesKeeping(const std::wstring& path) = 0;
    virtual ISearchAndImageManager& GetCategories() = 0;
    virtual void SetCategoryNames(const std::vector<std::wstring>& names) = 0;
    virtual bool HasNotes() const = 0;
    virtual int DeleteAllNotes() = 0;
    virtual std::vector<CollectionElement> ReadNotesFile(const std::wstring& path) const = 0;
    /// Whether none of these differs from the note that its organisation has.
    virtual bool HasNoConflicts(const std::vector<CollectionElement>& notes) const = 0;
    virtual std::wstring GetCityName() const = 0;

protected:
    ~IOptionsWork() = default;
};

} // namespace LumoNotes
