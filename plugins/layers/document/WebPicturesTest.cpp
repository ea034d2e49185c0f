#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/TestDrive.h"
#include "plugins/layers/document/testing/TestDocument.h"
#include "plugins/layers/testing/Pixel.h"
#include "testing/ScriptedServer.h"

#include <gtest/gtest.h>

using namespace LumoLayer;

namespace {

/// A point with a style of its own for each address.
std::string Points(const std::vector<std::string>& addresses) {
    std::string styles, points;
    for (const std::string& address : addresses) {
        const std::string id = std::to_string(styles.size());
        styles += "<Style id='" + id + "'><IconStyle><heading>5</heading><Icon><href>" + address +
                  "</href></Icon><hotSpot x='1' y='0' xunits='pixels' yunits='fraction'/></IconStyle></Style>";
        points +=
            "<Placemark><styleUrl>#" + id + "</styleUrl><Point><coordinates>1,2</coordinates></Point></Placemark>";
    }
    return "<kml><Document>" + styles + points + "</Document></kml>";
}

const TUIPoint& PointAt(const TestCity& city, int index) {
    return dynamic_cast<const TUIPoint&>(city.document->Child(index));
}

/// Whoever has sent the file may name hosts on the Internet only. A proxy knows them all.
void UseProxy(TestCity& city, const ScriptedServer& proxy) {
    city.parser->FileManager().proxySettings = {TRegRecord::kOwnProxy, L"127.0.0.1", proxy.Port()};
}

TEST(WebPictures, ComeLaterAndOnce) {
    const ScriptedServer proxy({HttpAnswer(404), HttpAnswer(200, "", kPixel)});
    TestDrive drive;
    TestCity city;
    UseProxy(city, proxy);
    const std::string good = "http://host.invalid/good.php?size=1", bad = "http://host.invalid/bad.png",
                      near = "http://127.0.0.1/a.png";
    city.Reader().OpenFile(city.File("a.kml", Points({bad, good, good, near})), false, {});
    EXPECT_EQ(PointAt(city, 1).FIconName, L"defpin.png");
    drive.Advance(2'000);
    for (const int index : {1, 2}) {
        EXPECT_EQ(*PointAt(city, index).FIcon, kPixel);
        EXPECT_EQ(PointAt(city, index).FIconName, L"good.php.png");
        EXPECT_EQ(PointAt(city, index).FHotX, 1);
    }
    EXPECT_EQ(PointAt(city, 0).FIconName, L"defpin.png");
    EXPECT_EQ(proxy.Requests().size(), 2);

    // What has not come is not forgotten.
    ASSERT_TRUE(city.Writer().SaveUserPart(L"own.kml"));
    city.document->RemoveBothParts();
    ASSERT_EQ(city.Reader().AppendUserPart(L"own.kml"), OpenResult::Done);
    for (const auto& [index, address] : {std::pair(0, bad), {3, near}}) {
        ASSERT_TRUE(PointAt(city, index).FWebPicture);
        EXPECT_EQ(PointAt(city, index).FWebPicture->FAddress, Platform::FromUtf8(address));
        EXPECT_EQ(PointAt(city, index).FIconHeading, 5);
    }
    EXPECT_FALSE(PointAt(city, 1).FWebPicture);
    EXPECT_EQ(*PointAt(city, 1).FIcon, kPixel);
}

TEST(WebPictures, AreNotTheUsersLostOnes) {
    TestDrive drive;
    WindowThread thread;
    std::optional<TestCity> city;
    thread.Run([&] {
        city.emplace();
        const std::wstring own = city->File("own.kml", Points({"files/none.png"}));
        ASSERT_EQ(city->Reader().AppendUserPart(own), OpenResult::Done);
        city->Reader().OpenFile(city->File("a.kml", Points({"b.png"})), false, {});
    });
    drive.Advance(5'000);
    EXPECT_EQ(GetForegroundWindow(), nullptr) << "no word of the Internet";
    thread.Run([&] { city.reset(); });
}

TEST(WebPictures, OfAStrangerAreMarkedWhereverTheyStand) {
    TestCity city;
    const std::string style = "<Style id='a'><IconStyle><Icon><href>http://127.0.0.1/a.png</href></Icon></IconStyle>"
                              "</Style>",
                      place = "<Point><coordinates>1,2</coordinates></Point>";
    for (const std::string& content :
         {style + "<Placemark><styleUrl>#a</styleUrl>" + place + "</Placemark>",
          "<Placemark>" + style + place + "</Placemark>",
          "<StyleMap id='m'><Pair>" + style + "</Pair></StyleMap><Placemark><styleUrl>#m</styleUrl>" + place +
              "</Placemark>"}) {
        const std::wstring file = city.File("a.kml", "<kml><Document>" + content + "</Document></kml>");
        const auto* point = dynamic_cast<TUIPoint*>(city.Reader().OpenFile(file, false, {}).first);
        ASSERT_TRUE(point && point->FWebPicture) << content;
        EXPECT_TRUE(point->FWebPicture->FForeign) << content;
    }
}

TEST(WebPictures, OfTheUsersOwnNetworkGoToNoStranger) {
    const ScriptedServer server({HttpAnswer(200, "", kPixel)});
    TestDrive drive;
    TestCity city;
    const std::string layer = Points({Platform::ToUtf8(server.Url()) + "/camera.png"});
    ASSERT_EQ(city.Reader().AppendUserPart(city.File("own.kml", layer)), OpenResult::Done);
    drive.Advance(1'000);
    ASSERT_EQ(PointAt(city, 0).FIconName, L"camera.png");
    city.Reader().OpenFile(city.File("a.kml", layer), false, {});
    drive.Advance(1'000);
    EXPECT_EQ(PointAt(city, 1).FIconName, L"defpin.png");
}

TEST(WebPictures, MayLieBesideTheirLayer) {
    const ScriptedServer server({HttpAnswer(200, "", Points({"icons/a 1.png", "/b.png", "http://127.0.0.2/c.png"}))});
    TestDrive drive;
    TestCity city;
    city.Reader().OpenFile(server.Url() + L"/maps/a.kml", false, {});
    ASSERT_EQ(city.document->ChildCount(), 3);
    for (const auto& [index, address, isForeign] : {std::tuple(0, server.Url() + L"/maps/icons/a%201.png", false),
                                                    {1, server.Url() + L"/b.png", false},
                                                    {2, std::wstring(L"http://127.0.0.2/c.png"), true}}) {
        ASSERT_TRUE(PointAt(city, index).FWebPicture);
        EXPECT_EQ(PointAt(city, index).FWebPicture->FAddress, address);
        EXPECT_EQ(PointAt(city, index).FWebPicture->FForeign, isForeign);
    }
}

TEST(WebPictures, ComeWhenThereIsAConnection) {
    using Then = ScriptedServer::Then;
    const std::string picture = HttpAnswer(200, "", kPixel);
    const ScriptedServer proxy({{"", Then::Close}, HttpAnswer(503), picture, picture, picture});
    TestDrive drive;
    WindowThread thread;
    std::optional<TestCity> city;
    thread.Run([&] {
        city.emplace();
        UseProxy(*city, proxy);
        std::string layers = Points({"http://host.invalid/a.png", "http://host.invalid/b.png", "http://far.invalid/"});
        layers.insert(layers.rfind("</Document>"), "<GroundOverlay/>");
        city->Reader().OpenFile(city->File("a.kml", layers), false, {});
    });
    drive.Advance(2'000);
    const HWND box = GetForegroundWindow();
    const std::wstring remark = GetWindowTextW(GetDlgItem(box, kMessageBoxTextId));
    EXPECT_TRUE(remark.starts_with(L"Файл открыт не полностью, не показано: 1 ")) << remark.c_str();
    EXPECT_NE(remark.find(L".\n\nНе удалось загрузить значки"), remark.npos);
    drive.TapKey(VK_RETURN);
    drive.Advance(5'000);
    EXPECT_EQ(GetForegroundWindow(), nullptr);
    EXPECT_EQ(proxy.Requests().size(), 2) << "one for each host";
    drive.Advance(24'000);
    EXPECT_EQ(GetForegroundWindow(), nullptr);
    drive.Advance(3'000);
    for (const int index : {0, 1, 2})
        EXPECT_EQ(*PointAt(*city, index).FIcon, kPixel);
    thread.Run([&] { city.reset(); });
}

TEST(WebPictures, WaitForNoOtherHost) {
    const ScriptedServer silent({}), server({HttpAnswer(200, "", kPixel)});
    TestDrive drive;
    WindowThread thread;
    std::optional<TestCity> city;
    thread.Run([&] {
        city.emplace();
        const std::string addresses[] = {Platform::ToUtf8(silent.Url()) + "/a.png",
                                         "http://localhost:" + std::to_string(server.Port()) + "/b.png"};
        const std::wstring own = city->File("own.kml", Points({addresses[0], addresses[1]}));
        ASSERT_EQ(city->Reader().AppendUserPart(own), OpenResult::Done);
        ASSERT_TRUE(city->Reader().ShowAll());
    });
    drive.Advance(1'000);
    ASSERT_TRUE(PointAt(*city, 1).FIcon);
    EXPECT_EQ(*PointAt(*city, 1).FIcon, kPixel);
    thread.Run([&] { city.reset(); });
}

TEST(WebPictures, KeepNoFileWaiting) {
    const ScriptedServer proxy({});
    TestDrive drive;
    TestCity city;
    UseProxy(city, proxy);
    city.document->FReloads.StartGroupTimers();
    const auto work = [&](TUIObject&) { drive.Advance(6'000); };
    const std::string group = "<kml><Folder><refresh><Link><href>http://host.invalid/a.kml</href></Link></refresh>"
                              "</Folder></kml>";
    for (const std::string& layers : {group, Points({"http://host.invalid/a.png"})}) {
        city.Reader().OpenFile(city.File("a.kml", layers), false, work);
        EXPECT_TRUE(proxy.Requests().empty()) << layers;
    }
}

} // namespace
