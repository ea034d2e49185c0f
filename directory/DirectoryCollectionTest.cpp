#include "api/idl/Menus.h"
#include "api/idl/Rasters.h"
#include "directory/SpatialFilters.h"
#include "directory/testing/DirectoryFixture.h"
#include "map/view/ViewGeometry.h"
#include "platform/ribbon/CXTPPopupBar.h"
#include "ui/frame/commands/VeskCommandBars.h"

using namespace VeskCore;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

/// An own directory that finds one card, and whose state is the number of that search.
class CountingDirectory final : public OwnDirectory {
public:
    explicit CountingDirectory(BaseViewThreadContext& context)
        : OwnDirectory(context, {L"counting", L"2000", 1078, 1079, {1088, 1091}, {1081, 1082, 1083}}) {}

    ComPtr<IDirectorySearchCursor> Search(const ComPtr<ICriteriaSet>& criteria) override {
        ++m_searches;
        if (Ask(criteria, &ICriteriaSet::get_Exists, L"fail"))
            throw std::runtime_error("failed");
        return CreateCellCursor({CreateStaticCell(L"card")});
    }
    Variant GetState() override { return m_searches; }
    void RestoreState(const Variant& state) override { restored.push_back(state.lVal); }
    void ResetState() override { restored.push_back(0); }

    std::vector<LONG> restored;

private:
    LONG m_searches = 0;
};

class TestPage final : public Object<ICustomPage, ICustomPageControl, VeskUtil::ControlAppearanceImpl> {
public:
    explicit TestPage(const std::wstring& tag = L"custom") { Set(tag, tag); }

    HRESULT get_Icon(IUnknown** result) override {
        return ApiResult(result, [&] { return FalseIfNull(icon); });
    }

    HRESULT get_CanRemove(VARIANT_BOOL* can) override {
        return ApiResult(can, [&] { return removable; });
    }
    HRESULT get_Control(IUnknown** control) override {
        return ApiResult(control, [&] { return static_cast<ICustomPage*>(this); });
    }
    HRESULT CreateControlWindow(HWND parent, HWND* made) override {
        window.Create({.style = WS_CHILD, .parent = parent});
        return ApiResult(made, [&] { return window.Handle(); });
    }

    WindowObject window;
    ComPtr<IUnknown> icon;
    bool removable = false;
};

/// Does something while it is asked for its pictures, of which it has none.
struct BusyIcon final : Object<IRasterBag> {
    explicit BusyIcon(std::function<void()> work) : onCount(std::move(work)) {}

    HRESULT get_Count(LONG* count) override {
        std::exchange(onCount, [] {})();
        return ApiResult(count, [] { return 0; });
    }
    HRESULT get_Item(LONG, IRaster**) override { return E_FAIL; }
    HRESULT Add(IRaster*) override { return E_FAIL; }

    std::function<void()> onCount;
};

class DirectoryCollectionTest : public DirectoryFixture {
protected:
    /// Of any tool bar in the pane; null when there is none.
    CXTPControl* FindButton(const std::wstring& tag) const {
        for (CXTPCommandBar* bar : context->GetCommandBars().GetBars())
            for (CXTPControl* control : bar->GetShownControls())
                if (control->GetTag() == tag && IsChild(Directories().GetPane().Handle(), bar->Handle()))
                    return control;
        return nullptr;
    }

    void Press(const std::wstring& tag) {
        ASSERT_TRUE(FindButton(tag)) << tag;
        Click(*FindButton(tag));
    }

    ComPtr<IDirectoryCollection> api = Directories().GetCOMObject();
    ComPtr<TestDirectory> b = AddDirectory(L"b", L"1000b");
    ComPtr<TestDirectory> a = AddDirectory(L"a", L"1000a");
};

TEST_F(DirectoryCollectionTest, TheActivePageStaysWhileItHasResults) {
    struct Case {
        LONG a, b;
        const wchar_t* active;
    };
    for (const Case& c : {Case{2, 2, L"a"}, {0, 2, L"b"}, {2, 2, L"b"}, {0, 0, L"b"}, {1, -1, L"a"}}) {
        Search({{L"a", c.a}, {L"b", c.b}});
        EXPECT_EQ(ActivePage().GetTag(), c.active) << c.a << ' ' << c.b;
    }
}

TEST_F(DirectoryCollectionTest, OtherPagesWithResultsAreAnnounced) {
    Search({{L"a", 1}, {L"b", 2}});
    EXPECT_THAT(Links(), ElementsAre(L"vesk_page:b", L"a0"));
    EXPECT_EQ(FindButton(L"a")->GetCaption(), L"a 1");
    EXPECT_EQ(FindButton(L"b")->GetCaption(), L"2") << "beside its icon";

    ClickLink(L"vesk_page:b");
    EXPECT_THAT(Links(), ElementsAre(L"vesk_page:a", L"b0", L"b1"));
    EXPECT_TRUE(FindButton(L"b")->IsChecked());
    EXPECT_EQ(GetFocus(), Grid());
}

TEST_F(DirectoryCollectionTest, PagesMayComeWhileAnotherIsAsked) {
    const auto pages = api.As<ICustomPageCollection>();
    const auto asked = MakeObject<TestPage>(L"asked");
    asked->icon = MakeObject<BusyIcon>([&] {
                      for (int page = 0; page < 20; ++page)
                          EXPECT_EQ(pages->AddPage(MakeObject<TestPage>(std::to_wstring(page)).Get()), S_OK);
                  }).As<IUnknown>();
    EXPECT_EQ(pages->AddPage(asked.Get()), S_OK);
    for (const wchar_t* tag : {L"asked", L"0", L"19", L"a"}) {
        Press(tag);
        EXPECT_EQ(Directories().GetPane().GetActivePage()->GetTag(), tag);
    }
}

TEST_F(DirectoryCollectionTest, AFailureShowsAsNoResults) {
    Search({{L"a", -1}}, L"&lt;b&gt;&amp;");
    Press(L"a");

    ASSERT_EQ(Directories().GetActivePageCells()->size(), 1u);
    EXPECT_THAT(ContentOf(Directories().GetActivePageCells()->front()), HasSubstr(L"&lt;b&gt;&amp;</b>"));
    EXPECT_EQ(ActivePage().GetCount(), 0);
}

TEST_F(DirectoryCollectionTest, GoingBackRestoresWithoutSearching) {
    Search({{L"a", 5}, {L"b", 400}}, L"first");
    Press(L"b");
    SetFocus(Grid());
    for (const int key : {VK_END, VK_RETURN, VK_NEXT, VK_RETURN})
        drive.TapKey(key);
    const std::vector<std::wstring> links = Links();
    const RECT place = Link(links[2]).rect;
    const ComPtr<TestCell> old = b->cells[300];

    Search({{L"a", 1}}, L"second");
    EXPECT_FALSE(old->IsAttached());
    const int searches = b->searches;

    Press(L"Vesk.Dir.Back");
    EXPECT_EQ(Links(), links);
    EXPECT_EQ(Link(links[2]).rect, place);
    EXPECT_TRUE(old->IsAttached());
    EXPECT_EQ(Directories().MakeSearchDescriptionText(true), L"caption\n  first");

    Press(L"Vesk.Dir.Forward");
    EXPECT_THAT(Links(), ElementsAre(L"a0"));
    EXPECT_FALSE(FindButton(L"Vesk.Dir.Forward")->IsEnabled());
    EXPECT_EQ(b->searches, searches);
}

TEST_F(DirectoryCollectionTest, LongListsOfOldStepsAreSearchedAnew) {
    Search({{L"a", 3}, {L"b", 14'000}});
    Press(L"b");
    SetFocus(Grid());
    drive.TapKey(VK_END);
    const std::vector<std::wstring> links = Links();
    for (int step = 0; step < 3; ++step)
        Search({{L"a", 3}, {L"b", 14'000}});
    const int searchesOfA = a->searches, searchesOfB = b->searches;

    DirectorySearch& history = Directories().GetPane().GetSearch();
    for (const int searched : {0, 1, 2}) {
        history.Move(-1);
        EXPECT_EQ(b->searches, searchesOfB + searched);
    }
    EXPECT_EQ(a->searches, searchesOfA);
    EXPECT_EQ(Links(), links);
}

TEST_F(DirectoryCollectionTest, FilteredListsStayBesideTheOthers) {
    Search({{L"b", 8'000}});
    for (const int count : {20'000, 21'000, 1}) {
        Search({{L"b", count}});
        b->cells[0]->filteredOut = true;
        Directories().RefreshPages();
    }
    const int searches = b->searches;

    DirectorySearch& history = Directories().GetPane().GetSearch();
    while (history.CanMove(-1))
        history.Move(-1);
    EXPECT_EQ(b->searches, searches);
}

TEST_F(DirectoryCollectionTest, KeepsThirtySteps) {
    DirectorySearch& history = Directories().GetPane().GetSearch();
    for (int step = 1; step <= 35; ++step)
        Directories().Search(MakeCriteria({}), std::to_wstring(step), {});
    while (history.CanMove(-1))
        history.Move(-1);
    EXPECT_EQ(Directories().GetSearchCaption(), L"6");

    Directories().Search(MakeCriteria({}), L"replaced", {}, true);
    EXPECT_FALSE(history.CanMove(-1));
    EXPECT_TRUE(history.CanMove(1));

    Directories().Search(MakeCriteria({}), L"new", {});
    EXPECT_FALSE(history.CanMove(1));
    history.Move(-1);
    EXPECT_EQ(Directories().GetSearchCaption(), L"replaced");
}

TEST_F(DirectoryCollectionTest, AnOwnDirectoryGetsItsStatesBack) {
    const auto own = MakeObject<CountingDirectory>(*context);
    Directories().GetPane().AddDirectory(own);
    Search({{L"fail", true}});
    Search({});

    for (const int direction : {-1, -1, 1, 1})
        Directories().GetPane().GetSearch().Move(direction);
    EXPECT_THAT(own->restored, ElementsAre(0, 0, 1, 0, 3));
}

TEST_F(DirectoryCollectionTest, SearchesWithAReadOnlyCopy) {
    const auto criteria = MakeCriteria({{L"a", 1}});
    EXPECT_EQ(api->Search(nullptr, nullptr, nullptr), E_INVALIDARG);
    Tell(api, &IDirectoryCollection::Search, criteria, L"caption", L"");
    Tell(criteria, &ICriteriaSet::put_Criterion, L"later", 1);

    const auto current = Ask(api, &IDirectoryCollection::get_CurrentSearchCriteria);
    EXPECT_EQ(Ask(current, &ICriteriaSet::get_Count), 1);
    EXPECT_EQ(current->put_Criterion(Bstr(L"a").Get(), Variant(2)), E_FAIL);
}

TEST_F(DirectoryCollectionTest, ASearchFromWithinASearchRunsAfterwards) {
    a->onSearch = [&] {
        if (Directories().GetSearchCaption() != L"inner")
            Directories().Search(MakeCriteria({{L"b", 1}}), L"inner", {});
    };
    Search({{L"a", 1}});
    EXPECT_THAT(Links(), ElementsAre(L"b0"));

    Press(L"Vesk.Dir.Back");
    EXPECT_THAT(Links(), ElementsAre(L"a0"));
}

TEST_F(DirectoryCollectionTest, ADirectoryJoinsAndLeavesTheSearchThatIsShown) {
    Search({{L"a", 1}, {L"c", 3}});
    const auto c = AddDirectory(L"c");
    Idle();
    EXPECT_THAT(Links(), ElementsAre(L"vesk_page:c", L"a0"));
    EXPECT_LT(FindButton(L"c")->GetParent()->GetControls().IndexOf(*FindButton(L"c")),
              FindButton(L"a")->GetParent()->GetControls().IndexOf(*FindButton(L"a")));
    EXPECT_EQ(api->AddDirectory(MakeObject<TestDirectory>(L"c", L"").Get()), E_FAIL);

    c->minWidth = 400;
    Tell(api, &IDirectoryCollection::put_ActiveDirectory, c);
    EXPECT_EQ(Width(RectOf(Grid())), 400);

    c->removable = false;
    EXPECT_EQ(api->RemoveDirectory(c.Get()), E_FAIL);
    c->removable = true;
    EXPECT_EQ(api->RemoveDirectory(c.Get()), S_OK);
    EXPECT_EQ(api->RemoveDirectory(c.Get()), E_INVALIDARG);
    EXPECT_EQ(api->RemoveDirectory(Directories().GetDirectory(DirectoryCollection::kMapObjPageTag).Get()), E_FAIL);

    Idle();
    EXPECT_EQ(Width(RectOf(Grid())), 320);
    EXPECT_THAT(Links(), testing::Not(testing::Contains(L"vesk_page:c")));
    EXPECT_FALSE(Directories().GetPageDirectory(L"c"));
    EXPECT_THROW(Directories().GetDirectory(L"c"), std::exception);

    c->AddRef();
    EXPECT_EQ(c->Release(), 1u) << "nothing of it is kept";
}

TEST_F(DirectoryCollectionTest, ADirectoryWithAnotherKindOfCellIsRefused) {
    class ForeignFactory final : public Object<IDirectoryViewCellFactory> {};

    const auto c = MakeObject<TestDirectory>(L"c", L"");
    c->cellFactory = MakeObject<ForeignFactory>();
    EXPECT_EQ(api->AddDirectory(c.Get()), E_INVALIDARG);
    c->cellFactory = nullptr;
    EXPECT_EQ(api->AddDirectory(c.Get()), S_OK);
}

TEST_F(DirectoryCollectionTest, TheListSwitchesOffOnlyPlugIns) {
    const auto choose = [&](const std::wstring& caption) {
        Press(L"Vesk.Dir.List");
        for (const CXTPControlPtr& entry : FindButton(L"Vesk.Dir.List")->GetCommandBar()->GetControls())
            if (entry->GetCaption() == caption)
                Click(*entry);
    };
    Search({{L"a", 1}});

    choose(L"a");
    EXPECT_FALSE(FindButton(L"a"));
    EXPECT_NE(ActivePage().GetTag(), L"a");
    const int searches = a->searches;
    Search({{L"a", 2}});
    EXPECT_EQ(a->searches, searches);

    choose(L"a");
    EXPECT_THAT(Links(), ElementsAre(L"a0", L"a1"));

    choose(L"Объекты карты");
    EXPECT_EQ(ActivePage().GetTag(), DirectoryCollection::kMapObjPageTag);
}

TEST_F(DirectoryCollectionTest, EachPagesButtonStaysInItsRowAndUnderThePointerThatHasClickedIt) {
    const auto clickFromEachPage = [this] {
        const std::vector<DirectoryPage*> pages = Directories().GetPane().GetDirectoryPages();
        for (DirectoryPage* from : pages) {
            for (const DirectoryPage* to : pages) {
                Directories().GetPane().ActivatePage(*from);
                Idle();
                const POINT pointer = jqMap::CentreOf(FindButton(to->GetTag())->GetScreenRect());
                Press(to->GetTag());
                const CXTPControl& button = *FindButton(to->GetTag());
                const RECT now = button.GetScreenRect();
                EXPECT_TRUE(button.IsChecked() && PtInRect(&now, pointer)) << from->GetTag() << " to " << to->GetTag();
                EXPECT_LT(Height(RectOf(button.GetParent()->Handle())), 2 * Height(now)) << to->GetTag();
            }
        }
    };
    b->minWidth = 400;
    Search({{L"a", 1234}, {L"b", 5}});
    clickFromEachPage();
    b->minWidth = 0;
    for (const wchar_t* name : {L"a page with a long name", L"and another one", L"the last"})
        AddDirectory(name);
    clickFromEachPage();
}

TEST_F(DirectoryCollectionTest, APersonalToolBarStandsAboveItsResults) {
    Search({{L"a", 1}});
    const LONG top = RectOf(Grid()).top;
    const auto toolBar = Ask(a->service, &IDirectoryService::get_PersonalToolbar);
    const auto command = MakeObject<TestCommand>(L"personal", L"1");

    EXPECT_EQ(toolBar->AddControl(command->Unknown()), S_OK);
    Idle();
    EXPECT_GT(RectOf(Grid()).top, top);
    Press(L"personal");
    EXPECT_EQ(command->runs, 1);

    for (const bool available : {false, true}) {
        command->available = available;
        Idle();
        EXPECT_EQ(RectOf(Grid()).top > top, available) << "a bar without a button takes no room";
    }

    EXPECT_EQ(toolBar->RemoveControl(command->Unknown()), S_OK);
    EXPECT_EQ(RectOf(Grid()).top, top);

    context->ReleaseFrame(true);
    EXPECT_EQ(toolBar->AddControl(command->Unknown()), E_FAIL);
    EXPECT_EQ(api->AddDirectory(a.Get()), E_FAIL);
}

TEST_F(DirectoryCollectionTest, ACustomPageMakesItsWindowWhenFirstShown) {
    const auto pages = api.As<ICustomPageCollection>();
    const auto page = MakeObject<TestPage>();
    EXPECT_EQ(pages->AddPage(nullptr), E_INVALIDARG);
    EXPECT_EQ(pages->AddPage(page.Get()), S_OK);
    EXPECT_EQ(Ask(pages, &ICustomPageCollection::get_Page, L"custom").Get(), page.Get());
    EXPECT_FALSE(page->window.Handle());

    const LONG bottom = RectOf(Grid()).bottom;
    Press(L"custom");
    EXPECT_TRUE(IsWindowVisible(page->window.Handle()));
    EXPECT_EQ(RectOf(page->window.Handle()).bottom, bottom);
    EXPECT_FALSE(Ask(api, &IDirectoryCollection::get_ActiveDirectory));

    Search({});
    EXPECT_FALSE(Ask(pages, &ICustomPageCollection::get_ActivePage)) << "even a search that finds nothing shows";

    EXPECT_EQ(pages->RemovePage(page.Get()), E_FAIL);
    page->removable = true;
    EXPECT_EQ(pages->RemovePage(page.Get()), S_OK);
    EXPECT_FALSE(page->window.Handle());
}

TEST(SearchKeywords, AKeyLeavesOutAnIndexOfMinusOne) {
    EXPECT_EQ(MakeCriterionKey(L"stop", 0, L"x"), L"stop0:x");
    EXPECT_EQ(MakeCriterionKey(L"stop", -1, L"x"), L"stop:x");
}

TEST(SpatialFilters, APlugInsFilterIsAskedForEachPoint) {
    class Forwarder final : public Object<ISpatialFilter> {
        HRESULT Check(IMapPoint* point, VARIANT_BOOL* inside) override { return m_circle->Check(point, inside); }

        ComPtr<ISpatialFilter> m_circle = CreateSpatialFilterObject(VeskData::make_filter_spatial_circle(100, 0, 10));
    };

    const auto area = ReadSpatialFilter(MakeObject<Forwarder>());
    EXPECT_TRUE(area->contains(105, 5) && area->bounds().contains(105, 5));
    EXPECT_FALSE(area->contains(109, 9));
}

} // namespace
