#include "platform/windows/TestDrive.h"
#include "plugins/layers/document/testing/TestDocument.h"
#include "testing/ScriptedServer.h"

#include <gtest/gtest.h>

using namespace LumoLayer;

namespace {

constexpr const char* kPoints = "<kml><Document><Placemark><Point/></Placemark><Placemark><Point/></Placemark>"
                                "<Folder/></Document></kml>";

/// A group that was made before the timers started.
TUIGroup& AddGroup(TestCity& city, const std::wstring& name, const std::wstring& source, LONG interval = 0) {
    auto& group = city.document->Make<TUIGroup>();
    group.FName = name;
    group.FSource = source;
    group.FOnceOnly = interval == 0;
    group.FIntervalMs = interval;
    return group;
}

TEST(TUIGroup, IsReadAtItsIntervalsAndSoonAfterAChange) {
    TestDrive drive;
    TestCity city;
    const std::wstring file = city.File("points.kml", kPoints);
    TUIGroup& once = AddGroup(city, L"a", file);
    TUIGroup& often = AddGroup(city, L"b", file, 2000); // which is too often
    AddGroup(city, L"c", file, 12'000);
    AddGroup(city, L"d", L"", 5000);
    AddGroup(city, L"e", city.Path("absent.kml"), 5000);
    city.document->UpdateAll();
    const auto wait = [&](DWORD milliseconds) {
        drive.Advance(milliseconds);
        return std::exchange(city.reloaded, {});
    };
    EXPECT_EQ(wait(20'000), L"");

    city.document->StartGroupTimers();
    EXPECT_EQ(wait(4999), L"");
    EXPECT_EQ(wait(1), L"b");
    EXPECT_EQ(wait(10'000), L"bcb");
    EXPECT_EQ(often.ChildCount(), 3);
    EXPECT_EQ(once.ChildCount(), 0);

    TUIProxy(once).Commit();
    EXPECT_EQ(wait(399), L"");
    EXPECT_EQ(wait(1), L"a");
    EXPECT_EQ(once.ChildCount(), 3);

    often.PauseTimer();
    EXPECT_EQ(wait(5000), L"");
    often.ResumeTimer();
    EXPECT_EQ(wait(5000), L"cb");
}

TEST(TUIGroup, StaysAsItIsWhileTheUserEdits) {
    TestDrive drive;
    TestCity city;
    TUIGroup& group = AddGroup(city, L"a", city.File("points.kml", kPoints));
    city.document->StartGroupTimers();
    city.document->PauseGroupTimers();
    group.UpdatePresentation(); // as for showing what is edited
    drive.Advance(60'000);
    EXPECT_EQ(group.ChildCount(), 0);
    city.document->StartGroupTimers();
    drive.Advance(400);
    EXPECT_EQ(group.ChildCount(), 3);
}

TEST(TUIGroup, KeepsItsContentWhenTheSourceHasNone) {
    TestDrive drive;
    TestCity city;
    const std::wstring file = city.File("points.kml", kPoints);
    TUIGroup& group = AddGroup(city, L"a", file);
    city.document->StartGroupTimers();
    for (const auto& [bytes, count] :
         {std::pair(kPoints, 3), {"<kml><Docum", 3}, {"<html/>", 3}, {"<kml/>", 3}, {"<kml><Folder/></kml>", 1}}) {
        city.File("points.kml", bytes);
        group.UpdatePresentation();
        drive.Advance(400);
        EXPECT_EQ(group.ChildCount(), count) << bytes;
    }
}

TEST(TUIGroup, HasItsPicturesBeforeItChanges) {
    const auto style = [](const std::string& address) {
        return "<Style><IconStyle><Icon><href>" + address + "</href></Icon></IconStyle></Style>";
    };
    ScriptedServer pictures({HttpAnswer(200, "", "\x89PNG\r\n\x1A\npicture"), HttpAnswer(404)});
    const std::string url = Platform::ToUtf8(pictures.Url());
    ScriptedServer server({HttpAnswer(200, "",
                                      "<kml><Document>" + style(url + "/good.png") + style(url + "/bad.png") +
                                          style(url + "/bad.png") + "<Folder/></Document></kml>")});
    TestDrive drive;
    TestCity city;
    TUIGroup& group = AddGroup(city, L"a", server.Url() + L"/a.kml");
    city.document->StartGroupTimers();
    group.UpdatePresentation();
    drive.Advance(400);
    EXPECT_EQ(group.ChildCount(), 1);
    EXPECT_EQ(pictures.Requests().size(), 2);                      // the absent one is asked for once
    EXPECT_TRUE(std::filesystem::is_empty(city.folder / "files")); // which another's picture of that name may be in
}

TEST(TUIGroup, MayGoWhileTheServerStalls) {
    struct OpenCity {
        OpenCity() {
            thread.Run([&] { city = std::make_unique<TestCity>(); });
        }
        ~OpenCity() {
            thread.Run([&] { city = nullptr; });
        }
        void AddGroups(const std::wstring& url) {
            stalled = &AddGroup(*city, L"a", url);
            AddGroup(*city, L"b", city->File("points.kml", kPoints));
            city->document->StartGroupTimers();
            city->document->UpdateAll();
        }

        WindowThread thread;
        std::unique_ptr<TestCity> city;
        TUIGroup* stalled = nullptr;
    };
    ScriptedServer server({});
    TestDrive drive;
    OpenCity cities[2];
    for (OpenCity& open : cities)
        open.thread.Run([&] { open.AddGroups(server.Url() + L"/a.kml"); });
    drive.Advance(400);
    for (const OpenCity& open : cities)
        EXPECT_TRUE(open.city->document->IsReloading());

    cities[0].thread.Run([&] {
        TUIDocument& document = *cities[0].city->document;
        EXPECT_TRUE(document.OpenFile(L"points.kml", false, {}).first);
        EXPECT_TRUE(document.SaveUserPart(L"own.kmz"));
        document.RemoveChild(*cities[0].stalled);
    });
    cities[1].thread.Run([&] { cities[1].city->document->Close(); });
    drive.Advance(5000);
    EXPECT_EQ(cities[0].city->reloaded, L"b"); // whose turn had to wait
    EXPECT_EQ(cities[1].city->reloaded, L"");
    for (const OpenCity& open : cities)
        EXPECT_FALSE(open.city->document->IsReloading());
}

} // namespace
