#include "api/idl/Ribbon.h"
#include "api/util/commands/VeskCOMPopupMenu.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "api/util/values/Contexts.h"
#include "app/view/actions/VeskActionContainer.h"
#include "platform/ribbon/CXTPImageManager.h"
#include "ui/frame/search/IVeskSearchControl.h"
#include "ui/search/VeskMainSearchRibbonGroup.h"
#include "ui/search/groups/MainSearchAdvertisers.h"
#include "ui/search/testing/SearchGroupFixture.h"

using namespace VeskCore;
using testing::HasSubstr;
using testing::ThrowsMessage;

namespace {

constexpr int kPicture = 329;

/// While it has a name, it writes a criterion of that name.
struct TestCriterion : IVeskSearchControl {
    TestCriterion(std::wstring name, std::wstring caption, std::wstring description)
        : name(std::move(name)), caption(std::move(caption)), description(std::move(description)) {}

    bool ClearEnabled() const override { return !name.empty(); }
    void Clear() override { name.clear(); }
    bool SearchEnabled() const override { return !name.empty(); }
    std::wstring SearchCaption() const override { return caption; }
    std::wstring SearchDescription() const override { return description; }

    bool FillCriteriaSet(ICriteriaSet* criteria) override {
        if (name == L"throws")
            throw std::runtime_error("broken");
        if (name == L"unusable")
            return false;
        Tell(criteria, &ICriteriaSet::put_Criterion, name, 1);
        return true;
    }

    std::wstring name;
    std::wstring caption;
    std::wstring description;
};

struct FailingPluginControl : ExtendedObject<VeskUtil::VisibleCommandBase, ISearchGroupControl> {
    FailingPluginControl() { Init(L"100SearchGroup:100", L"Failing", L"Сбой"); }

    void Execute() override {}
    HRESULT get_SearchEnabled(VARIANT_BOOL* enabled) override { return *enabled = VARIANT_TRUE, E_FAIL; }
    HRESULT get_ClearEnabled(VARIANT_BOOL*) override { return E_FAIL; }
    HRESULT FillCriteriaSet(ICriteriaSet*, VARIANT_BOOL*) override { return E_FAIL; }
    HRESULT get_SearchDescription(BSTR*) override { return E_FAIL; }
    HRESULT get_SearchCaption(BSTR*) override { return E_FAIL; }
    HRESULT Clear() override { return E_FAIL; }
};

struct SearchGroup : SearchGroupFixture {
    static std::shared_ptr<TestCriterion> Add(VeskSearchGroup& group, std::wstring name, std::wstring caption,
                                              std::wstring description = L"<criterion>к</criterion>") {
        const auto control = std::make_shared<TestCriterion>(name, caption, description);
        group.AddSearchControl(control);
        return control;
    }
};

} // namespace

TEST_F(SearchGroup, JoinsTheCriteriaOfItsControls) {
    VeskSearchGroup& group = AddGroup();
    group.SetQueryDescription(L"Заметки", L"Вы искали:");
    const auto unusable = Add(group, L"unusable", L"Не то");
    Add(group, L"", L"Выключен");
    Add(group, L"a", L"", L"<criterion>а</criterion>");
    Add(group, L"b", L"Второй", L"<criterion>б</b>");
    Add(group, L"c", L"Третий", L"<criterion>в</criterion>");
    Search(group);

    EXPECT_EQ(Caption(), L"Заметки: Второй");
    EXPECT_EQ(Description(), L"<caption>Заметки</caption><description>Вы искали:</description>"
                             L"<criterion>а</criterion><criterion>в</criterion>");
    EXPECT_TRUE(HasCriterion(L"a") && HasCriterion(L"b") && HasCriterion(L"c"));
    EXPECT_EQ(unusable->name, L"");

    group.SetQueryDescription({}, {});
    Search(group);
    EXPECT_EQ(Caption(), L"Второй");
    EXPECT_EQ(Description(), L"<criterion>а</criterion><criterion>в</criterion>");
}

TEST_F(SearchGroup, StartsNoSearchThatItCannotName) {
    const struct {
        std::wstring title, name, caption, description;
    } cases[] = {{L"Поиск", L"", L"Имя", L"<criterion>к</criterion>"},
                 {L"Поиск", L"a", L"", L"<criterion>к</criterion>"},
                 {L"", L"a", L"Имя", L""},
                 {L"<b>", L"a", L"Имя", L"<criterion>к</criterion>"},
                 {L"Поиск", L"throws", L"Имя", L"<criterion>к</criterion>"}};

    const std::wstring before = Caption();
    for (int number = 0; const auto& [title, name, caption, description] : cases) {
        VeskSearchGroup& group = AddGroup(std::to_wstring(++number));
        group.SetQueryDescription(title, {});
        Add(group, name, caption, description);
        Search(group);
        EXPECT_EQ(Caption(), before) << number;
    }
}

TEST_F(SearchGroup, OnlyTheLastSearchBeforeTheIdleTurnRunsAndNoneOfAGroupThatIsGone) {
    VeskSearchGroup& first = AddGroup(L"First");
    VeskSearchGroup& second = AddGroup(L"Second");
    const auto unusable = Add(first, L"unusable", L"Первая");
    Add(second, L"b", L"Вторая");
    first.DoSearch();
    second.DoSearch();
    EXPECT_FALSE(HasCriterion(L"b"));
    Idle();
    EXPECT_EQ(Caption(), L"Вторая");
    EXPECT_EQ(unusable->name, L"unusable");

    auto passing = std::make_unique<VeskSearchGroupExternal>();
    passing->Init(*context, L"Группа", L"Passing", L"0010");
    Add(*passing, L"c", L"Третья");
    passing->DoSearch();
    passing.reset();
    Idle();
    EXPECT_EQ(Caption(), L"Вторая");
}

TEST_F(SearchGroup, ItsButtonsAndTheirCopiesFollowTheControls) {
    VeskSearchGroup& group = AddGroup();
    CXTPControl& search = ControlOf(group, L"Test.Search");
    CXTPControl& clear = ControlOf(group, L"Test.Clear");
    const CXTPControlPtr copy = search.Clone();
    const auto control = Add(group, L"", L"Имя");
    Idle();
    EXPECT_FALSE(search.IsEnabled() || clear.IsEnabled());
    EXPECT_EQ(search.GetShortcutText(), L"");
    group.SetSearchButtonTooltips(L"Можно", L"Нельзя");
    EXPECT_EQ(search.GetDescription(), L"Нельзя");

    control->name = L"a";
    Idle();
    copy->OnIdleUpdate();
    for (const CXTPControl* button : {&search, copy.get()}) {
        EXPECT_TRUE(button->IsEnabled());
        EXPECT_EQ(button->GetDescription(), L"Можно");
        EXPECT_EQ(button->GetShortcutText(), L"Enter");
    }
    EXPECT_FALSE(group.IsSearchEnabledExcept(control.get()));

    Click(search);
    EXPECT_EQ(Caption(), L"Имя");
    Click(clear);
    EXPECT_FALSE(search.IsEnabled());
}

TEST_F(SearchGroup, ASearchButtonWithADropDownSearchesAndItsArrowOffersTheCommands) {
    const auto command = MakeObject<TestCommand>(L"Автобус", L"0:1");
    const ComPtr<IPopupMenu> menu = VeskCOMPopupMenu::Create(context->GetActionContainer());
    Tell(menu, &IControlSet::AddControl, command->Unknown());

    VeskSearchGroup& group = AddGroup(L"Test", VeskUtil::CreateCommandPopup(menu).Get());
    Add(group, L"a", L"Имя");
    Idle();
    const RECT button = ControlOf(group, L"Test.Search").GetScreenRect();

    drive.Click({button.left + 10, button.bottom - 5});
    drive.TapKey(VK_DOWN);
    drive.TapKey(VK_RETURN);
    Idle();
    EXPECT_EQ(command->runs, 1);
    EXPECT_FALSE(HasCriterion(L"a"));

    drive.Click({button.left + 10, button.top + 10});
    Idle();
    EXPECT_EQ(Caption(), L"Имя");
}

TEST_F(SearchGroup, TakesOnlyPluginObjectsThatCanSearchAndBearsTheirFailures) {
    VeskSearchGroup& group = AddGroup();
    const auto plain = MakeObject<TestCommand>(L"Plain", L"100");
    for (IUnknown* object : {plain->Unknown(), static_cast<IUnknown*>(nullptr)})
        EXPECT_THAT([&] { group.AddItem(object); },
                    ThrowsMessage<std::runtime_error>(HasSubstr("ISearchGroupControl")));
    EXPECT_EQ(group.GetItems().size(), 2u);

    group.AddItem(MakeObject<FailingPluginControl>().As<IUnknown>().Get());
    EXPECT_FALSE(group.IsSearchEnabled());

    const CXTPControl& toggle = group.AddItem(CreateMainSearchAdvertisers().Get());
    Idle();
    Click(toggle);
    Search(group);
    EXPECT_EQ(Caption(), L"Рекламодатели");
    EXPECT_EQ(Criterion(L"vesk_org_advertisers").vt, VT_BOOL);

    group.ClearAll();
    Idle();
    EXPECT_FALSE(toggle.IsChecked());
}

TEST_F(SearchGroup, PluginsChangeOnlyThePicturesOfTheirOwnGroups) {
    const auto picture = GetDefaultRasterLoader().CreateRaster(kPicture).As<IUnknown>();
    VeskSearchGroup& group = AddGroup();
    EXPECT_THROW(group.SetGroupImageTooltip(L"О группе"), std::runtime_error);

    group.SetGroupImage(picture.Get());
    group.SetGroupImageTooltip(L"О группе");
    AddPhoneField(group);
    Idle();
    const CXTPControl& image = *group.GetControls().GetAt(1);
    EXPECT_EQ(Width(image.GetRect()), 32);
    EXPECT_EQ(image.GetToolTip()->title, L"Группа");
    EXPECT_EQ(image.GetToolTip()->text, L"О группе");

    group.SetGroupImage(nullptr);
    EXPECT_FALSE(image.GetImage(32));
    EXPECT_EQ(group.GetItems().size(), 4u);

    group.SetStandardGroupImage(kPicture);
    EXPECT_THROW(group.SetGroupImage(picture.Get()), std::runtime_error);
    EXPECT_THROW(context->GetMainSearchGroup()->SetGroupImage(picture.Get()), std::runtime_error);
    EXPECT_TRUE(image.GetImage(32));
}

TEST_F(SearchGroup, TheMainGroupKeepsItsOrderAndTakesOneToggleForAdvertisers) {
    VeskMainSearchRibbonGroup& group = *context->GetMainSearchGroup();
    group.AddAdvertisers();
    group.AddAdvertisers();

    std::vector<std::wstring> captions;
    for (const CXTPControlPtr& control : group.GetControls())
        captions.push_back(control->GetCaption());
    EXPECT_THAT(captions, testing::ElementsAre(L"   &Каталог   ", L"Что", L"Где", L"Расширенный поиск", L"Очистить",
                                               L"Рекламодатели", L"Найти"));
}
