#pragma once

#include "directory/own/OwnDirectory.h"
#include "platform/objects/ExtendedObject.h"

#include <memory>
#include <string>

class BranchCallouts;
class OrgCardHtmlGenerator;
class StartThemes;
class OrgSearchResult;

/// Lets other windows show the pictures of the organisations' cards.
struct IDirectoryImages : IUnknown {
    static constexpr IID kIid{0x7C1D52E4, 0x0B6A, 0x4E83, {0x9D, 0x35, 0xA4, 0x1F, 0x68, 0xC2, 0x5E, 0x90}};

    virtual ComPtr<VeskCore::IRasterSet> GetImages() = 0;
};

/// The directory of organisations of one view: it answers searches with cards, follows their links, and keeps the map
/// in step with the result that is shown. README.md tells how its parts fit. For the UI thread.
class DirectoryOrg final : public ExtendedObject<OwnDirectory, IDirectoryImages> {
public:
    class CellCtl;
    class CellCtlAdvert;
    class CellCtlRubs;
    class CellCtlStartThemeFooter;
    class CellCtlStartThemeHeader;
    class CurrentState;
    class FilterManager;
    class MapInfoController;
    class PaymentType;

    explicit DirectoryOrg(BaseViewThreadContext& context);

    ComPtr<VeskCore::IDirectorySearchCursor> Search(const ComPtr<VeskCore::ICriteriaSet>& criteria) override;
    void RestoreState(const Variant& state) override;
    void ResetState() override;
    Variant GetState() override;
    void Close() override;

    /// The files of "Directory/Org/", the icons that contacts and hours name, and those of the payment types.
    ComPtr<VeskCore::IRasterSet> GetImages() override;

    /// Does what a link of a card asks for. False for one that is none of the directory's.
    bool HandleLink(std::wstring_view link);

    /// Cells tell these of their result. The map follows if that is the one which it shows.
    void OnOpenCardsChanged(const OrgSearchResult& result);
    /// The pages then count their cards anew.
    void OnFiltersApplied(const OrgSearchResult& result);

    // These throw after Close.

    BranchCallouts& GetBranchCallouts();
    CurrentState& GetCurrentState();
    OrgCardHtmlGenerator& GetCardGenerator();
    PaymentType& GetPaymentType();
    StartThemes& GetStartThemes();

private:
    struct Parts;

    ~DirectoryOrg() override;

    bool IsController(const ComPtr<IUnknown>& object) const override;
    Parts& GetParts();
    ComPtr<VeskCore::IDirectorySearchCursor> CreateCursor(const ComPtr<VeskCore::ICriteriaSet>& criteria);
    void Show(std::shared_ptr<const OrgSearchResult> result, bool mayMoveMap);

    std::unique_ptr<Parts> m_parts;
    std::shared_ptr<const OrgSearchResult> m_shown;
};

ComPtr<Private::IDirectoryInternal> CreateDirectoryOrg(BaseViewThreadContext& context);

/// The view's own; null while it has none.
ComPtr<DirectoryOrg> GetDirectoryOrg(BaseViewThreadContext& context);
