#include "plugins/layers/forms/FocusOrder.h"

#include "platform/windows/ComboBox.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/TestDrive.h"
#include "plugins/layers/forms/Form.h"

#include <gtest/gtest.h>

namespace LumoLayer {
namespace {

constexpr int kText = 10;
constexpr int kDisabled = 11;
constexpr int kCombo = 12;

class Page final : public Form {
public:
    void Run() {
        constexpr DWORD kField = WS_TABSTOP | WS_BORDER;
        ShowModal({.width = 200,
                   .height = 200,
                   .items = {{WC_EDIT, L"55", kText, kField, 0, 0, 100, 24},
                             {WC_EDIT, L"", kDisabled, kField | WS_DISABLED, 0, 30, 100, 24},
                             {WC_COMBOBOX, L"", kCombo, WS_TABSTOP | CBS_DROPDOWN, 0, 60, 100, 24},
                             {WC_BUTTON, L"OK", IDOK, WS_TABSTOP | BS_DEFPUSHBUTTON, 0, 90, 100, 24}},
                   .inPixels = true},
                  nullptr);
    }

    std::wstring TextOf(int id) const { return Text(id); }

private:
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_INITDIALOG) {
            m_order.Attach({Item(kText), Item(kDisabled), Item(kCombo)});
            for (const wchar_t* text : {L"а", L"б"})
                SendDlgItemMessageW(Handle(), kCombo, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
        }
        return Form::OnMessage(message, wParam, lParam);
    }
    void OnCommand(int id, int event) override {
        if (id == IDOK && event == BN_CLICKED)
            Close(id);
    }

    FocusOrder m_order;
};

TEST(FocusOrder, GoesRoundByEnterAndTab) {
    Page page;
    TestDrive drive;
    WindowThread thread;
    thread.Start([&] { page.Run(); });
    drive.TapKey(VK_RETURN);
    drive.TypeText(L"в");
    EXPECT_EQ(page.TextOf(kCombo), L"в");
    drive.TapKey(VK_F4);
    drive.TapKey(VK_DOWN);
    drive.TapKey(VK_RETURN);
    EXPECT_EQ(page.TextOf(kCombo), L"а") << "chosen from the list";
    drive.TapKey(VK_TAB);
    drive.TypeText(L"1");
    EXPECT_EQ(page.TextOf(kText), L"155") << "with the caret at the beginning";

    drive.PressKey(VK_SHIFT);
    drive.TapKey(VK_TAB);
    drive.ReleaseKey(VK_SHIFT);
    drive.TapKey(VK_RETURN);
    EXPECT_FALSE(page.Handle()) << "by the button outside the order";
}

} // namespace
} // namespace LumoLayer
