#pragma once

#include "api/util/values/CriteriaSet.h"
#include "directory/DirectoryCollection.h"
#include "directory/cells/DirectoryCellCtlStatic.h"
#include "directory/own/OwnDirectory.h"
#include "directory/pane/DirectoryPage.h"
#include "directory/pane/DirectoryPane.h"
#include "directory/plugins/PluginDirectory.h"
#include "ui/frame/testing/FrameFixture.h"

/// A card of a known height, with a link whose href is its name. It counts as a result.
class TestCell : public ExtendedObject<DirectoryCellCtlStatic, VeskCore::IDirectoryExpandableViewCellController,
                                       Private::IDirectoryFilteredCell> {
public:
    static constexpr int kHeight = 39;
    static constexpr int kExpandedHeight = 199;

    explicit TestCell(std::wstring name) : name(std::move(name)) {
        SetClipboardContent(L"text of " + this->name, L"<b>" + this->name + L"</b>");
    }

    bool IsAttached() const { return static_cast<bool>(GetViewCell()); }
    using DirectoryCellCtlStatic::GetViewCell;

    HRESULT MakeContent(BSTR* html) override {
        ++contents;
        const std::wstring height = std::to_wstring(expanded ? kExpandedHeight : kHeight);
        return fails ? E_FAIL : ApiResult(html, [&] {
            return L"<div style='height:" + height + L"px'><a href='" + name + L"'>" + name + L"</a></div>";
        });
    }

    HRESULT OnLink(BSTR) override { return ApiCall(onLink); }
    HRESULT get_Flags(LONG*) override { return E_NOTIMPL; }
    bool IsFilteredOut() override { return filteredOut; }

    HRESULT get_CanExpand(VARIANT_BOOL* can) override {
        return ApiResult(can, [&] { return !expanded; });
    }
    HRESULT get_CanCollapse(VARIANT_BOOL* can) override {
        return ApiResult(can, [&] { return expanded; });
    }
    HRESULT Expand() override { return SetExpanded(true); }
    HRESULT Collapse() override { return SetExpanded(false); }

    std::wstring name;
    std::function<void()> onLink = [] {};
    int contents = 0;
    bool expanded = false;
    bool fails = false;
    bool filteredOut = false;

private:
    HRESULT SetExpanded(bool on) {
        expanded = on;
        UpdateViewCell(GetViewCell());
        return S_OK;
    }
};

/// A plug-in's directory. It finds as many cells as the criterion of its tag says, named by the tag and their number,
/// and fails for a negative count.
class TestDirectory : public Object<VeskCore::IDirectoryCustom, VeskCore::IDirectoryEx, VeskUtil::ControlAppearanceImpl,
                                    VeskCore::IControlPlacement> {
public:
    TestDirectory(std::wstring tag, std::wstring code) : m_tag(std::move(tag)), m_code(std::move(code)) {
        Set(m_tag, m_tag);
    }

    HRESULT Search(VeskCore::ICriteriaSet* criteria, VeskCore::IDirectorySearchCursor** cursor) override {
        return ApiResult(cursor, [&] {
            ++searches;
            onSearch();
            const bool isAsked = Ask(criteria, &VeskCore::ICriteriaSet::get_Exists, m_tag);
            const int count = isAsked ? Ask(criteria, &VeskCore::ICriteriaSet::get_Criterion, m_tag).lVal : 0;
            RequireArgument(count >= 0);

            cells.clear();
            for (int number = 0; number < count; ++number)
                cells.push_back(MakeObject<TestCell>(m_tag + std::to_wstring(number)));
            return CreateCellCursor({cells.begin(), cells.end()});
        });
    }

    HRESULT get_CanRemove(VARIANT_BOOL* can) override {
        return ApiResult(can, [&] { return removable; });
    }
    HRESULT get_MinWidth(LONG* width) override {
        return ApiResult(width, [&] { return minWidth; });
    }
    HRESULT get_PlacementCode(BSTR* code) override {
        return ApiResult(code, [&] { return m_code; });
    }
    HRESULT get_ViewCellFactory(VeskCore::IDirectoryViewCellFactory** factory) override {
        return ApiResult(factory, [&] { return FalseIfNull(cellFactory); });
    }
    HRESULT SetDirectoryService(VeskCore::IDirectoryService* given) override {
        service = given;
        return S_OK;
    }

    std::vector<ComPtr<TestCell>> cells; ///< of the last search
    std::function<void()> onSearch = [] {};
    ComPtr<VeskCore::IDirectoryService> service;
    ComPtr<VeskCore::IDirectoryViewCellFactory> cellFactory = CreateHTMLViewCellFactory();
    int searches = 0;
    int minWidth = 0;
    bool removable = true;

private:
    std::wstring m_tag;
    std::wstring m_code;
};

/// The sample town's side column, as a user and a plug-in reach it.
class DirectoryFixture : public FrameFixture {
protected:
    using Criteria = std::vector<std::pair<std::wstring, Variant>>;

    DirectoryFixture() { Directories().SetAnimationEnabled(false); }

    DirectoryCollection& Directories() const { return context->GetDirectoryCollection(); }
    DirectoryPage& ActivePage() const { return dynamic_cast<DirectoryPage&>(*Directories().GetPane().GetActivePage()); }
    HWND Grid() const { return ActivePage().GetGrid().Handle(); }

    ComPtr<TestDirectory> AddDirectory(const std::wstring& tag, const std::wstring& code = L"1000") {
        const auto directory = MakeObject<TestDirectory>(tag, code);
        Tell(Directories().GetCOMObject(), &VeskCore::IDirectoryCollection::AddDirectory, directory);
        return directory;
    }

    static ComPtr<VeskCore::ICriteriaSet> MakeCriteria(const Criteria& values) {
        const auto criteria = VeskUtil::CreateCriteriaSet();
        for (const auto& [name, value] : values)
            Tell(criteria, &VeskCore::ICriteriaSet::put_Criterion, name, value);
        return criteria;
    }

    void Search(const Criteria& values, const std::wstring& sought = L"sought", bool noHistory = false) {
        Directories().Search(MakeCriteria(values), L"caption", L"<criterion>" + sought + L"</criterion>", noHistory);
        Idle();
    }

    /// What is in sight of the active grid, on the screen.
    WindowParts Parts() const {
        WindowParts parts;
        SendMessageW(Grid(), WM_GETPARTS, 0, reinterpret_cast<LPARAM>(&parts));
        const RECT grid = RectOf(Grid());
        std::erase_if(parts, [](const WindowPart& part) { return IsRectEmpty(&part.rect); });
        for (WindowPart& part : parts)
            OffsetRect(&part.rect, grid.left, grid.top);
        return parts;
    }

    std::vector<std::wstring> Links() const {
        std::vector<std::wstring> links;
        for (const WindowPart& part : Parts())
            if (!part.link.empty())
                links.push_back(part.link);
        return links;
    }

    /// Throws when it is not in sight.
    WindowPart Link(const std::wstring& href) const {
        for (const WindowPart& part : Parts())
            if (part.link == href)
                return part;
        throw std::runtime_error("no link " + WideToAnsi(href));
    }

    void ClickLink(const std::wstring& href) {
        const RECT rect = Link(href).rect;
        drive.Click({(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2});
        Idle();
    }

    static std::wstring ContentOf(const ComPtr<VeskCore::IDirectoryViewCellController>& cell) {
        return Ask(cell.As<VeskCore::IDirectoryHTMLViewCellController>(),
                   &VeskCore::IDirectoryHTMLViewCellController::MakeContent);
    }
};
