#include "ui/search/VeskSearchGroup.h"

#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/log/Log.h"
#include "core/text/StringResource.h"
#include "platform/ribbon/CXTPImageManager.h"
#include "platform/windows/WaitCursor.h"
#include "strings/SearchGroupText.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/frame/commands/CommandImageManager.h"
#include "ui/frame/commands/ItemCommandButton.h"
#include "ui/frame/commands/VeskControlPopupWrapper.h"
#include "ui/frame/ribbon/EmbeddedToolBarButton.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"
#include "ui/frame/search/VeskSearchControlProxy.h"
#include "ui/search/groups/SearchRequest.h"
#include "ui/search/groups/StaticControlImage.h"

using namespace VeskCore;

namespace {

constexpr UINT kSearchIcon = 329;
constexpr UINT kClearIcon = 302;

void LogFailure(const std::exception& error) {
    VeskLog::Log<VeskLog::ERROR>(L"VeskSearchGroup") << error.what();
}

ComPtr<ISearchGroupControl> RequireSearchGroupControl(IUnknown* object) {
    ComPtr<ISearchGroupControl> control;
    const HRESULT result =
        object ? object->QueryInterface(ISearchGroupControl::kIid, reinterpret_cast<void**>(control.Receive()))
               : E_NOINTERFACE;
    if (result == E_NOINTERFACE)
        throw std::runtime_error("Контрол, добавляемый в группу поиска не поддерживает интерфейс ISearchGroupControl");
    ThrowIfFailed(result, ISearchGroupControl::kIid);
    return control;
}

CXTPControlPtr MakeButtonWithSearch(IUnknown* command) {
    if (QueryAs<ICommandPopup>(command))
        return MakeControl<RibbonControlCloneController<CXTPControlPopupWithSearch>>();
    return MakeControl<RibbonControlCloneController<CXTPControlButtonWithSearch>>();
}

CXTPControlPtr MakeSplitButton(BaseViewThreadContext& context, EmbeddedButtonSetup setup, ICommandPopup* popup) {
    const auto button = MakeControl<EmbeddedToolBarButton<CXTPControlPopup>>(std::move(setup));
    button->SetKind(ControlKind::SplitButton);
    button->SetCommandBar(std::make_shared<VeskControlPopupWrapper>(context.GetCommandBars(), popup));
    return button;
}

/// The keyboard would stay with the disabled button, or on the map.
void FocusFirstField(VeskSearchGroup& group) {
    for (const CXTPControlPtr& control : group.GetControls())
        if (control->GetHostedWindow() && dynamic_cast<IVeskSearchControl*>(control.get()))
            return group.BringIntoView(control.get());
}

} // namespace

VeskSearchGroup::VeskSearchGroup()
    : m_searchTooltips{LoadStringResource(SearchGroupText::kSearchTip),
                       LoadStringResource(SearchGroupText::kSearchDisabledTip)},
      m_clearTooltips{LoadStringResource(SearchGroupText::kClearTip), LoadStringResource(SearchGroupText::kClearTip)} {}

VeskSearchGroup::~VeskSearchGroup() {
    // The controls may still ask their group while they go.
    RemoveAllItems();

    VeskBaseViewFrame* frame = GetContext() ? GetContext()->GetFrame() : nullptr;
    if (!frame)
        return;
    frame->CancelPostOnIdle(*this);
    for (const WORD id : m_idsWithIcons)
        CommandImageManager(*GetContext()).RemoveIcon(id);
}

void VeskSearchGroup::DoSearch() try {
    VeskBaseViewFrame* frame = GetBaseViewContext().GetFrame();
    if (!frame)
        return;

    const WaitCursor waiting;
    frame->PostOnIdle(*this, 0);
    frame->FocusView();
} catch (const std::exception& error) {
    LogFailure(error);
}

void VeskSearchGroup::RunSearch() try {
    if (const std::optional<SearchRequest> request = BuildSearchRequest()) {
        BaseViewThreadContext& context = GetBaseViewContext();
        RunSearchRequest(context.GetMapView(), context.GetDirectoryCollection(), *request);
        OnSearchDone(*request->criteria.Get());
    }
} catch (const std::exception& error) {
    LogFailure(error);
}

std::optional<SearchRequest> VeskSearchGroup::BuildSearchRequest() {
    SetDefaultQueryDescription();
    return PrepareQuery(GetSearchControls(), m_queryTitle, m_queryText);
}

SearchControls VeskSearchGroup::GetSearchControls() const {
    SearchControls controls;
    for (const CXTPControlPtr& control : GetControls())
        if (auto searchControl = std::dynamic_pointer_cast<IVeskSearchControl>(control))
            controls.push_back(std::move(searchControl));
    controls.insert(controls.end(), m_extraControls.begin(), m_extraControls.end());
    return controls;
}

bool VeskSearchGroup::IsSearchEnabled() const {
    return IsSearchEnabledExcept(nullptr);
}

bool VeskSearchGroup::IsSearchEnabledExcept(const IVeskSearchControl* excepted) const {
    const auto counts = [&](const auto& control) { return control.get() != excepted && control->SearchEnabled(); };
    return std::ranges::count_if(GetSearchControls(), counts) > 0;
}

bool VeskSearchGroup::IsClearEnabled() const {
    return std::ranges::count_if(GetSearchControls(), &IVeskSearchControl::ClearEnabled) > 0;
}

void VeskSearchGroup::ClearAll() {
    for (const auto& control : GetSearchControls())
        control->Clear();
}

void VeskSearchGroup::SetQueryDescription(std::wstring title, std::wstring text) {
    m_queryTitle = std::move(title);
    m_queryText = std::move(text);
}

void VeskSearchGroup::AddSearchAndClearButtons(ICommandPopup* popup) {
    AddSearchButton(popup);
    AddClearButton();
}

void VeskSearchGroup::AddSearchButton(ICommandPopup* popup) {
    const EmbeddedButtonSetup setup{.execute = [this] { DoSearch(); },
                                    .isEnabled = [this] { return IsSearchEnabled(); },
                                    .caption = SearchGroupText::kSearch,
                                    .description = m_searchTooltips.description,
                                    .descriptionWhenDisabled = m_searchTooltips.whenDisabled,
                                    .style = ButtonStyle::IconAndCaptionBelow};
    const CXTPControlPtr button =
        popup ? MakeSplitButton(GetBaseViewContext(), setup, popup) : MakeControl<EmbeddedToolBarButton<>>(setup);
    dynamic_cast<EmbeddedButton&>(*button).SetShortcutTexts(LoadStringResource(SearchGroupText::kSearchShortcut), {});

    SetControlIcon(m_searchId, kSearchIcon);
    AddOwnControl(button, m_searchId, L"Search", {kColumn, L"900SearchButton", L"100Search", true, false});
}

void VeskSearchGroup::AddClearButton() {
    const EmbeddedButtonSetup setup{.execute =
                                        [this] {
                                            ClearAll();
                                            FocusFirstField(*this);
                                        },
                                    .isEnabled = [this] { return IsClearEnabled(); },
                                    .caption = SearchGroupText::kClear,
                                    .description = m_clearTooltips.description,
                                    .descriptionWhenDisabled = m_clearTooltips.whenDisabled,
                                    .style = ButtonStyle::IconAndCaption};
    SetControlIcon(m_clearId, kClearIcon);
    AddOwnControl(MakeControl<EmbeddedToolBarButton<>>(setup), m_clearId, L"Clear",
                  {kColumn, L"800ClearButton", L"100Clear", true, false});
}

void VeskSearchGroup::SetSearchButtonTooltips(std::wstring description, std::wstring whenDisabled) {
    m_searchTooltips = {std::move(description), std::move(whenDisabled)};
    ShowTooltips(m_searchId, m_searchTooltips);
}

void VeskSearchGroup::SetClearButtonTooltips(std::wstring description, std::wstring whenDisabled) {
    m_clearTooltips = {std::move(description), std::move(whenDisabled)};
    ShowTooltips(m_clearId, m_clearTooltips);
}

void VeskSearchGroup::ShowTooltips(WORD id, const Tooltips& tooltips) const {
    if (auto* button = dynamic_cast<EmbeddedButton*>(FindControl(id)))
        button->SetDescriptions(tooltips.description, tooltips.whenDisabled);
}

void VeskSearchGroup::AddSearchControl(std::shared_ptr<IVeskSearchControl> control) {
    m_extraControls.push_back(std::move(control));
}

void VeskSearchGroup::SetGroupImage(IUnknown* picture) {
    if (m_hasStandardImage || !CanChangeGroupImage())
        throw std::runtime_error("Нельзя изменить картинку у стандартных групп поиска");

    AddImageControl();
    CommandImageManager images(GetBaseViewContext());
    images.RemoveIcon(m_imageId);
    images.SetIcon(m_imageId, picture);
}

void VeskSearchGroup::SetGroupImageTooltip(const std::wstring& text) {
    CXTPControl* image = FindControl(m_imageId);
    if (!image || !CanChangeGroupImage())
        throw std::runtime_error("Нельзя назначить тултип без картинки");

    image->SetDescription(text);
    image->SetTooltip(GetCaption());
}

void VeskSearchGroup::SetStandardGroupImage(UINT resource) {
    if (!CanChangeGroupImage())
        return;

    m_hasStandardImage = true;
    AddImageControl();
    CXTPImageManager& images = GetBaseViewContext().GetImageManager();
    images.RemoveIcon(m_imageId);
    images.SetIcon(m_imageId, nullptr, resource);
}

void VeskSearchGroup::AddImageControl() {
    if (!FindControl(m_imageId))
        AddOwnControl(MakeControl<StaticControlImage>(), m_imageId, {},
                      {kColumn, L"100StatImage", L"100Image", true, true});
}

void VeskSearchGroup::AddOwnControl(CXTPControlPtr control, WORD id, std::wstring_view name,
                                    ControlPlacement placement) {
    if (!name.empty())
        control->SetTag(GetTag() + L'.' + std::wstring(name));
    AddItem(std::make_shared<ItemInternal>(std::move(control), id, std::move(placement)));
}

void VeskSearchGroup::SetControlIcon(WORD id, UINT resource) {
    GetBaseViewContext().GetImageManager().SetIcon(id, nullptr, resource);
    m_idsWithIcons.insert(id);
}

std::shared_ptr<VeskSearchGroup::Item> VeskSearchGroup::MakeItem(IUnknown* object) {
    ComPtr<ISearchGroupControl> searchControl = RequireSearchGroupControl(object);

    std::shared_ptr<Item> item = VeskRibbonGroupInfoPositioning::MakeItem(object);
    if (!item && ItemCommandButton::IsCommand(object))
        item = std::make_shared<ItemCommandButton>(GetBaseViewContext().GetCommandBars(), object,
                                                   MakeButtonWithSearch(object));

    if (auto* proxy = item ? dynamic_cast<VeskSearchControlProxy*>(item->GetControl().get()) : nullptr)
        proxy->SetSearchGroupControl(std::move(searchControl));
    return item;
}

void VeskSearchGroup::OnItemAdded(const Item& item) {
    if (auto* member = dynamic_cast<ISearchGroupMember*>(item.GetControl().get()))
        member->OnAddedToGroup(*this);
}
