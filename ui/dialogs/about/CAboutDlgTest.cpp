#include "ui/dialogs/about/CAboutDlg.h"

#include "api/host/RootObject.h"
#include "api/idl/Bases.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/HTMLParamContext.h"
#include "city/City.h"
#include "core/text/Conversion.h"
#include "data/file/vesk_data_file.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/WindowParts.h"
#include "testing/TestFiles.h"
#include "ui/dialogs/about/CMediaImprintDlg.h"

#include <gmock/gmock.h>

namespace {

using namespace VeskCore;

/// The sample town, whose texts a test may change, in a view that is never shown.
class CityDialogs : public testing::Test {
protected:
    CityDialogs() {
        thread.Run([&] {
            const auto bases = Ask(CreateInternalRoot(), &IVesk::get_BaseCollection);
            const auto town = Ask(bases, &IBaseCollection::FindBase, AnsiToWide(Testing::SampleTownPath().string()));
            context = std::make_unique<BaseViewThreadContext>(town.Get());
            context->OpenView();
        });
    }

    ~CityDialogs() override {
        thread.Run([&] { context.reset(); });
    }

    /// Its window.
    HWND Open(const std::function<void()>& runDialog) {
        thread.Start(runDialog);
        HWND dialog = nullptr;
        thread.Run([&] { dialog = GetActiveWindow(); });
        return dialog;
    }

    TestDrive drive;
    WindowThread thread;
    std::unique_ptr<BaseViewThreadContext> context;
};

TEST_F(CityDialogs, AnUnknownLinkInTheCitysNoticeLeavesTheAboutBoxOpen) {
    const_cast<std::string&>(context->GetCity().GetDataFile().get_options().adcop) = "<a href=foreign>Издатель</a>";
    INT_PTR result = 0;
    const HWND dialog = Open([&] { result = CAboutDlg(*context).DoModal(); });

    WindowParts parts;
    SendMessageW(dialog, WM_GETPARTS, 0, reinterpret_cast<LPARAM>(&parts));
    const auto link = std::ranges::find(parts, std::wstring(L"foreign"), &WindowPart::link);
    EXPECT_NE(link, parts.end());
    if (link != parts.end()) {
        POINT point{link->rect.left + 2, link->rect.top + 2};
        ClientToScreen(dialog, &point);
        drive.Click(point);
    }

    EXPECT_TRUE(IsWindow(dialog));
    drive.TapKey(VK_ESCAPE);
    EXPECT_EQ(result, IDCANCEL);
}

TEST_F(CityDialogs, OnlyALongImprintGetsAScrollBar) {
    for (const int lines : {0, 3, 40}) {
        std::wstring& imprint = const_cast<std::wstring&>(context->GetCity().GetDataFile().get_header().minfo);
        imprint.clear();
        for (int line = 0; line < lines; ++line)
            imprint += L"Строка\r\n";

        const HWND dialog = Open([&] { CMediaImprintDlg(context->GetCity()).DoModal(); });
        RECT whole{}, client{};
        GetWindowRect(GetDlgItem(dialog, 1232), &whole);
        GetClientRect(GetDlgItem(dialog, 1232), &client);
        EXPECT_EQ(GetDlgItemTextW(dialog, 1232), imprint);
        EXPECT_EQ(Width(whole) - Width(client) > Height(whole) - Height(client), lines == 40) << lines;
        drive.CloseWindow(dialog);
    }
}

TEST_F(CityDialogs, PagesShareTheFrameThatTheViewKeeps) {
    thread.Run([&] {
        const auto frame = HTMLParamContext::Get(context.get());
        EXPECT_EQ(HTMLParamContext::Get(context.get()), frame);
        EXPECT_NE(frame->Header().find(L";font-size:13px;}"), std::wstring::npos);
        EXPECT_THROW(HTMLParamContext::Get(nullptr), std::exception);
    });
}

} // namespace
