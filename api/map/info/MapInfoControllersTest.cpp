#include "map/ui/info/BuiltInControllers.h"
#include "map/ui/testing/MapInfoFixture.h"
#include "map/ui/testing/TestCustomizer.h"
#include "map/view/callouts/JQCallout.h"

using namespace VeskCore;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

/// A plug-in's controller, whose tab is one link.
class PluginController final : public Object<IMapInfoController> {
public:
    explicit PluginController(std::wstring title) : m_title(std::move(title)) {}

    HRESULT Check(IFeature* feature, VARIANT_BOOL* accepted) override {
        return ApiResult(accepted, [&] {
            checkedType = Ask(QueryAs<IDataRow>(feature), &IDataRow::get_Type);
            return true;
        });
    }

    HRESULT get_Title(BSTR* title) override {
        return ApiResult(title, [&] { return m_title; });
    }

    HRESULT Fill(IFeature*, ICalloutTab* tab) override {
        return ApiCall([&] {
            Tell(tab, &ICalloutTab::put_Text, kText);
            if (onFill)
                onFill();
        });
    }

    HRESULT OnTabAction(ICalloutTab*, BSTR action) override {
        actions.emplace_back(BstrView(action));
        return S_OK;
    }

    static constexpr const wchar_t* kText = LR"(<a href="go:1" style="display: block; height: 40px">Ссылка</a>)";

    std::function<void()> onFill;
    std::wstring checkedType;
    std::vector<std::wstring> actions;

private:
    std::wstring m_title;
};

class MapInfoControllers : public MapInfoFixture {
protected:
    ComPtr<PluginController> Add(const wchar_t* title) const {
        const auto controller = MakeObject<PluginController>(title);
        EXPECT_EQ(Controllers()->AddController(controller.Get()), S_OK);
        return controller;
    }

    std::vector<std::wstring> TitlesOfPark() const { return TitlesOf(OpenCallout("UMLRPLCS", 7)); }
};

TEST_F(MapInfoControllers, AControllerStaysUntilRemovedAsOftenAsAdded) {
    const auto plugin = Add(L"Своя");
    EXPECT_EQ(Controllers()->AddController(plugin.Get()), S_OK);
    EXPECT_EQ(Controllers()->RemoveController(plugin.Get()), S_OK);
    EXPECT_THAT(TitlesOfPark(), ElementsAre(L"Информация", L"Своя"));

    EXPECT_EQ(Controllers()->RemoveController(plugin.Get()), S_OK);
    EXPECT_THAT(TitlesOfPark(), ElementsAre(L"Информация"));
    EXPECT_EQ(Controllers()->RemoveController(plugin.Get()), E_INVALIDARG);
    EXPECT_EQ(Controllers()->AddController(nullptr), E_INVALIDARG);
}

TEST_F(MapInfoControllers, FindsAControllerByItsTag) {
    Add(L"Без метки");
    ComPtr<IMapInfoController> found;
    EXPECT_EQ(Controllers()->FindMapInfoController(Bstr(kSightControllerTag).Get(), found.Receive()), S_OK);
    EXPECT_EQ(Ask(found, &IMapInfoController::get_Title), L"Памятники");
    EXPECT_EQ(Controllers()->FindMapInfoController(Bstr(L"vesk.mapinfo.sight").Get(), found.Receive()), S_FALSE);
    EXPECT_EQ(Controllers()->FindMapInfoController(Bstr(L"").Get(), found.Receive()), E_INVALIDARG);
}

TEST_F(MapInfoControllers, AFailureCostsOnlyItsOwnTabOrLinks) {
    Add(L"Сломанная")->onFill = [] { throw std::runtime_error("broken plug-in"); };
    const auto remover = Add(L"Целая"), removed = Add(L"Убранная");
    remover->onFill = [&] { Controllers()->RemoveController(removed.Get()); };

    const auto customization = Controller(kDefaultControllerTag).As<IObjectCustomization>();
    Tell(customization, &IObjectCustomization::RegisterCustomizer, MakeObject<TestCustomizer>(L"<action_list>"));
    Tell(customization, &IObjectCustomization::RegisterCustomizer, TestCustomizer::WithLink(L"1000", L"go"));

    const Callout callout = OpenCallout("UMLRPLCS", 7);
    EXPECT_THAT(TitlesOf(callout), ElementsAre(L"Информация", L"Целая"));
    EXPECT_THAT(HtmlOf(ActiveTab(callout)), HasSubstr(L"href=\"go\""));
}

TEST_F(MapInfoControllers, ASightInABuildingIsThatBuildingToAll) {
    const auto plugin = Add(L"Своя");
    const Callout callout = OpenCallout("UMLRPOIS", 6);

    EXPECT_EQ(plugin->checkedType, L"vesk_map_building");
    EXPECT_THAT(TitlesOf(callout), Contains(L"Информация"));
    EXPECT_EQ(Ask(ActiveTab(callout), &ICalloutTab::get_Title), L"Памятники");
    EXPECT_EQ(Ask(ActiveTab(callout), &ICalloutTab::get_Text), L"") << "the program's own tabs are hidden";
}

TEST_F(MapInfoControllers, ALinkReachesItsControllerWhileThatIsRegistered) {
    const auto plugin = Add(L"Своя");
    const Callout callout = OpenCallout("UMLRLREG", 1);
    EXPECT_EQ(Ask(ActiveTab(callout), &ICalloutTab::get_Text), PluginController::kText);

    const auto clickLink = [&] {
        Idle();
        const RECT page = callout.As<::Private::ICalloutInternal>()->GetShownCallout()->GetContentRect();
        POINT link{page.left + 10, page.top + 10};
        ClientToScreen(Map().Handle(), &link);
        drive.Click(link);
        drive.Advance(GetDoubleClickTime() + 1);
    };
    clickLink();
    Controllers()->RemoveController(plugin.Get());
    clickLink();
    EXPECT_THAT(plugin->actions, ElementsAre(L"go:1"));
}

} // namespace
