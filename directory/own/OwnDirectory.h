#pragma once

#include "api/util/commands/Commands.h"
#include "directory/DirectoryCollection.h"
#include "directory/IDirectoryInternal.h"
#include "directory/cells/TemplateCell.h"

#include <array>

class BaseViewThreadContext;

/// What the program's own directories share: the page's button, the controllers that plug-ins register, and the cards
/// that generators put round the results. A derived class adds Search, and its state if it has one.
class OwnDirectory : public Object<Private::IDirectoryInternal, VeskUtil::ControlAppearanceImpl,
                                   VeskCore::IControlPlacement, VeskCore::IStdDirectoryCustomControllerContainer> {
public:
    struct Page {
        const wchar_t* tag;
        const wchar_t* placementCode;
        UINT caption;
        UINT description;
        /// The icon's picture resources, small and large.
        std::array<int, 2> icon;
        /// The strings for one, two and five results.
        std::array<UINT, 3> countedAs;
    };

    // These throw after Close, so that a cell which a plug-in still holds never reaches a view that is gone.

    BaseViewThreadContext& GetContext() const;
    City& GetCity() const;

    /// The registered controllers that have this interface, in the order of their registering.
    template <class Interface>
    std::vector<ComPtr<Interface>> GetControllers() const {
        std::vector<ComPtr<Interface>> found;
        for (const ComPtr<IUnknown>& controller : m_controllers)
            if (auto wanted = controller.As<Interface>())
                found.push_back(std::move(wanted));
        return found;
    }

    /// The generators' cards for `count` results. A generator that fails is passed over.
    CellControllers MakeLeadingCards(const ComPtr<VeskCore::ICriteriaSet>& criteria, int count) const;
    CellControllers MakeTrailingCards(const ComPtr<VeskCore::ICriteriaSet>& criteria, int count) const;

    /// The card of a search that has found nothing, which tells what was sought.
    ComPtr<VeskCore::IDirectoryViewCellController> MakeNoResultsCell(const std::wstring& templateName,
                                                                     LinkHandler onLink = {}) const;

    /// Opens a search's only card, if it can expand, with the view's marks for a card that opens by itself.
    void ExpandLoneCell(const ComPtr<VeskCore::IDirectoryViewCellController>& cell) const;

    int GetMinWidth() override { return 0; }
    void RestoreState(const Variant&) override {}
    void ResetState() override {}
    Variant GetState() override { return {}; }
    std::wstring FormatResultCount(int count) override;
    /// Lets go of the context and the controllers. An override calls it last.
    void Close() override;

    HRESULT get_Icon(IUnknown** icon) override;
    HRESULT get_PlacementCode(BSTR* code) override;
    HRESULT RegisterController(IUnknown* controller) override;
    HRESULT UnregisterController(IUnknown* controller) override;

protected:
    OwnDirectory(BaseViewThreadContext& context, const Page& page);

    /// Whether the directory has a use for the object. Every directory has for a card generator.
    virtual bool IsController(const ComPtr<IUnknown>& object) const;

private:
    BaseViewThreadContext* m_context;
    Page m_page;
    ComPtr<IUnknown> m_icon;
    std::vector<ComPtr<IUnknown>> m_controllers;
};

/// Hands out the cells in their order, and keeps none that it has handed out.
ComPtr<VeskCore::IDirectorySearchCursor> CreateCellCursor(CellControllers cells);

/// Whether the criteria hold a true "vesk_initial" and nothing else.
bool IsInitialSearch(const ComPtr<VeskCore::ICriteriaSet>& criteria);
