#include "core/dialogs/CImageHyperLink.h"

#include "core/dialogs/DialogItems.h"
#include "core/dialogs/ModalDialog.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/TestDrive.h"

#include <gmock/gmock.h>

#include <ranges>

namespace {

using testing::ElementsAre;

constexpr int kLink = 100;

class LinkDialog final : public ModalDialog {
public:
    VeskUtil::CImageHyperLink link;
    std::vector<std::wstring> events;

private:
    DialogTemplate GetTemplate() const override {
        using namespace DialogItems;
        return {.width = 300,
                .height = 80,
                .items = {Label(kLink, L"Ссылка", {0, 0, 300, 40}), Button(IDOK, L"OK", {0, 50, 80, 24})},
                .inPixels = true};
    }

    bool OnInitDialog() override { return link.SubclassWindow(Item(kLink)); }
    void OnClicked(int id) override { events.push_back(L"command " + std::to_wstring(id)); }
};

class CImageHyperLinkTest : public testing::Test {
protected:
    CImageHyperLinkTest() {
        thread.Start([&] { dialog.DoModal(); });
        Change([&] { link.SetHyperLinkExtendedStyle(HLINK_COMMANDBUTTON | HLINK_IMAGELEFT); });
    }

    void Change(const std::function<void()>& change) {
        thread.Run(change);
        drive.Settle();
    }

    POINT At(int x, int y) const {
        POINT point{x, y};
        ClientToScreen(link.Handle(), &point);
        return point;
    }

    /// The columns in which a pixel passes the test.
    std::vector<int> Columns(const std::function<bool(COLORREF)>& test) const {
        const ScreenPicture picture = CaptureWindow(link.Handle());
        std::vector<int> columns;
        for (int x = 0; x < picture.width; ++x)
            if (std::ranges::any_of(std::views::iota(0, picture.height), [&](int y) { return test(picture.At(x, y)); }))
                columns.push_back(x);
        return columns;
    }

    std::vector<int> Columns(COLORREF colour) const {
        return Columns([colour](COLORREF pixel) { return pixel == colour; });
    }

    TestDrive drive;
    LinkDialog dialog;
    VeskUtil::CImageHyperLink& link = dialog.link;
    WindowThread thread;
};

TEST_F(CImageHyperLinkTest, AClickOnTheTextRunsTheHandlerAndKeysSendTheCommand) {
    drive.Click(At(10, 8));
    Change([&] {
        link.SetHyperLink(L"target");
        link.SetClickHandler([&](const std::wstring& target) { dialog.events.push_back(target); });
    });
    drive.Click(At(20, 8));
    EXPECT_EQ(drive.ShownCursor(), LoadCursorW(nullptr, IDC_HAND));

    drive.Click(At(200, 8));
    EXPECT_EQ(drive.ShownCursor(), LoadCursorW(nullptr, IDC_ARROW));
    drive.MoveMouse(At(10, 8));
    drive.PressButton();
    drive.MoveMouse(At(10, 30));
    drive.ReleaseButton();

    drive.TapKey(VK_RETURN);
    drive.TapKey(VK_SPACE);
    EXPECT_THAT(dialog.events, ElementsAre(L"command 100", L"target", L"command 100", L"command 100"));
    EXPECT_TRUE(dialog.Handle());
}

TEST_F(CImageHyperLinkTest, ThePictureStandsBesideTheTextAndTurnsGreyWithIt) {
    constexpr COLORREF kBlue = RGB(0, 0, 255);
    constexpr UINT kProgramIcon = 128, kIconSide = 64;
    drive.TapKey(VK_TAB);
    Change([&] { EXPECT_TRUE(link.SetImage(kProgramIcon)); });
    EXPECT_EQ(Columns(kBlue).at(0), kIconSide + 5);
    drive.Click(At(30, 30));
    EXPECT_THAT(dialog.events, ElementsAre(L"command 100"));

    const auto isColourful = [](COLORREF pixel) { return GetBValue(pixel) - GetRValue(pixel) > 40; };
    Change([&] { link.SetHyperLinkExtendedStyle(HLINK_IMAGERIGHT); });
    EXPECT_EQ(Columns(isColourful).back(), 299);
    Change([&] { EnableWindow(link.Handle(), FALSE); });
    EXPECT_THAT(Columns(isColourful), testing::IsEmpty());

    Change([&] { EXPECT_FALSE(link.SetImage(1)); });
    EXPECT_FALSE(link.HasImage());
}

TEST_F(CImageHyperLinkTest, OnlyTheTaggedPartIsTheLinkAndTakesTheHoverColour) {
    constexpr COLORREF kHover = RGB(240, 0, 0);
    drive.TapKey(VK_TAB);
    Change([&] {
        link.SetHyperLinkExtendedStyle(HLINK_COMMANDBUTTON | HLINK_USETAGS | HLINK_UNDERLINEHOVER);
        link.SetHoverColor(kHover);
        link.SetLabel(L"Смотрите <A>подробности здесь</A>.");
    });
    drive.Click(At(20, 8));
    EXPECT_TRUE(dialog.events.empty() && Columns(kHover).empty());

    drive.Click(At(110, 8));
    EXPECT_THAT(dialog.events, ElementsAre(L"command 100"));
    EXPECT_GT(Columns(kHover).at(0), 50);
}

TEST_F(CImageHyperLinkTest, ACommandLinkRunsItsActionByClickAndByKey) {
    VeskUtil::CImageHyperLink command;
    const auto act = [&] { dialog.events.push_back(L"action"); };
    Change([&] {
        EXPECT_FALSE(command.SubclassCommandLink(nullptr, act));
        link.UnsubclassWindow();
        EXPECT_TRUE(command.SubclassCommandLink(GetDlgItem(dialog.Handle(), kLink), act));
    });
    POINT point{10, 8};
    ClientToScreen(command.Handle(), &point);
    drive.Click(point);
    drive.TapKey(VK_RETURN);
    EXPECT_THAT(dialog.events, ElementsAre(L"action", L"action"));
    Change([&] { command.UnsubclassWindow(); });
}

} // namespace
