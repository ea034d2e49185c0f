#include "ui/dialogs/VeskHTMLDialog.h"

#include "core/drawing/WindowPainting.h"
#include "platform/windows/TestDrive.h"
#include "strings/HelpText.h"
#include "testing/ErrorOf.h"
#include "ui/dialogs/SmallDialogPages.h"
#include "ui/html/view/ElementHTMLite.h"

#include <gmock/gmock.h>

namespace {

class LinkedDialog final : public VeskHTMLDialog {
public:
    using VeskHTMLDialog::ItemRect;

    std::wstring link;

private:
    void OnLink(const std::wstring& href) override { link = href; }
};

class HtmlDialog : public testing::Test {
protected:
    ~HtmlDialog() override {
        if (dialog->Handle())
            drive.CloseWindow(dialog->Handle());
        thread.Run([&] { dialog.reset(); });
    }

    void Open(const std::function<std::shared_ptr<ElementHTMLite>()>& makeElement) {
        thread.Start([&] {
            dialog->Init(makeElement(), HelpText::kCloseNow, HelpText::kGoOnWorking);
            result = dialog->DoModal();
        });
        ASSERT_TRUE(dialog->Handle());
    }

    void OpenWithLinkOfSize(int width, int height) {
        Open([&] {
            return MakeSmallDialogElement(L"<body style='margin: 0'><a href=more style='display: block; width: " +
                                          std::to_wstring(width) + L"; height: " + std::to_wstring(height) +
                                          L"'></a></body>");
        });
    }

    RECT Client() const { return ClientRectOf(dialog->Handle()); }
    RECT Ok() const { return dialog->ItemRect(VeskHTMLDialog::kOkButton); }
    RECT Cancel() const { return dialog->ItemRect(VeskHTMLDialog::kCancelButton); }

    RECT RectOfPart(const std::wstring& linkOrId) const {
        WindowParts parts;
        SendMessageW(dialog->Handle(), WM_GETPARTS, 0, reinterpret_cast<LPARAM>(&parts));
        const auto part = std::ranges::find_if(parts, [&](auto& each) { return each.link + each.anchor == linkOrId; });
        return part == parts.end() ? RECT{} : part->rect;
    }

    void Click(const RECT& rect) {
        POINT point{(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
        ClientToScreen(dialog->Handle(), &point);
        drive.Click(point);
        drive.Advance(GetDoubleClickTime() + 1);
    }

    TestDrive drive;
    WindowThread thread;
    std::unique_ptr<LinkedDialog> dialog = std::make_unique<LinkedDialog>();
    INT_PTR result = 0;
};

TEST_F(HtmlDialog, TakesTheSizeOfItsMessageAndCentresTheButtonsBelow) {
    for (const SIZE size : {SIZE{700, 300}, SIZE{301, 20}}) {
        OpenWithLinkOfSize(size.cx, size.cy);
        const RECT message = RectOfPart(L"more");
        EXPECT_EQ((SIZE{Width(message), Height(message)}), size);
        EXPECT_NEAR(Client().right - message.right, message.left, 1);
        EXPECT_NEAR(Ok().top - message.bottom, message.top, 1);
        EXPECT_NEAR(Client().bottom - Ok().bottom, message.top, 1);
        EXPECT_EQ(Ok().left, Client().right - Cancel().right);
        EXPECT_THAT(Cancel().left - Ok().right, testing::AnyOf(10, 11));
        drive.CloseWindow(dialog->Handle());
    }
}

TEST_F(HtmlDialog, NarrowsButtonsThatDoNotFit) {
    OpenWithLinkOfSize(101, 20);
    EXPECT_EQ(Width(Ok()) + Width(Cancel()), Client().right);
    EXPECT_EQ(Ok().left, -5);
}

TEST_F(HtmlDialog, ReportsLinksAndEndsByButtonsKeysAndTheFrame) {
    const std::pair<std::function<void()>, INT_PTR> ends[] = {
        {[&] { Click(Ok()); }, IDOK},
        {[&] { Click(Cancel()); }, IDCANCEL},
        {[&] { drive.TapKey(VK_RETURN); }, IDOK},
        {[&] { drive.TapKey(VK_ESCAPE); }, IDCANCEL},
        {[&] { drive.CloseWindow(dialog->Handle()); }, IDCANCEL},
    };
    for (const auto& [end, expected] : ends) {
        OpenWithLinkOfSize(400, 50);
        Click(RectOfPart(L"more"));
        EXPECT_EQ(std::exchange(dialog->link, {}), L"more");
        end();
        EXPECT_EQ(std::exchange(result, 0), expected);
    }
}

TEST_F(HtmlDialog, MustBeGivenItsMessageBeforeItRuns) {
    thread.Run([&] { EXPECT_EQ(Testing::ErrorOf([&] { dialog->DoModal(); }), "invalid HTML control"); });

    OpenWithLinkOfSize(400, 50);
    EXPECT_EQ(Testing::ErrorOf([&] { dialog->Init(nullptr, 0, 0); }), "нельзя инициализировать уже созданное окно");
    EXPECT_EQ(Width(RectOfPart(L"more")), 400);
}

TEST_F(HtmlDialog, ShowsTheCountdownOfAnUpdateWhole) {
    Open([] {
        const auto element = MakeCloseForUpdateElement(L"seconds");
        element->ModifyHTML(L"seconds", HtmlPlace::Content, L"30 секунд");
        return element;
    });
    EXPECT_GT(Width(RectOfPart(L"seconds")), 0);
    EXPECT_LT(RectOfPart(L"seconds").bottom, Ok().top);
    EXPECT_EQ(GetDlgItemTextW(dialog->Handle(), VeskHTMLDialog::kCancelButton), L"Продолжить работу");
}

} // namespace
