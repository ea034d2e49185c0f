#include "app/view/options/RuntimeOptions.h"

#include "app/view/options/RecentUsedBases.h"
#include "core/registry/SettingsKeys.h"
#include "platform/sync/WallClock.h"

#include <gmock/gmock.h>

using namespace VeskCommon;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// The options of a view that notes what it is told after its start.
struct View {
    explicit View(const std::wstring& city = L"Город", bool antiAliasing = false)
        : options(city, antiAliasing, [this](RuntimeOptions&, OptionChange change) { told.push_back(change); }) {
        told.clear();
    }

    std::vector<OptionChange> told;
    RuntimeOptions options;
};

std::vector<std::wstring> NewestFirst(const RecentUsedBases& bases) {
    std::vector<std::wstring> paths;
    bases.FindNewest([&](const std::wstring& path) {
        paths.push_back(path);
        return false;
    });
    return paths;
}

TEST(RuntimeOptions, AChangeReachesEveryViewButAntialiasingOnlyItsOwn) {
    View first(L"Первый"), second(L"Второй", true);
    EXPECT_FALSE(first.options.GetDirectoryLeft()->Set(true));
    EXPECT_THAT(second.told, IsEmpty());

    EXPECT_TRUE(first.options.GetDirectoryLeft()->Set(false));
    EXPECT_TRUE(second.options.GetMapAntiAliasing()->Set(false));
    EXPECT_FALSE(second.options.GetDirectoryLeft()->Get());
    EXPECT_THAT(first.told, ElementsAre(OptionChange::DirectoryLeft));
    EXPECT_THAT(second.told, ElementsAre(OptionChange::DirectoryLeft, OptionChange::MapAntiAliasing));

    second.options.Save();
    EXPECT_EQ(OpenSettingsKeyRead(L"Второй")->GetDword(L"AntiAliasingOn"), 0u);
    EXPECT_EQ(OpenSettingsKeyRead()->GetDword(L"DirectoryLeft"), 0u);
}

TEST(RuntimeOptions, OnlyChangedValuesAreWrittenAndTheRouteKindAtOnce) {
    const RECT placed{-5, 2, 1000, -300};
    {
        View view;
        view.options.GetLastWindowRectangle()->Set(placed);
        view.options.GetRouteTransportType()->Set(L"car");
        EXPECT_EQ(OpenSettingsKeyRead()->GetString(L"RouteTransportType"), L"car");
        EXPECT_EQ(OpenSettingsKeyRead()->GetQword(L"LastWindowRectangle", 1), 1u);
    }
    EXPECT_EQ(OpenSettingsKeyRead()->GetQword(L"LastWindowRectangle"), 0xFED4'03E8'0002'FFFBu);
    EXPECT_EQ(OpenSettingsKeyRead()->GetDword(L"SmoothPan", 7), 7u);

    OpenSettingsKeyWrite()->SetString(L"MapColorIdentify", L"of another type");
    View next;
    EXPECT_EQ(next.options.GetLastWindowRectangle()->Get(), placed);
    EXPECT_EQ(next.options.GetMapColorIdentify()->Get(), 0xFFu);
    EXPECT_EQ(next.options.GetShowRubricatorOnStartup()->Get(), std::nullopt);
}

TEST(RuntimeOptions, ACitysPseudo3DCountsUntilItIsSwitchedAnywhere) {
    OpenSettingsKeyWrite(L"Плоский")->SetDword(L"Pseudo3DOn", 0);
    View flat(L"Плоский"), raised;
    EXPECT_FALSE(flat.options.GetMapPseudo3D()->Get());
    EXPECT_TRUE(raised.options.GetMapPseudo3D()->Get());

    raised.options.GetMapPseudo3D()->Set(false);
    raised.options.GetMapPseudo3D()->Set(true);
    EXPECT_TRUE(flat.options.GetMapPseudo3D()->Get());
    EXPECT_THAT(flat.told, ElementsAre(OptionChange::MapPseudo3D, OptionChange::MapPseudo3D));
}

TEST(RuntimeOptions, TheWheelTurnsRoundOnlyForAUserOfAnEarlierVersion) {
    EXPECT_TRUE(View().options.GetMapMouseWheelInv()->Get());
    RecentUsedBases().Add(L"/cities/first.jqdat");
    EXPECT_TRUE(View().options.GetMapMouseWheelInv()->Get());

    OpenSettingsKeyWrite()->DeleteValue(L"MapMouseWheelInv");
    EXPECT_FALSE(View().options.GetMapMouseWheelInv()->Get());
    OpenSettingsKeyWrite(L"Common\\RecentlyUsed")->DeleteValue(L"/cities/first.jqdat");
}

TEST(RecentUsedBases, AreOrderedByTimeOfUse) {
    const auto key = OpenSettingsKeyWrite(L"Common\\RecentlyUsed");
    for (const auto& [path, time] : {std::pair{L"/b", L"20"}, {L"/a", L"-3"}, {L"/bad", L"2x"}, {L"/c", L"20"}})
        key->SetString(path, time);
    RecentUsedBases bases;
    EXPECT_THAT(NewestFirst(bases), ElementsAre(L"/c", L"/b", L"/a"));

    bases.Add(L"/c");
    bases.Add(L"/a");
    EXPECT_THAT(NewestFirst(bases), ElementsAre(L"/a", L"/c", L"/b"));
    EXPECT_EQ(NewestFirst(RecentUsedBases()), NewestFirst(bases));
}

TEST(RecentUsedBases, TheLastOneIsTheNewestAlsoAfterAClockThatWasAhead) {
    const auto key = OpenSettingsKeyWrite(L"Common\\RecentlyUsed");
    for (const auto& [path, time] : {std::pair{L"/a", L"4000000002"}, {L"/b", L"4000000001"}, {L"/c", L"20"}})
        key->SetString(path, time);
    RecentUsedBases().Add(L"/c");
    EXPECT_THAT(NewestFirst(RecentUsedBases()), ElementsAre(L"/c", L"/a", L"/b"));

    // As an older version stores it.
    key->SetString(L"/b", std::to_wstring(GetWallClockSeconds() + 1));
    EXPECT_THAT(NewestFirst(RecentUsedBases()), ElementsAre(L"/b", L"/c", L"/a"));
}

} // namespace
