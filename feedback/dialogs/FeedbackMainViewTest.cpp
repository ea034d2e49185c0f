#include "feedback/dialogs/FeedbackMainView.h"

#include "core/drawing/WindowPainting.h"
#include "feedback/testing/TestHost.h"
#include "feedback/testing/TownThread.h"
#include "platform/windows/WindowParts.h"
#include "platform/windows/display/Display.h"
#include "testing/ErrorOf.h"

using namespace Feedback;
using Testing::ErrorOf;

namespace {

/// The card of a firm with one branch.
struct FeedbackMainViewTest : TownThread {
    static constexpr std::uint32_t kFurniture = 181;

    FeedbackMainViewTest() {
        thread.Run([&] {
            host = std::make_shared<TestHost>(*context, FeedbackKind::OrganizationCard);
            card = std::make_shared<FeedbackMainView>(*context, host, kFurniture);
            host->SetPage(card, true, true);
        });
        drive.Settle();
    }

    ~FeedbackMainViewTest() override {
        thread.Run([&] {
            card.reset();
            host.reset();
        });
    }

    /// On an element of the card.
    void Click(const std::wstring& id) {
        POINT middle{};
        thread.Run([&] {
            const HWND view = GetWindow(card->GetWindow(), GW_CHILD);
            WindowParts parts;
            SendMessageW(view, WM_GETPARTS, 0, reinterpret_cast<LPARAM>(&parts));
            for (const WindowPart& part : parts) {
                if (part.anchor == id)
                    middle = {(part.rect.left + part.rect.right) / 2, (part.rect.top + part.rect.bottom) / 2};
            }
            ClientToScreen(view, &middle);
        });
        drive.Click(middle);
    }

    void ClickButton(int id) {
        RECT button{};
        GetWindowRect(GetDlgItem(card->GetWindow(), id), &button);
        drive.Click({(button.left + button.right) / 2, (button.top + button.bottom) / 2});
    }

    void TapKeys(std::initializer_list<int> keys) {
        for (const int key : keys)
            drive.TapKey(key);
    }

    bool CanSend() const { return IsWindowEnabled(GetDlgItem(card->GetWindow(), IDOK)); }

    std::shared_ptr<TestHost> host;
    std::shared_ptr<FeedbackMainView> card;
};

TEST_F(FeedbackMainViewTest, ItIsNoHigherForAFurtherMonitorBelow) {
    auto& display = Platform::TheDisplay();
    const auto before = display.Monitors();
    const int height = Height(WindowRectOf(card->GetWindow()));
    display.SetMonitors({before[0], {{0, 1080, 1920, 2160}, {0, 1080, 1920, 2160}}});
    thread.Run(
        [&] { host->SetPage(card = std::make_shared<FeedbackMainView>(*context, host, kFurniture), true, true); });
    EXPECT_EQ(Height(WindowRectOf(card->GetWindow())), height);
    display.SetMonitors(before);
}

TEST_F(FeedbackMainViewTest, AMenuChangesTheCardWhichCanThenBeSent) {
    EXPECT_FALSE(CanSend());
    Click(L"00000009_content");
    // The last entry deletes the phone, the first one of its next menu brings it back.
    TapKeys({VK_UP, VK_RETURN});
    EXPECT_TRUE(CanSend());
    Click(L"00000009_content");
    TapKeys({VK_DOWN, VK_RETURN});
    EXPECT_FALSE(CanSend());

    Click(L"00000009_content");
    TapKeys({VK_UP, VK_RETURN});
    ClickButton(IDCANCEL);
    TapKeys({VK_RETURN});
    EXPECT_EQ(host->result, 0);
    ClickButton(IDCANCEL);
    TapKeys({VK_LEFT, VK_RETURN});
    EXPECT_EQ(host->result, IDCANCEL);
    ClickButton(IDOK);
    EXPECT_NE(host->page, card);
}

TEST_F(FeedbackMainViewTest, NeedsAnOrganisationOrAName) {
    EXPECT_EQ(ErrorOf([&] { FeedbackMainView(*context, host, 0); }),
              "To edit new org card, use other constructor with new org name");
    EXPECT_EQ(ErrorOf([&] { FeedbackMainView(*context, host, L""); }), "invalid object construction");
}

} // namespace
