// What controls show of their owners' pictures and drawing. With VESK_PICTURES set to a folder, it is saved there.

#include "platform/drawing/DeviceContexts.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/ImageList.h"
#include "platform/windows/ComboBox.h"
#include "platform/windows/ListView.h"
#include "platform/windows/Menus.h"
#include "platform/windows/ToolTips.h"
#include "platform/windows/TreeView.h"
#include "platform/windows/controls/Look.h"
#include "platform/windows/testing/DialogUnderTest.h"

#include <map>

namespace {

constexpr COLORREF kRed = RGB(255, 0, 0), kGreen = RGB(0, 160, 0), kBlue = RGB(0, 0, 255);
constexpr int kSide = 16;
constexpr int kWhole = kSide * kSide;

/// The pixels of that colour in a window.
int Count(HWND window, COLORREF colour) {
    const DWORD pixel = RGB(GetBValue(colour), GetGValue(colour), GetRValue(colour));
    return static_cast<int>(std::ranges::count(CaptureWindow(window).pixels, pixel));
}

class ControlPictures : public Testing::DialogUnderTest {
protected:
    /// A red, a green and a blue square, side by side.
    ControlPictures() {
        const HDC screen = GetDC(nullptr), dc = CreateCompatibleDC(screen);
        squares = CreateCompatibleBitmap(screen, 3 * kSide, kSide);
        SelectObject(dc, squares);
        for (int left = 0; const COLORREF colour : {kRed, kGreen, kBlue}) {
            FillSolidRect(dc, {left, 0, left + kSide, kSide}, colour);
            left += kSide;
        }
        DeleteDC(dc);
        ReleaseDC(nullptr, screen);
        ImageList_Add(list, squares, nullptr);
    }

    ~ControlPictures() override {
        ImageList_Destroy(list);
        DeleteObject(squares);
    }

    HBITMAP squares;
    const HIMAGELIST list = ImageList_Create(kSide, kSide, ILC_COLORDDB, 3, 0);
};

TEST_F(ControlPictures, AStaticATreeAndAListShowThePicturesTheyAreGiven) {
    enum { kStatic = 10, kTree, kList };
    Open({{WC_STATIC, L"", kStatic, SS_BITMAP | SS_CENTERIMAGE, 10, 10, 60, 30},
          {WC_TREEVIEW, L"", kTree, kField, 10, 50, 180, 80},
          {WC_LISTVIEW, L"", kList, kField, 200, 50, 180, 80}});
    Send(kStatic, STM_SETIMAGE, 0, squares);

    Send(kTree, TVM_SETIMAGELIST, TVSIL_NORMAL, list);
    Send(kTree, TVM_SETIMAGELIST, TVSIL_STATE, list);
    const TVITEMW item{.mask = TVIF_TEXT | TVIF_STATE | TVIF_IMAGE | TVIF_SELECTEDIMAGE,
                       .state = INDEXTOSTATEIMAGEMASK(2),
                       .stateMask = ~0u,
                       .text = L"Дома",
                       .iImage = 0,
                       .iSelectedImage = 1};
    TreeView_InsertItem(Item(kTree), {TVI_ROOT, TVI_LAST, item});
    Send(kTree, TVM_SELECTITEM, TVGN_CARET, TreeView_InsertItem(Item(kTree), {TVI_ROOT, TVI_LAST, item}));

    const LVITEMW row{.mask = LVIF_TEXT | LVIF_IMAGE, .text = L"Кафе", .iImage = 1};
    Send(kList, LVM_SETIMAGELIST, 0, list);
    Send(kList, LVM_INSERTITEM, 0, &row);
    SavePicture("pictures");

    const auto squaresIn = [&](int id) {
        return std::array{Count(Item(id), kRed), Count(Item(id), kGreen), Count(Item(id), kBlue)};
    };
    EXPECT_EQ(squaresIn(kStatic), (std::array{kWhole, kWhole, kWhole}));
    EXPECT_EQ(squaresIn(kTree), (std::array{kWhole, kWhole, 2 * kWhole}));
    EXPECT_EQ(squaresIn(kList), (std::array{0, kWhole, 0}));
}

TEST_F(ControlPictures, AnOwnerDrawsAButtonAStaticAndAComboBox) {
    enum { kButton = 10, kStatic, kCombo };
    std::map<int, UINT> states;
    procedure = [&](HWND, UINT message, WPARAM, LPARAM lParam) {
        if (message != WM_DRAWITEM)
            return 0;
        const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam);
        states[item.CtlID] = item.itemState;
        const bool hasColour = item.CtlID == kCombo && item.itemID != static_cast<UINT>(-1);
        FillSolidRect(item.hDC, item.rcItem, hasColour ? static_cast<COLORREF>(item.itemData) : kRed);
        return 1;
    };
    Open({{WC_BUTTON, L"", kButton, BS_OWNERDRAW | WS_TABSTOP, 10, 10, kSide, kSide},
          {WC_STATIC, L"", kStatic, SS_OWNERDRAW | WS_DISABLED, 40, 10, kSide, kSide},
          {WC_COMBOBOX, L"", kCombo, CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | WS_TABSTOP, 70, 10, 120, 200}});
    for (const COLORREF colour : {kGreen, kBlue})
        Send(kCombo, CB_SETITEMDATA, Send(kCombo, CB_ADDSTRING, 0, L""), colour);
    EXPECT_EQ(Count(Item(kButton), kRed) + Count(Item(kStatic), kRed), 2 * kWhole);
    EXPECT_EQ(states[kStatic], ODS_DISABLED);

    drive.MoveMouse(In(Item(kButton), 5, 5));
    drive.PressButton();
    EXPECT_EQ(states[kButton], ODS_SELECTED | ODS_FOCUS | ODS_HOTLIGHT);
    drive.ReleaseButton();
    EXPECT_EQ(Take({BN_CLICKED}), (Events{{kButton, BN_CLICKED}}));

    Click(In(Item(kCombo), 20, 10));
    SavePicture("owner-drawn");
    ASSERT_TRUE(Popup());
    EXPECT_TRUE(Count(Popup(), kGreen) > 0 && Count(Popup(), kBlue) > 0);
    Click(In(Popup(), 20, 30));
    EXPECT_GT(Count(Item(kCombo), kBlue), 0);
    EXPECT_EQ(states[kCombo], ODS_COMBOBOXEDIT | ODS_FOCUS);

    drive.TapKey(VK_UP);
    EXPECT_GT(Count(Item(kCombo), kGreen), 0);
}

TEST_F(ControlPictures, AMenuShowsIconsAndCheckMarks) {
    Open({});
    const HICON red = ImageList_GetIcon(list, 0, ILD_NORMAL), green = ImageList_GetIcon(list, 1, ILD_NORMAL);
    const HMENU menu = CreatePopupMenu();
    AppendMenuW(menu, MF_STRING, 1, L"&Приблизить\tCtrl+P", red);
    AppendMenuW(menu, MF_CHECKED, 2, L"&Линейка", green);
    AppendMenuW(menu, MF_GRAYED, 3, L"Печать", red);
    AppendMenuW(menu, MF_CHECKED, 4, L"Дома");
    AppendMenuW(menu, MF_STRING, 5, L"Улицы");
    thread.Start([&] { TrackPopupMenu(menu, 0, In(dialog, 10, 10).x, In(dialog, 10, 10).y, 0, dialog, nullptr); });
    SavePicture("menu");

    EXPECT_EQ(Count(Popup(), kRed), kWhole) << "the disabled one is pale";
    EXPECT_EQ(Count(Popup(), kGreen), kWhole);
    const ScreenPicture picture = CaptureWindow(Popup());
    const auto hasSign = [&](int row) {
        for (int x = 10; x < 30; ++x)
            if (picture.At(x, 18 + 26 * row) != GetControlColours().window)
                return true;
        return false;
    };
    EXPECT_TRUE(hasSign(3) && !hasSign(4));

    drive.TapKey(VK_ESCAPE);
    DestroyMenu(menu);
    DestroyIcon(red);
    DestroyIcon(green);
}

TEST_F(ControlPictures, ATipHasItsTitleAboveItsText) {
    Open({});
    HWND tips = nullptr;
    thread.Run([&] {
        tips = CreateWindowExW(0, TOOLTIPS_CLASS, L"", WS_POPUP, 0, 0, 0, 0, dialog, nullptr, nullptr, nullptr);
    });
    TOOLINFOW tool{TTF_SUBCLASS, dialog, 1, {0, 0, 50, 50}, L"Измерить расстояние на карте"};
    SendMessageW(tips, TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
    drive.MoveMouse(In(dialog, 10, 10));
    drive.Advance(600);
    const int plain = CaptureWindow(tips).height;

    tool.lpszTitle = L"Линейка";
    SendMessageW(tips, TTM_UPDATETIPTEXT, 0, reinterpret_cast<LPARAM>(&tool));
    drive.Settle();
    SavePicture("title");
    EXPECT_GT(CaptureWindow(tips).height, plain + 12);
}

} // namespace
