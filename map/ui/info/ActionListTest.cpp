#include "api/rows/Features.h"
#include "api/util/rasters/Rasters.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/text/Conversion.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/info/ActionContentPrepareHelper.h"
#include "map/ui/testing/TestCustomizer.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

using namespace VeskCore;

namespace {

std::wstring Item(const std::wstring& placementCode, const std::wstring& parts) {
    return L"<action_item placement_code='" + placementCode + L"'>" + parts + L"</action_item>";
}

std::wstring TextItem(const std::wstring& placementCode, const std::wstring& text) {
    return Item(placementCode, L"<text>" + text + L"</text>");
}

ComPtr<TestCustomizer> Offering(const std::wstring& items) {
    return MakeObject<TestCustomizer>(L"<list>" + items + L"</list>");
}

class ActionList : public testing::Test {
protected:
    std::wstring HtmlOf(const std::vector<ComPtr<TestCustomizer>>& customizers, std::size_t builtInCount = 0) {
        ActionContentPrepareHelper helper(*m_house.Get(), builtInCount, *images.Get());
        for (const auto& customizer : customizers)
            helper.CollectFromCustomizer(*customizer.Get());
        return helper.MakeHtml();
    }

    ComPtr<VeskUtil::RasterSetGroup> images = MakeObject<VeskUtil::RasterSetGroup>();

private:
    BaseViewThreadContext m_context{AnsiToWide(Testing::SampleTownPath().string())};
    ComPtr<IFeature> m_house = CreateMapFeature(
        m_context.GetCOMDatabase(), m_context.GetCity().GetMapProject().GetLayerByName("UMLRHOUS")->GetId(), 1);
};

TEST_F(ActionList, PartsBecomeTextsPicturesAndLinks) {
    const std::wstring parts = L"<img src='pin'/><text>я&amp;nbsp;</text><other/>"
                               L"<text action_code='go:1'>туда</text><img action_code='go:2' src='go'/>";
    EXPECT_EQ(HtmlOf({Offering(L"<note/>" + Item(L"2000", parts))}),
              L"<div><img src=\"pin\">я&nbsp;<a style=\"color:#0066cc;\" href=\"go:1\">туда</a>"
              L"<a href=\"go:2\"><img src=\"go\"></a></div>");
}

TEST_F(ActionList, ABadItemCostsOnlyItself) {
    for (const std::wstring& bad : {
             TextItem(L"", L"x"),
             TextItem(L"2000", L""),
             TextItem(L"2000", L"&lt;b&gt;x"),
             Item(L"2000", L"<text>x</text><img/>"),
             Item(L"2000", L"<img src='a b'/>"),
             Item(L"2000", L"<img src='a&quot;'/>"),
             Item(L"2000", L"<text action_code='a&quot;onclick'>x</text>"),
             Item(L"2000", L"<other action_code='a&gt;'/>"),
         })
        EXPECT_EQ(HtmlOf({Offering(bad + TextItem(L"3000", L"good"))}), L"<div>good</div>") << WideToAnsi(bad);
}

TEST_F(ActionList, PluginsKeepToTheirPlacesAndEqualPlacesKeepTheirOrder) {
    const auto builtIn = Offering(TextItem(L"9000", L"last") + TextItem(L"0500", L"own"));
    const auto first = Offering(TextItem(L"8999", L"d") + TextItem(L"0999", L"no") + TextItem(L"1000", L"a") +
                                TextItem(L"9000", L"no") + TextItem(L"10000", L"no") + TextItem(L"1000", L"b"));
    const auto second = Offering(TextItem(L"1000", L"c"));

    EXPECT_EQ(HtmlOf({builtIn, first, second}, 1),
              L"<div>own</div><div>a</div><div>b</div><div>c</div><div>d</div><div>last</div>");
}

TEST_F(ActionList, ABrokenCustomizerStillTakesItsTurn) {
    const auto failing = Offering(TextItem(L"0100", L"no"));
    failing->fails = true;
    const auto malformed = Offering(TextItem(L"0100", L"no") + L"<action_item>");
    const auto plugin = Offering(TextItem(L"0100", L"no") + TextItem(L"1000", L"plug-in"));

    EXPECT_EQ(HtmlOf({failing, malformed, plugin}, 2), L"<div>plug-in</div>");
}

TEST_F(ActionList, OnlyThoseWhoContributeBringPictures) {
    const auto withPicture = [](const wchar_t* name, const std::wstring& placementCode) {
        const auto set = VeskUtil::CreateRasterSet();
        Tell(set, &IRasterSetEdit::Add, name, CreateRasterFromResource(nullptr, 379));
        const auto customizer = Offering(TextItem(placementCode, L"x"));
        customizer->images = set.As<IRasterSet>();
        return customizer;
    };
    HtmlOf({withPicture(L"refused", L"0001"), withPicture(L"taken", L"1000")});

    const auto pictures = VeskUtil::ReadImageMap(images);
    EXPECT_TRUE(pictures->Get(L"taken"));
    EXPECT_FALSE(pictures->Get(L"refused"));
}

} // namespace
