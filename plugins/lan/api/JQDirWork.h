#pragma once

#include "api/idl/Criteria.h"
#include "api/idl/Database.h"
#include "api/idl/Directory.h"
#include "api/idl/Rasters.h"
#include "api/idl/ToolTips.h"
#include "plugins/lan/api/JQRibbon.h"

// The pages of the side column, and what stands behind their cells. Where an event has the name of a call of the
// program's, `controller->OnClick` is the event.

namespace LumoLan {

class TJQCustomPageCollection : public TJQWrapper {
public:
    explicit TJQCustomPageCollection(ComPtr<VeskCore::ICustomPageCollection> pages) : Collection(std::move(pages)) {}
    ComPtr<IUnknown> GetUnk() const override { return Collection; }

    ComPtr<VeskCore::ICustomPage> FindPage(std::wstring_view tag) const;
    ComPtr<VeskCore::ICustomPage> ActivePage() const;
    void SetActivePage(VeskCore::ICustomPage* page);
    void Append(VeskCore::ICustomPage* page);
    void Remove(VeskCore::ICustomPage* page);

    const ComPtr<VeskCore::ICustomPageCollection> Collection;
};

class TJQDirectoryCollection : public TJQWrapper {
public:
    explicit TJQDirectoryCollection(ComPtr<VeskCore::IDirectoryCollection> pages) : Collection(std::move(pages)) {}
    ComPtr<IUnknown> GetUnk() const override { return Collection; }

    ComPtr<VeskCore::IDirectory> FindDirectory(std::wstring_view tag) const;
    ComPtr<VeskCore::IDirectory> ActiveDirectory() const;
    void SetActiveDirectory(VeskCore::IDirectory* directory);
    void Append(VeskCore::IDirectory* directory);
    void Remove(VeskCore::IDirectory* directory);

    /// Searches all directories. The description is criteria XML.
    void Search(VeskCore::ICriteriaSet* criteria, std::wstring_view queryCaption, std::wstring_view queryDescription);
    ComPtr<VeskCore::ICriteriaSet> SearchCriteria() const;
    std::wstring SearchCaption() const;
    std::wstring SearchDescription() const;

    const ComPtr<VeskCore::IDirectoryCollection> Collection;
};

class TJQDirectoryCellController;

struct TJQDirectoryCellEvents {
    template <class... Parameters>
    using Event = std::function<void(TJQDirectoryCellController&, Parameters...)>;

    Event<VeskCore::IDirectoryViewCell*> OnAttach;
    Event<> OnDetach;
    /// Clear `repaint`, which starts as true, to leave the cell as it is drawn.
    Event<bool&> OnExpand;
    Event<bool&> OnCollapse;
    Event<bool&> OnCanPrint;
    Event<std::wstring&> OnMakePrint;
    Event<ComPtr<VeskCore::IRasterSet>&> OnGetPrintImages;
    Event<std::wstring&> OnGetClipboardText;
    Event<std::wstring&> OnGetClipboardHTML;
};

/// The program's calls whose names belong to events here.
class TJQDirectoryCellCalls : public VeskCore::IDirectoryViewCellController {
public:
    HRESULT OnAttach(VeskCore::IDirectoryViewCell* cell) final {
        return ApiCall([&] { Attach(cell); });
    }
    HRESULT OnDetach() final {
        return ApiCall([&] { Detach(); });
    }

protected:
    ~TJQDirectoryCellCalls() = default;
    virtual void Attach(VeskCore::IDirectoryViewCell* cell) = 0;
    virtual void Detach() = 0;
};

class TJQDirectoryCellController
    : public ExtendedObject<TJQImplementor, VeskCore::IDirectoryViewCellControllerProp,
                            VeskCore::IDirectoryClipboardViewCellController,
                            VeskCore::IDirectoryPrintableViewCellController,
                            VeskCore::IDirectoryExpandableViewCellController, TJQDirectoryCellCalls>,
      public TJQDirectoryCellEvents {
public:
    using TJQDirectoryCellEvents::OnAttach;
    using TJQDirectoryCellEvents::OnDetach;

    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;
    void Terminate() override { Cell = nullptr; }

    bool Expanded() const { return m_isExpanded; }
    HRESULT Expand() override;
    HRESULT Collapse() override;
    /// These two do nothing while no cell shows the controller.
    virtual void Repaint();
    void EnsureVisible();

    HRESULT get_Flags(LONG* flags) override;
    HRESULT put_Flags(LONG flags) override;
    HRESULT get_CanExpand(VARIANT_BOOL* canExpand) override;
    HRESULT get_CanCollapse(VARIANT_BOOL* canCollapse) override;
    HRESULT get_CanPrint(VARIANT_BOOL* canPrint) override;
    HRESULT MakePrintContent(BSTR* html) override;
    HRESULT get_PrintImages(VeskCore::IRasterSet** images) override;
    HRESULT MakeClipboardContentText(BSTR* text) override;
    HRESULT MakeClipboardContentHTML(BSTR* html) override;

    /// Null while no cell shows the controller.
    ComPtr<VeskCore::IDirectoryViewCell> Cell;
    bool Expandable = true;
    bool Printable = true;
    /// Of DirectoryViewCellControllerFlag.
    LONG PropFlags = 0;
    /// The plug-in's own.
    void* Link = nullptr;

protected:
    ~TJQDirectoryCellController() override = default;
    bool Offers(const IID& iid) const override;
    void Attach(VeskCore::IDirectoryViewCell* cell) override;
    void Detach() override;

private:
    void SetExpanded(bool isExpanded, const Event<bool&>& event);

    bool m_isExpanded = false;
};

class TJQDirectoryHTMLCellController;

struct TJQDirectoryHTMLCellEvents {
    template <class... Parameters>
    using Event = std::function<void(TJQDirectoryHTMLCellController&, Parameters...)>;

    Event<std::wstring&> OnGetContent;
    Event<ComPtr<VeskCore::IRasterSet>&> OnGetImages;
    Event<const std::wstring& /*elemId*/, bool& /*done*/> OnSetCursor;
    Event<const std::wstring& /*target*/> OnLinkClick;
    Event<const std::wstring& /*elemId*/> OnClick;
    Event<const std::wstring& /*elemId*/, VeskCore::IMenu*> OnFillMenu;
    Event<const std::wstring& /*elemId*/, VeskCore::IHitTestFill*, bool& /*done*/> OnHitTest;
};

/// The program's calls whose names belong to events here.
class TJQDirectoryHTMLCellCalls : public VeskCore::IDirectoryHTMLViewCellController {
public:
    HRESULT OnSetCursor(BSTR elemId, VARIANT_BOOL* done) final { return SetCursor(elemId, done); }
    HRESULT OnClick(BSTR elemId) final { return Click(elemId); }

protected:
    ~TJQDirectoryHTMLCellCalls() = default;
    virtual HRESULT SetCursor(BSTR elemId, VARIANT_BOOL* done) = 0;
    virtual HRESULT Click(BSTR elemId) = 0;
};

class TJQDirectoryHTMLCellController : public ExtendedObject<TJQDirectoryCellController, TJQDirectoryHTMLCellCalls>,
                                       public TJQDirectoryHTMLCellEvents {
public:
    template <class... Parameters>
    using Event = TJQDirectoryHTMLCellEvents::Event<Parameters...>;
    using TJQDirectoryHTMLCellEvents::OnClick;
    using TJQDirectoryHTMLCellEvents::OnSetCursor;

    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;
    void Terminate() override;
    /// The program asks for the content again.
    void Repaint() override;

    HRESULT MakeContent(BSTR* html) override;
    HRESULT get_Images(VeskCore::IRasterSet** images) override;
    HRESULT OnLink(BSTR target) override;
    HRESULT FillContextMenu(BSTR elemId, VeskCore::IMenu* menu) override;
    HRESULT HitTest(BSTR elemId, VeskCore::IHitTestFill* hitTest, VARIANT_BOOL* done) override;

    ComPtr<VeskCore::IDirectoryHTMLViewCell> HCell;

protected:
    ~TJQDirectoryHTMLCellController() override = default;
    void Attach(VeskCore::IDirectoryViewCell* cell) override;
    void Detach() override;
    HRESULT SetCursor(BSTR elemId, VARIANT_BOOL* done) override;
    HRESULT Click(BSTR elemId) override;
};

class TJQDirectorySearchCursor : public ExtendedObject<TJQImplementor, VeskCore::IDirectorySearchCursor> {
public:
    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;

    HRESULT Next(VeskCore::IDirectoryViewCellController** controller) override;

    /// No controller ends the results.
    std::function<void(TJQDirectorySearchCursor&, ComPtr<VeskCore::IDirectoryViewCellController>&)> OnNext;

protected:
    ~TJQDirectorySearchCursor() override = default;
};

class TJQDirectoryCustom;

struct TJQDirectorySettings {
    bool Removable = true;
    LONG MinWidth = 250;

    std::function<void(TJQDirectoryCustom&, ComPtr<VeskCore::IDirectoryViewCellFactory>&)> OnGetFactory;
    /// No cursor means no results.
    std::function<void(TJQDirectoryCustom&, VeskCore::ICriteriaSet*, ComPtr<VeskCore::IDirectorySearchCursor>&)>
        OnSearch;
};

class TJQDirectoryCustom : public ExtendedObject<TJQControl, VeskCore::IDirectoryCustom>, public TJQDirectorySettings {
public:
    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;

    HRESULT get_CanRemove(VARIANT_BOOL* canRemove) override;
    HRESULT get_MinWidth(LONG* width) override;
    HRESULT get_ViewCellFactory(VeskCore::IDirectoryViewCellFactory** factory) override;
    HRESULT Search(VeskCore::ICriteriaSet* criteria, VeskCore::IDirectorySearchCursor** cursor) override;

protected:
    ~TJQDirectoryCustom() override = default;
};

class TJQDirectoryEx : public ExtendedObject<TJQDirectoryCustom, VeskCore::IDirectoryEx> {
public:
    void Terminate() override;

    HRESULT SetDirectoryService(VeskCore::IDirectoryService* service) override;

    /// Both are there once the directory has been added.
    ComPtr<VeskCore::IDirectoryService> Service;
    ComPtr<VeskCore::IControlSet> ToolBar;

protected:
    ~TJQDirectoryEx() override = default;
};

class TJQStdDirectoryCellController;

struct TJQStdDirectoryCellSettings {
    template <class... Parameters>
    using Event = std::function<void(TJQStdDirectoryCellController&, Parameters...)>;

    /// The plug-in's own.
    void* Link = nullptr;

    Event<VeskCore::IStdDirectoryCellInfo*> OnAttach;
    Event<VeskCore::IStdDirectoryCellInfo*> OnDetach;
    Event<VeskCore::CellAdditionalContentType, VeskCore::IStdDirectoryCellInfo*, ComPtr<VeskCore::IRasterSet>&>
        OnGetImages;
    Event<VeskCore::IStdDirectoryCellInfo*, const std::wstring& /*elemId*/, bool& /*done*/> OnClick;
    Event<VeskCore::IStdDirectoryCellInfo*, const std::wstring& /*target*/, bool& /*done*/> OnClickLink;
    Event<VeskCore::IStdDirectoryCellInfo*, const std::wstring& /*elemId*/, bool& /*done*/> OnSetCursor;
    Event<VeskCore::IStdDirectoryCellInfo*, const std::wstring& /*elemId*/, VeskCore::IMenu*> OnFillMenu;
    Event<VeskCore::IStdDirectoryCellInfo*, const std::wstring& /*elemId*/, VeskCore::IHitTestFill*, bool& /*done*/>
        OnHitTest;
    Event<VeskCore::CellAdditionalContentType, VeskCore::IStdDirectoryCellInfo*, VeskCore::IDataRow*, std::wstring&>
        OnMakeContent;
};

/// The program's calls whose names belong to events here.
class TJQStdDirectoryCellCalls : public VeskCore::IStdDirectoryCellCustomController {
public:
    HRESULT OnSetCursor(VeskCore::IStdDirectoryCellInfo* cell, BSTR elemId, VARIANT_BOOL* done) final {
        return SetCursor(cell, elemId, done);
    }
    HRESULT OnClick(VeskCore::IStdDirectoryCellInfo* cell, BSTR elemId, VARIANT_BOOL* done) final {
        return Click(cell, elemId, done);
    }

protected:
    ~TJQStdDirectoryCellCalls() = default;
    virtual HRESULT SetCursor(VeskCore::IStdDirectoryCellInfo* cell, BSTR elemId, VARIANT_BOOL* done) = 0;
    virtual HRESULT Click(VeskCore::IStdDirectoryCellInfo* cell, BSTR elemId, VARIANT_BOOL* done) = 0;
};

/// Adds to a card of one of the program's own directories.
class TJQStdDirectoryCellController : public ExtendedObject<TJQImplementor, TJQStdDirectoryCellCalls>,
                                      public TJQStdDirectoryCellSettings {
public:
    using TJQStdDirectoryCellSettings::OnClick;
    using TJQStdDirectoryCellSettings::OnSetCursor;

    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;
    void Terminate() override { CellInfo = nullptr; }

    HRESULT OnAttachToView(VeskCore::IStdDirectoryCellInfo* cell) override;
    HRESULT OnDetachFromView(VeskCore::IStdDirectoryCellInfo* cell) override;
    HRESULT GetImages(VeskCore::CellAdditionalContentType type, VeskCore::IStdDirectoryCellInfo* cell,
                      VeskCore::IRasterSet** images) override;
    HRESULT MakeAdditionalContent(VeskCore::CellAdditionalContentType type, VeskCore::IStdDirectoryCellInfo* cell,
                                  VeskCore::IDataRow* record, BSTR* html) override;
    HRESULT OnLink(VeskCore::IStdDirectoryCellInfo* cell, BSTR target, VARIANT_BOOL* done) override;
    HRESULT FillContextMenu(VeskCore::IStdDirectoryCellInfo* cell, BSTR elemId, VeskCore::IMenu* menu) override;
    HRESULT HitTest(VeskCore::IStdDirectoryCellInfo* cell, BSTR elemId, VeskCore::IHitTestFill* hitTest,
                    VARIANT_BOOL* done) override;

    /// Null while the card isn't shown.
    ComPtr<VeskCore::IStdDirectoryCellInfo> CellInfo;

protected:
    ~TJQStdDirectoryCellController() override = default;
    HRESULT SetCursor(VeskCore::IStdDirectoryCellInfo* cell, BSTR elemId, VARIANT_BOOL* done) override;
    HRESULT Click(VeskCore::IStdDirectoryCellInfo* cell, BSTR elemId, VARIANT_BOOL* done) override;

private:
    HRESULT Handle(const Event<VeskCore::IStdDirectoryCellInfo*, const std::wstring&, bool&>& event,
                   VeskCore::IStdDirectoryCellInfo* cell, BSTR elemId, VARIANT_BOOL* done);
};

/// Chooses the cards of a directory to which the plug-in adds something.
class TJQStdDirectoryController : public ExtendedObject<TJQImplementor, VeskCore::IStdDirectoryCustomController> {
public:
    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;

    HRESULT MakeCellController(VeskCore::IStdDirectoryCellInfo* cell,
                               VeskCore::IStdDirectoryCellCustomController** controller) override;

    /// No controller leaves the card as it is.
    std::function<void(TJQStdDirectoryController&, VeskCore::IStdDirectoryCellInfo*,
                       ComPtr<VeskCore::IStdDirectoryCellCustomController>&)>
        OnMake;

protected:
    ~TJQStdDirectoryController() override = default;
};

} // namespace LumoLan
