#include "directory/pane/DirectoryPane.h"

#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/drawing/WindowPainting.h"
#include "directory/pane/DirectoryPage.h"
#include "directory/pane/DirectoryToolBar.h"
#include "directory/plugins/CustomPage.h"
#include "directory/plugins/DirectoryCOMObject.h"
#include "map/ui/MapView.h"
#include "platform/windows/HeldKeys.h"
#include "platform/windows/HelpPage.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/frame/view/VeskBaseView.h"

using namespace VeskCore;

DirectoryPane::DirectoryPane(BaseViewThreadContext& context) : m_context(context) {
    m_filter.emplace(context.GetMessageLoopImitation(), static_cast<CMessageFilter*>(this));
    VeskBaseView& view = context.GetFrame()->GetView();
    if (!Create({.style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN,
                 .parent = view.Handle(),
                 .className = L"VeskDirectoryPane"}))
        throw std::runtime_error("can't create directory pane");

    m_toolBar = std::make_unique<DirectoryToolBar>(*this);
    view.SetFirstPane(Handle(), 0);
}

DirectoryPane::~DirectoryPane() {
    Close();
}

void DirectoryPane::Close() {
    if (!std::exchange(m_open, false))
        return;

    if (DirectoryCOMObject* object = m_apiObject.FindWrapper())
        object->Detach();
    m_filter.reset();
    m_active = nullptr;
    m_toolBar->Close();
    m_search.Clear();
    for (auto& page : std::exchange(m_pages, {}))
        m_closedPages.emplace_back(std::move(page))->Close();

    if (const VeskBaseViewFrame* frame = m_context.GetFrame(); frame && Handle())
        frame->GetView().SetFirstPane(nullptr, 0);
    Destroy();
}

bool DirectoryPane::IsCityClosing() const {
    const VeskBaseViewFrame* frame = m_context.GetFrame();
    return !m_open || (frame && frame->IsClosing());
}

DirectoryCOMObject& DirectoryPane::GetCOMObject() {
    return *m_apiObject.GetWrapper();
}

void DirectoryPane::AddDirectory(const ComPtr<IDirectory>& directory) {
    auto made = std::make_unique<DirectoryPage>(*this, directory);
    DirectoryPage& page = *made;
    page.GetGrid().SetAnimationEnabled(m_animated);
    Insert(std::move(made));
    page.OfferService();
    m_search.OnPageJoined(page);
}

void DirectoryPane::AddCustomPage(const ComPtr<ICustomPage>& page) {
    Insert(std::make_unique<CustomPage>(*this, page));
}

void DirectoryPane::Insert(std::unique_ptr<PanePage> made) {
    PanePage& page = *made;
    std::unique_ptr<ItemCommandButton> button = m_toolBar->MakePageButton(page);
    if (!m_open || FindPage(page.GetTag()))
        throw Tesvil::exception("page already exists");

    // From here on nobody else is asked until the page stands in its place.
    const auto next = std::ranges::upper_bound(m_pages, page.GetPlacementCode(), {}, &PanePage::GetPlacementCode);
    m_toolBar->AddPage(page, std::move(button), static_cast<int>(next - m_pages.begin()));
    m_pages.insert(next, std::move(made));
    if (!m_active)
        ActivatePage(page);
    UpdateToolBar();
}

void DirectoryPane::RemovePage(PanePage& page) {
    const auto found = std::ranges::find(m_pages, &page, &std::unique_ptr<PanePage>::get);
    if (found == m_pages.end())
        return;

    m_closedPages.push_back(std::move(*found));
    m_pages.erase(found);
    m_toolBar->RemovePage(page);
    LeavePage(page);
    page.Close();
}

void DirectoryPane::SwitchPage(DirectoryPage& page, bool on) {
    if (page.IsSwitchedOn() == on)
        return;

    page.SetSwitchedOn(on);
    if (on)
        m_search.OnPageJoined(page);
    else
        LeavePage(page);
    UpdateToolBar();
}

void DirectoryPane::LeavePage(PanePage& page) {
    if (m_active == &page) {
        const auto other = std::ranges::find_if(m_pages, &PanePage::IsSwitchedOn);
        if (other != m_pages.end())
            ActivatePage(**other);
        else
            m_active = nullptr;
    }
    if (auto* directory = dynamic_cast<DirectoryPage*>(&page))
        m_search.OnPageLeft(*directory);
    UpdateToolBar();
}

PanePage* DirectoryPane::FindPage(const std::wstring& tag) const {
    const auto found = std::ranges::find(m_pages, tag, &PanePage::GetTag);
    return found == m_pages.end() ? nullptr : found->get();
}

PanePage* DirectoryPane::FindPage(IUnknown* object) const {
    const auto found = std::ranges::find(m_pages, QueryAs<IUnknown>(object), &PanePage::GetObject);
    return found == m_pages.end() ? nullptr : found->get();
}

std::vector<DirectoryPage*> DirectoryPane::GetDirectoryPages() const {
    std::vector<DirectoryPage*> pages;
    for (const auto& page : m_pages)
        if (auto* directory = dynamic_cast<DirectoryPage*>(page.get()); directory && directory->IsSwitchedOn())
            pages.push_back(directory);
    return pages;
}

void DirectoryPane::ActivatePage(PanePage& page) {
    if (auto* directory = dynamic_cast<DirectoryPage*>(&page))
        SwitchPage(*directory, true);
    if (m_active == &page || !page.Handle())
        return;

    PanePage* const previous = std::exchange(m_active, &page);
    const bool hadFocus = previous && IsChild(previous->Handle(), GetFocus());
    m_context.GetFrame()->GetView().SetFirstPane(Handle(), page.GetMinWidth());
    UpdateToolBar();
    page.Show(true);
    if (hadFocus)
        SetFocus(page.Handle());
    if (previous && previous != m_active)
        previous->Show(false);
}

void DirectoryPane::SetAnimationEnabled(bool enabled) {
    m_animated = enabled;
    for (const auto& page : m_pages)
        if (auto* directory = dynamic_cast<DirectoryPage*>(page.get()))
            directory->GetGrid().SetAnimationEnabled(enabled);
}

void DirectoryPane::UpdateToolBar() {
    if (!m_open)
        return;
    m_toolBar->OnIdleUpdate();
    Layout();
}

/// Tab leads from the map, which has the focus after a search, to the cards and back.
BOOL DirectoryPane::PreTranslateMessage(MSG* message) {
    auto* page = dynamic_cast<DirectoryPage*>(m_active);
    if (message->message != WM_KEYDOWN || message->wParam != VK_TAB || IsKeyHeld(VK_CONTROL) || !page)
        return FALSE;

    const HWND grid = page->GetGrid().Handle();
    const HWND map = m_context.GetMapView().Handle();
    if (message->hwnd != grid && message->hwnd != map)
        return FALSE;
    SetFocus(message->hwnd == grid ? map : grid);
    return TRUE;
}

LRESULT DirectoryPane::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_SIZE)
        Layout();
    if (message == WM_GETHELPPAGE && m_active)
        return SendMessageW(m_active->Handle(), message, wParam, lParam);
    return WindowObject::OnMessage(message, wParam, lParam);
}

void DirectoryPane::Layout() {
    if (!m_toolBar || !m_open)
        return;

    const RECT client = ClientRectOf(Handle());
    const int top = m_toolBar->FitInto(client.right);
    MoveWindowTo(m_toolBar->Handle(), {0, 0, client.right, top});
    // Hidden pages too: a cell may ask to be scrolled into view there.
    for (const auto& page : m_pages)
        MoveWindowTo(page->Handle(), {0, top, client.right, client.bottom});
}
