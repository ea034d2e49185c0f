#include "plugins/layers/coords/TCoordStyleFrame.h"

#include "platform/windows/EditControl.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/TestDrive.h"
#include "plugins/layers/document/testing/TestDocument.h"

#include <gtest/gtest.h>

namespace LumoLayer {
namespace {

constexpr int rbCoordsCoord = 10, edCoordLat = 12, edCoordLon = 14, rbCoordsAddr = 15, edCoordStreet = 19;

/// The map reaches from 0 to 1000 degrees.
class CoordinatesPage : public testing::Test {
protected:
    CoordinatesPage() {
        thread.Run([&] {
            dialog.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 360, 240}});
            frame = std::make_unique<TCoordStyleFrame>(city.view, city.map, dialog.Handle(),
                                                       [this](bool byAddress) { choices += byAddress ? 'a' : 'c'; });
        });
    }

    ~CoordinatesPage() override {
        thread.Run([&] {
            frame = nullptr;
            dialog.Destroy();
        });
    }

    void Load(TUIProxy& proxy, double latitude, double longitude) {
        proxy.FLatitude = latitude;
        proxy.FLongitude = longitude;
        thread.Run([&] { frame->Load(proxy); });
    }

    HWND Item(int id) const { return GetDlgItem(frame->Handle(), id); }

    void Click(int id) {
        SendMessageW(Item(id), BM_CLICK, 0, 0);
        drive.Settle();
    }

    /// The text of the message that shows, and is answered.
    std::wstring Answer(int button) {
        const HWND box = GetForegroundWindow();
        if (box == dialog.Handle())
            return L"";
        const std::wstring text = GetWindowTextW(GetDlgItem(box, kMessageBoxTextId));
        SendMessageW(GetDlgItem(box, button), BM_CLICK, 0, 0);
        drive.Settle();
        return text;
    }

    TestCity city;
    std::string choices;
    TestDrive drive;
    WindowObject dialog;
    std::unique_ptr<TCoordStyleFrame> frame;
    WindowThread thread;
};

TEST_F(CoordinatesPage, SavesWhatItShowsWithItsSign) {
    for (const TUIKind kind : {TUIKind::Point, TUIKind::Line}) {
        TUIProxy proxy(kind, *city.document);
        proxy.FByAddress = true;
        proxy.FStreet = L"Мира";
        Load(proxy, -33.5, 151.25);
        const bool isPoint = kind == TUIKind::Point;
        EXPECT_EQ(IsWindowEnabled(Item(rbCoordsAddr)), isPoint);
        EXPECT_EQ(!(GetWindowLongPtrW(Item(edCoordLat), GWL_STYLE) & ES_READONLY), isPoint);

        proxy.FLatitude = proxy.FLongitude = 0;
        thread.Run([&] { frame->Store(proxy); });
        EXPECT_DOUBLE_EQ(proxy.FLatitude, -33.5);
        EXPECT_DOUBLE_EQ(proxy.FLongitude, 151.25);
        EXPECT_EQ(proxy.FByAddress, isPoint);
        EXPECT_EQ(proxy.FStreet, L"Мира");
    }
}

TEST_F(CoordinatesPage, IsNotLeftWithAnIncompleteCoordinate) {
    TUIProxy proxy(TUIKind::Point, *city.document);
    Load(proxy, 55.5, 61);
    thread.Run([&] {
        SetFocus(Item(edCoordLat));
        SendMessageW(Item(edCoordLat), EM_SETSEL, 5, 7);
    });
    drive.TapKey(VK_DELETE);
    const std::wstring message =
        L"Координаты введены неверно. Требуемый формат:\r\nШирота:   XX° XX' XX.XX\"\r\nДолгота:  XX° XX' XX.XX\"";
    drive.TapKey(VK_TAB);
    EXPECT_EQ(Answer(IDOK), message);
    EXPECT_EQ(Answer(IDOK), L"");
    thread.Run([&] { EXPECT_EQ(GetFocus(), Item(edCoordLat)); });

    bool isValid = true;
    thread.Start([&] { isValid = frame->ValidateCoordinates(); });
    EXPECT_EQ(Answer(IDOK), message);
    EXPECT_FALSE(isValid);
    thread.Run([&] {
        frame->DropMasks();
        EXPECT_TRUE(frame->ValidateCoordinates());
        frame->ShowPosition({61, 55.5});
        frame->Load(proxy);
        EXPECT_TRUE(frame->ValidateCoordinates());
    });
}

TEST_F(CoordinatesPage, AsksBeforeItSavesAPlaceThatIsNotOnTheMap) {
    TUIProxy proxy(TUIKind::Point, *city.document);
    bool isAccepted = false;
    const auto check = [&] { isAccepted = frame->Check(); };
    Load(proxy, 55.5, 61);
    thread.Start(check);
    EXPECT_TRUE(isAccepted);

    Load(proxy, -55.5, 61);
    for (const bool accept : {false, true}) {
        thread.Start(check);
        EXPECT_EQ(Answer(accept ? IDYES : IDNO),
                  L"Координаты объекта выходят за пределы карты.\r\nПродолжить сохранение?");
        EXPECT_EQ(isAccepted, accept);
    }

    Click(rbCoordsAddr);
    EXPECT_EQ(choices, "a");
    EXPECT_FALSE(IsWindowEnabled(Item(edCoordLon)));
    EXPECT_FALSE(IsWindowEnabled(Item(edCoordStreet))) << "without a city";
    thread.Start(check);
    EXPECT_EQ(Answer(IDNO), L"Введен несуществующий адрес.\r\nПродолжить сохранение?");
    Click(rbCoordsCoord);
    EXPECT_EQ(choices, "ac");
    EXPECT_TRUE(IsWindowEnabled(Item(edCoordLon)));
}

} // namespace
} // namespace LumoLayer
