#include "plugins/lan/api/JQDirWork.h"

#include "plugins/shared/api/HostValues.h"

using namespace VeskCore;

namespace LumoLan {

ComPtr<ICustomPage> TJQCustomPageCollection::FindPage(std::wstring_view tag) const {
    return Ask(Collection, &ICustomPageCollection::get_Page, tag);
}

ComPtr<ICustomPage> TJQCustomPageCollection::ActivePage() const {
    return Ask(Collection, &ICustomPageCollection::get_ActivePage);
}

void TJQCustomPageCollection::SetActivePage(ICustomPage* page) {
    Tell(Collection, &ICustomPageCollection::ActivatePage, page);
}

void TJQCustomPageCollection::Append(ICustomPage* page) {
    Tell(Collection, &ICustomPageCollection::AddPage, page);
}

void TJQCustomPageCollection::Remove(ICustomPage* page) {
    Tell(Collection, &ICustomPageCollection::RemovePage, page);
}

ComPtr<IDirectory> TJQDirectoryCollection::FindDirectory(std::wstring_view tag) const {
    return Ask(Collection, &IDirectoryCollection::get_Directory, tag);
}

ComPtr<IDirectory> TJQDirectoryCollection::ActiveDirectory() const {
    return Ask(Collection, &IDirectoryCollection::get_ActiveDirectory);
}

void TJQDirectoryCollection::SetActiveDirectory(IDirectory* directory) {
    Tell(Collection, &IDirectoryCollection::put_ActiveDirectory, directory);
}

void TJQDirectoryCollection::Append(IDirectory* directory) {
    Tell(Collection, &IDirectoryCollection::AddDirectory, directory);
}

void TJQDirectoryCollection::Remove(IDirectory* directory) {
    Tell(Collection, &IDirectoryCollection::RemoveDirectory, directory);
}

void TJQDirectoryCollection::Search(ICriteriaSet* criteria, std::wstring_view queryCaption,
                                    std::wstring_view queryDescription) {
    Tell(Collection, &IDirectoryCollection::Search, criteria, queryCaption, queryDescription);
}

ComPtr<ICriteriaSet> TJQDirectoryCollection::SearchCriteria() const {
    return Ask(Collection, &IDirectoryCollection::get_CurrentSearchCriteria);
}

std::wstring TJQDirectoryCollection::SearchCaption() const {
    return Ask(Collection, &IDirectoryCollection::get_CurrentSearchCaption);
}

std::wstring TJQDirectoryCollection::SearchDescription() const {
    return Ask(Collection, &IDirectoryCollection::get_CurrentSearchDescription);
}

namespace {

std::wstring TextOf(BSTR text) {
    return std::wstring(BstrView(text));
}

/// For ApiResult, where no text means S_FALSE.
std::optional<std::wstring> FalseIfEmpty(std::wstring text) {
    return text.empty() ? std::nullopt : std::optional(std::move(text));
}

/// An empty text is S_FALSE too, but is given as one U+0000.
template <class Event, class Sender>
HRESULT GiveContent(BSTR* content, const Event& event, Sender& sender) {
    return ApiCall(content, [&] {
        const auto text = Answer<std::wstring>(event, sender);
        *content = Bstr(TextForHost(text)).Detach();
        return text.empty() ? S_FALSE : S_OK;
    });
}

} // namespace

void TJQDirectoryCellController::Assign(const TJQImplementor& source) {
    TJQImplementor::Assign(source);
    if (const auto* other = dynamic_cast<const TJQDirectoryCellController*>(&source)) {
        TJQDirectoryCellEvents::operator=(*other);
        Link = other->Link;
        Expandable = other->Expandable;
        Printable = other->Printable;
    }
}

void TJQDirectoryCellController::ClearEvents() {
    TJQImplementor::ClearEvents();
    TJQDirectoryCellEvents::operator=({});
}

bool TJQDirectoryCellController::Offers(const IID& iid) const {
    return (Expandable || iid != IDirectoryExpandableViewCellController::kIid) &&
           (Printable || iid != IDirectoryPrintableViewCellController::kIid);
}

void TJQDirectoryCellController::Attach(IDirectoryViewCell* cell) {
    if (cell == Cell.Get())
        return;
    Cell = cell;
    Fire(OnAttach, *this, cell);
}

void TJQDirectoryCellController::Detach() {
    const ComPtr<IUnknown> whole(Unk());
    Fire(OnDetach, *this);
    Cell = nullptr;
}

void TJQDirectoryCellController::SetExpanded(bool isExpanded, const Event<bool&>& event) {
    const ComPtr<IUnknown> whole(Unk());
    bool repaint = true;
    Fire(event, *this, repaint);
    m_isExpanded = isExpanded;
    if (repaint)
        Repaint();
}

HRESULT TJQDirectoryCellController::Expand() {
    return ApiCall([&] { SetExpanded(true, OnExpand); });
}

HRESULT TJQDirectoryCellController::Collapse() {
    return ApiCall([&] { SetExpanded(false, OnCollapse); });
}

void TJQDirectoryCellController::Repaint() {
    if (const auto view = Cell ? Ask(Cell, &IDirectoryViewCell::get_View) : nullptr)
        Tell(view, &IDirectoryView::OnCellChanged, Cell);
}

void TJQDirectoryCellController::EnsureVisible() {
    if (const auto view = Cell ? Ask(Cell, &IDirectoryViewCell::get_View) : nullptr)
        Tell(view, &IDirectoryView::EnsureVisible, Cell);
}

HRESULT TJQDirectoryCellController::get_Flags(LONG* flags) {
    return ApiResult(flags, [&] { return PropFlags; });
}

HRESULT TJQDirectoryCellController::put_Flags(LONG flags) {
    PropFlags = flags;
    return S_OK;
}

HRESULT TJQDirectoryCellController::get_CanExpand(VARIANT_BOOL* canExpand) {
    return ApiResult(canExpand, [&] { return !m_isExpanded; });
}

HRESULT TJQDirectoryCellController::get_CanCollapse(VARIANT_BOOL* canCollapse) {
    return ApiResult(canCollapse, [&] { return m_isExpanded; });
}

HRESULT TJQDirectoryCellController::get_CanPrint(VARIANT_BOOL* canPrint) {
    return ApiResult(canPrint, [&] { return Answer<bool>(OnCanPrint, *this); });
}

HRESULT TJQDirectoryCellController::MakePrintContent(BSTR* html) {
    return GiveContent(html, OnMakePrint, *this);
}

HRESULT TJQDirectoryCellController::get_PrintImages(IRasterSet** images) {
    return ApiResult(images, [&] { return FalseIfNull(Answer<ComPtr<IRasterSet>>(OnGetPrintImages, *this)); });
}

HRESULT TJQDirectoryCellController::MakeClipboardContentText(BSTR* text) {
    return GiveContent(text, OnGetClipboardText, *this);
}

HRESULT TJQDirectoryCellController::MakeClipboardContentHTML(BSTR* html) {
    return GiveContent(html, OnGetClipboardHTML, *this);
}

void TJQDirectoryHTMLCellController::Assign(const TJQImplementor& source) {
    TJQDirectoryCellController::Assign(source);
    if (const auto* other = dynamic_cast<const TJQDirectoryHTMLCellController*>(&source))
        TJQDirectoryHTMLCellEvents::operator=(*other);
}

void TJQDirectoryHTMLCellController::ClearEvents() {
    TJQDirectoryCellController::ClearEvents();
    TJQDirectoryHTMLCellEvents::operator=({});
}

void TJQDirectoryHTMLCellController::Terminate() {
    HCell = nullptr;
    TJQDirectoryCellController::Terminate();
}

void TJQDirectoryHTMLCellController::Repaint() {
    if (HCell)
        Tell(HCell, &IDirectoryHTMLViewCell::Update);
}

void TJQDirectoryHTMLCellController::Attach(IDirectoryViewCell* cell) {
    HCell = QueryAs<IDirectoryHTMLViewCell>(cell);
    TJQDirectoryCellController::Attach(cell);
}

void TJQDirectoryHTMLCellController::Detach() {
    const ComPtr<IUnknown> whole(Unk());
    TJQDirectoryCellController::Detach();
    HCell = nullptr;
}

HRESULT TJQDirectoryHTMLCellController::MakeContent(BSTR* html) {
    return ApiResult(html, [&] { return FalseIfEmpty(Answer<std::wstring>(OnGetContent, *this)); });
}

HRESULT TJQDirectoryHTMLCellController::get_Images(IRasterSet** images) {
    return ApiResult(images, [&] { return FalseIfNull(Answer<ComPtr<IRasterSet>>(OnGetImages, *this)); });
}

HRESULT TJQDirectoryHTMLCellController::SetCursor(BSTR elemId, VARIANT_BOOL* done) {
    return ApiResult(done, [&] { return Answer<bool>(OnSetCursor, *this, TextOf(elemId)); });
}

HRESULT TJQDirectoryHTMLCellController::OnLink(BSTR target) {
    return ApiCall([&] { Fire(OnLinkClick, *this, TextOf(target)); });
}

HRESULT TJQDirectoryHTMLCellController::Click(BSTR elemId) {
    return ApiCall([&] { Fire(OnClick, *this, TextOf(elemId)); });
}

HRESULT TJQDirectoryHTMLCellController::FillContextMenu(BSTR elemId, IMenu* menu) {
    return ApiCall([&] {
        RequireArgument(menu);
        Fire(OnFillMenu, *this, TextOf(elemId), menu);
    });
}

HRESULT TJQDirectoryHTMLCellController::HitTest(BSTR elemId, IHitTestFill* hitTest, VARIANT_BOOL* done) {
    return ApiResult(done, [&] { return Answer<bool>(OnHitTest, *this, TextOf(elemId), hitTest); });
}

void TJQDirectorySearchCursor::Assign(const TJQImplementor& source) {
    TJQImplementor::Assign(source);
    if (const auto* other = dynamic_cast<const TJQDirectorySearchCursor*>(&source))
        OnNext = other->OnNext;
}

void TJQDirectorySearchCursor::ClearEvents() {
    TJQImplementor::ClearEvents();
    OnNext = nullptr;
}

HRESULT TJQDirectorySearchCursor::Next(IDirectoryViewCellController** controller) {
    return ApiResult(controller,
                     [&] { return FalseIfNull(Answer<ComPtr<IDirectoryViewCellController>>(OnNext, *this)); });
}

void TJQDirectoryCustom::Assign(const TJQImplementor& source) {
    TJQControl::Assign(source);
    if (const auto* other = dynamic_cast<const TJQDirectoryCustom*>(&source))
        TJQDirectorySettings::operator=(*other);
}

void TJQDirectoryCustom::ClearEvents() {
    TJQControl::ClearEvents();
    OnGetFactory = nullptr;
    OnSearch = nullptr;
}

HRESULT TJQDirectoryCustom::get_CanRemove(VARIANT_BOOL* canRemove) {
    return ApiResult(canRemove, [&] { return Removable; });
}

HRESULT TJQDirectoryCustom::get_MinWidth(LONG* width) {
    return ApiResult(width, [&] { return MinWidth; });
}

HRESULT TJQDirectoryCustom::get_ViewCellFactory(IDirectoryViewCellFactory** factory) {
    return ApiResult(factory,
                     [&] { return FalseIfNull(Answer<ComPtr<IDirectoryViewCellFactory>>(OnGetFactory, *this)); });
}

HRESULT TJQDirectoryCustom::Search(ICriteriaSet* criteria, IDirectorySearchCursor** cursor) {
    return ApiResult(cursor, [&] {
        RequireArgument(criteria);
        return FalseIfNull(Answer<ComPtr<IDirectorySearchCursor>>(OnSearch, *this, criteria));
    });
}

void TJQDirectoryEx::Terminate() {
    ToolBar = nullptr;
    Service = nullptr;
    TJQDirectoryCustom::Terminate();
}

HRESULT TJQDirectoryEx::SetDirectoryService(IDirectoryService* service) {
    return ApiCall([&] {
        if (!service || service == Service.Get())
            return;
        Service = service;
        ToolBar = Ask(service, &IDirectoryService::get_PersonalToolbar);
    });
}

void TJQStdDirectoryCellController::Assign(const TJQImplementor& source) {
    TJQImplementor::Assign(source);
    if (const auto* other = dynamic_cast<const TJQStdDirectoryCellController*>(&source))
        TJQStdDirectoryCellSettings::operator=(*other);
}

void TJQStdDirectoryCellController::ClearEvents() {
    TJQImplementor::ClearEvents();
    TJQStdDirectoryCellSettings::operator=({.Link = Link});
}

HRESULT TJQStdDirectoryCellController::OnAttachToView(IStdDirectoryCellInfo* cell) {
    return ApiCall([&] {
        if (cell == CellInfo.Get())
            return;
        CellInfo = cell;
        Fire(OnAttach, *this, cell);
    });
}

HRESULT TJQStdDirectoryCellController::OnDetachFromView(IStdDirectoryCellInfo* cell) {
    return ApiCall([&] {
        if (!CellInfo)
            return;
        const ComPtr<IUnknown> whole(Unk());
        Fire(OnDetach, *this, cell);
        CellInfo = nullptr;
    });
}

HRESULT TJQStdDirectoryCellController::GetImages(CellAdditionalContentType type, IStdDirectoryCellInfo* cell,
                                                 IRasterSet** images) {
    return ApiResult(images, [&] {
        RequireArgument(cell);
        return FalseIfNull(Answer<ComPtr<IRasterSet>>(OnGetImages, *this, type, cell));
    });
}

HRESULT TJQStdDirectoryCellController::MakeAdditionalContent(CellAdditionalContentType type,
                                                             IStdDirectoryCellInfo* cell, IDataRow* record,
                                                             BSTR* html) {
    return ApiResult(html, [&] {
        RequireArgument(cell && record);
        return FalseIfEmpty(Answer<std::wstring>(OnMakeContent, *this, type, cell, record));
    });
}

HRESULT TJQStdDirectoryCellController::Handle(const Event<IStdDirectoryCellInfo*, const std::wstring&, bool&>& event,
                                              IStdDirectoryCellInfo* cell, BSTR elemId, VARIANT_BOOL* done) {
    return ApiResult(done, [&] {
        RequireArgument(cell);
        return Answer<bool>(event, *this, cell, TextOf(elemId));
    });
}

HRESULT TJQStdDirectoryCellController::SetCursor(IStdDirectoryCellInfo* cell, BSTR elemId, VARIANT_BOOL* done) {
    return Handle(OnSetCursor, cell, elemId, done);
}

HRESULT TJQStdDirectoryCellController::OnLink(IStdDirectoryCellInfo* cell, BSTR target, VARIANT_BOOL* done) {
    return Handle(OnClickLink, cell, target, done);
}

HRESULT TJQStdDirectoryCellController::Click(IStdDirectoryCellInfo* cell, BSTR elemId, VARIANT_BOOL* done) {
    return Handle(OnClick, cell, elemId, done);
}

HRESULT TJQStdDirectoryCellController::FillContextMenu(IStdDirectoryCellInfo* cell, BSTR elemId, IMenu* menu) {
    return ApiCall([&] {
        RequireArgument(cell && menu);
        Fire(OnFillMenu, *this, cell, TextOf(elemId), menu);
    });
}

HRESULT TJQStdDirectoryCellController::HitTest(IStdDirectoryCellInfo* cell, BSTR elemId, IHitTestFill* hitTest,
                                               VARIANT_BOOL* done) {
    return ApiResult(done, [&] {
        RequireArgument(cell && hitTest);
        return Answer<bool>(OnHitTest, *this, cell, TextOf(elemId), hitTest);
    });
}

void TJQStdDirectoryController::Assign(const TJQImplementor& source) {
    TJQImplementor::Assign(source);
    if (const auto* other = dynamic_cast<const TJQStdDirectoryController*>(&source))
        OnMake = other->OnMake;
}

void TJQStdDirectoryController::ClearEvents() {
    TJQImplementor::ClearEvents();
    OnMake = nullptr;
}

HRESULT TJQStdDirectoryController::MakeCellController(IStdDirectoryCellInfo* cell,
                                                      IStdDirectoryCellCustomController** controller) {
    return ApiResult(controller, [&] {
        RequireArgument(cell);
        return FalseIfNull(Answer<ComPtr<IStdDirectoryCellCustomController>>(OnMake, *this, cell));
    });
}

} // namespace LumoLan
