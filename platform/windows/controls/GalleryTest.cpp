// A dialog with each control in each state. With VESK_PICTURES set to a folder, its pictures are saved there.

#include "platform/windows/ColourDialog.h"
#include "platform/windows/ColourSelector.h"
#include "platform/windows/ComboBox.h"
#include "platform/windows/DateTimePicker.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/FontDialog.h"
#include "platform/windows/LinkLabel.h"
#include "platform/windows/ListBox.h"
#include "platform/windows/ListView.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/ProgressBar.h"
#include "platform/windows/ScrollBars.h"
#include "platform/windows/Skin.h"
#include "platform/windows/TabControl.h"
#include "platform/windows/ToolBar.h"
#include "platform/windows/TreeView.h"
#include "platform/windows/UpDown.h"
#include "platform/windows/testing/DialogUnderTest.h"

namespace {

constexpr ControlColours kSkin{.face = RGB(0xFA, 0xF5, 0xEE),
                               .accent = RGB(0x8A, 0x3F, 0x17),
                               .accentPressed = RGB(0x6E, 0x30, 0x11),
                               .selected = RGB(0xF6, 0xE6, 0xDC)};

enum Id {
    kDefault = 1,
    kPush,
    kChecked,
    kUnchecked,
    kRadio,
    kOtherRadio,
    kEdit,
    kHinted,
    kPassword,
    kReadOnly,
    kLines,
    kCombo,
    kEditableCombo,
    kColour,
    kDate,
    kTime,
    kNumber,
    kArrows,
    kProgress,
    kBar,
    kListBox,
    kListView,
    kSign,
    kIconButton,
    kTree,
    kToolBar,
    kTabs,
    kLink,
    kSelector,
    kColumns
};

/// Added to the ids of the disabled copy.
constexpr int kDisabled = 100;
constexpr int kCopyHeight = 280;

class Gallery : public Testing::DialogUnderTest {
protected:
    ~Gallery() override {
        ImageList_Destroy(pictures);
        SetControlColours({});
        DestroyIcon(icon);
    }

    static std::vector<DialogItem> Items() {
        std::vector<DialogItem> items{
            {WC_BUTTON, L"Открывать справочник", -1, BS_GROUPBOX, 12, 12, 180, 68},
            {WC_BUTTON, L"слева", kRadio, BS_AUTORADIOBUTTON, 20, 32, 160, 20},
            {WC_BUTTON, L"справа", kOtherRadio, BS_AUTORADIOBUTTON, 20, 52, 160, 20},
            {WC_BUTTON, L"&Сглаживать карту", kChecked, WS_TABSTOP | BS_AUTOCHECKBOX, 12, 88, 180, 20},
            {WC_BUTTON, L"Доверять параметры всем модулям", kUnchecked, WS_TABSTOP | BS_AUTOCHECKBOX | BS_MULTILINE, 12,
             110, 180, 34},
            {WC_STATIC, L"", -1, SS_ETCHEDHORZ, 12, 152, 180, 1},
            {WC_STATIC, L"Подпись, которая не помещается в строку", -1, SS_ENDELLIPSIS, 12, 162, 180, 16},
            {PROGRESS_CLASS, L"", kProgress, 0, 12, 190, 180, 8},
            {WC_SCROLLBAR, L"", kBar, SBS_HORZ, 12, 212, 180, 10},
            {WC_BUTTON, L"OK", kDefault, WS_TABSTOP | BS_DEFPUSHBUTTON, 12, 236, 86, 24},
            {WC_BUTTON, L"Отмена", kPush, WS_TABSTOP, 106, 236, 86, 24},
            {WC_EDIT, L"улица Ленина, 12", kEdit, kField, 208, 12, 160, 24},
            {WC_EDIT, L"", kHinted, kField, 208, 44, 160, 24},
            {WC_EDIT, L"пароль", kPassword, kField | ES_PASSWORD, 208, 76, 160, 24},
            {WC_EDIT, L"только чтение", kReadOnly, kField | ES_READONLY, 208, 108, 160, 24},
            {WC_EDIT,
             L"Вход со двора, второй этаж.\r\nПо субботам открыто до обеда, а по воскресеньям и праздникам закрыто "
             L"весь день.",
             kLines, kField | ES_MULTILINE | WS_VSCROLL, 208, 140, 160, 88},
            {WC_STATIC, L"#32516", kSign, SS_ICON, 294, 232, 32, 32},
            {WC_BUTTON, L"", kIconButton, WS_TABSTOP, 330, 230, 38, 38},
            {WC_EDIT, L"5", kNumber, kField | ES_NUMBER, 208, 236, 80, 24},
            {UPDOWN_CLASS, L"", kArrows, UDS_AUTOBUDDY | UDS_ALIGNRIGHT},
            {WC_COMBOBOX, L"", kCombo, WS_TABSTOP | CBS_DROPDOWNLIST, 384, 12, 160, 120},
            {WC_COMBOBOX, L"", kEditableCombo, WS_TABSTOP | CBS_DROPDOWN, 384, 44, 160, 120},
            {WC_COLORPICKER, L"", kColour, WS_TABSTOP, 384, 76, 160, 24},
            {DATETIMEPICK_CLASS, L"", kDate, WS_TABSTOP, 384, 108, 160, 24},
            {DATETIMEPICK_CLASS, L"", kTime, WS_TABSTOP | DTS_TIMEFORMAT, 384, 140, 160, 24},
            {WC_LISTBOX, L"", kListBox, kField, 384, 172, 160, 88},
            {WC_LISTVIEW, L"", kListView, kField, 560, 12, 180, 88},
            {WC_TREEVIEW, L"", kTree, kField | TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_SHOWSELALWAYS, 560,
             108, 180, 152},
            {TOOLBARCLASSNAME, L"", kToolBar, WS_TABSTOP, 756, 12, 240, 56},
            {WC_TABCONTROL, L"", kTabs, WS_TABSTOP, 756, 76, 240, 28},
            {WC_LINK, L"Выбрать", kLink, WS_TABSTOP, 756, 116, 100, 20},
            {WC_COLORSELECTOR, L"", kSelector, WS_TABSTOP, 872, 114, 64, 24},
            {WC_LISTBOX, L"", kColumns, kField | LBS_MULTICOLUMN, 756, 148, 240, 112}};
        for (DialogItem copy : std::vector(items)) {
            copy.id += kDisabled;
            copy.y += kCopyHeight;
            copy.style |= WS_DISABLED;
            items.push_back(copy);
        }
        return items;
    }

    void FillFields(int base) {
        CheckDlgButton(dialog, base + kRadio, BST_CHECKED);
        CheckDlgButton(dialog, base + kChecked, BST_CHECKED);
        Send(base + kHinted, EM_SETCUEBANNER, 0, L"Название или рубрика");
        Send(base + kIconButton, BM_SETIMAGE, 0, icon);
        Send(base + kProgress, PBM_SETPOS, 60);
        for (const int id : {kColour, kSelector})
            Send(base + id, CPM_SETCOLOR, 0, RGB(255, 102, 0));
        Send(base + kDate, DTM_SETFORMAT, 0, L"ddd dd.MM.yyyy");
        const SYSTEMTIME moment{2012, 1, 0, 17, 12, 5};
        for (const int id : {kDate, kTime})
            Send(base + id, DTM_SETSYSTEMTIME, 0, &moment);
        const SCROLLINFO range{sizeof range, SIF_ALL, 0, 99, 30, 20};
        thread.Run([&] { SetScrollInfo(Item(base + kBar), SB_CTL, &range, TRUE); });
    }

    void FillBars(int base) {
        const TBBUTTON buttons[] = {{1, 0, BTNS_BUTTON, L"Открыть", L"Открыть файл KMZ"},
                                    {2, 0, BTNS_BUTTON, L"Удалить", L"", false},
                                    {.fsStyle = BTNS_SEP},
                                    {3, 0, BTNS_WHOLEDROPDOWN, L"", L"Установить фильтр по времени"}};
        Send(base + kToolBar, TB_SETIMAGELIST, 0, pictures);
        Send(base + kToolBar, TB_ADDBUTTONS, std::size(buttons), buttons);
        for (const wchar_t* text : {L"Описание", L"Стиль", L"Координаты"}) {
            const TCITEMW tab{text};
            Send(base + kTabs, TCM_INSERTITEM, 9, &tab);
        }
    }

    void FillLists(int base) {
        Send(base + kColumns, LB_SETCOLUMNWIDTH, 100);
        for (int item = 1; item <= 14; ++item)
            Send(base + kColumns, LB_ADDSTRING, 0, (L"Значок " + std::to_wstring(item)).c_str());
        Send(base + kColumns, LB_SETCURSEL, 5);
        for (const wchar_t* text : {L"Барнаул", L"Бийск", L"Петропавловск-Камчатский", L"Томск", L"Уфа"}) {
            const LVITEMW row{.mask = LVIF_TEXT, .iItem = 9, .text = text};
            Send(base + kListView, LVM_INSERTITEM, 0, &row);
            Send(base + kListBox, LB_ADDSTRING, 0, text);
            for (const int id : {kCombo, kEditableCombo})
                Send(base + id, CB_ADDSTRING, 0, text);
        }
        Send(base + kCombo, CB_SETCURSEL, 2);
        Send(base + kEditableCombo, CB_SETCURSEL, 1);
        Send(base + kListBox, LB_SETCURSEL, 1);
        Send(base + kListView, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_CHECKBOXES);
        ListView_SetCheckState(Item(base + kListView), 1, true);
    }

    void FillTree(int id) {
        const auto add = [&](HTREEITEM parent, const wchar_t* text, UINT state) {
            return TreeView_InsertItem(
                Item(id),
                {parent, TVI_LAST, {.mask = TVIF_TEXT | TVIF_STATE, .state = state, .stateMask = ~0u, .text = text}});
        };
        const HTREEITEM layers = add(TVI_ROOT, L"Слои", TVIS_EXPANDED | INDEXTOSTATEIMAGEMASK(3));
        Send(id, TVM_SELECTITEM, TVGN_CARET, add(layers, L"Дома", INDEXTOSTATEIMAGEMASK(2)));
        add(layers, L"Достопримечательности", INDEXTOSTATEIMAGEMASK(1));
        const HTREEITEM food = add(TVI_ROOT, L"Еда", TVIS_EXPANDED | TVIS_BOLD);
        add(add(food, L"Кафе", 0), L"Кофейни", 0);
        add(food, L"Столовые", 0);
    }

    /// One of them, an orange square.
    static HIMAGELIST MakePictures() {
        const HIMAGELIST list = ImageList_Create(16, 16, ILC_COLOR32, 1, 1);
        const std::vector<DWORD> pixels(16 * 16, 0xFFFF8000);
        const HBITMAP bitmap = CreateBitmap(16, 16, 1, 32, pixels.data());
        ImageList_Add(list, bitmap, nullptr);
        DeleteObject(bitmap);
        return list;
    }

    const HICON icon = LoadIconW(nullptr, IDI_WARNING);
    const HIMAGELIST pictures = MakePictures();
};

TEST_F(Gallery, EachControlFollowsTheSkinAndShowsTheFocus) {
    Open(Items(), {1008, 2 * kCopyHeight});
    for (const int base : {0, kDisabled}) {
        FillFields(base);
        FillLists(base);
        FillBars(base);
        FillTree(base + kTree);
    }
    SetControlColours(kSkin);
    drive.Settle();
    SavePicture("all");
    const ScreenPicture picture = CaptureWindow(dialog);
    EXPECT_EQ(picture.At(100, 75), kSkin.face) << "inside the group box";
    EXPECT_EQ(std::ranges::count(picture.pixels, 0x17798Au), 0) << "the accent without a skin";

    for (int stop = 0; stop == 0 || FocusedId() != kRadio; ++stop) {
        const int id = FocusedId();
        const ScreenPicture focused = CaptureWindow(Item(id));
        SavePicture("focus-" + std::to_string(id));
        drive.TapKey(VK_TAB);
        EXPECT_FALSE(CaptureWindow(Item(id)) == focused) << id;
        ASSERT_LT(stop, kColumns);
    }

    for (const auto& [id, key] :
         {std::pair{kCombo, VK_F4}, {kColour, VK_F4}, {kDate, VK_F4}, {kSelector, VK_F4}, {kEdit, VK_APPS}}) {
        thread.Run([&, id = id] { SetFocus(Item(id)); });
        drive.TapKey(key);
        EXPECT_TRUE(Popup()) << id;
        SavePicture("open-" + std::to_string(id));
        drive.TapKey(VK_ESCAPE);
    }

    drive.MoveMouse(In(Item(kListBox), 40, 55));
    drive.Advance(600);
    SavePicture("tip");
}

TEST_F(Gallery, AFontIsChosenByItsPropertiesAndTheDialogsFollowTheSkin) {
    Open({{WC_BUTTON, L"", kPush, WS_TABSTOP, 10, 10, 80, 24}});
    SetControlColours(kSkin);
    LOGFONTW font{.lfHeight = -13, .lfWeight = FW_NORMAL, .lfFaceName = L"Arial"};
    CHOOSEFONTW request{dialog, &font, RGB(0x99, 0, 0), 8, 14};
    BOOL chosen = FALSE;
    const auto ask = [&] { thread.Start([&] { chosen = ChooseFontW(&request); }); };

    ask();
    SavePicture("font", Popup());
    drive.TapKey(VK_ESCAPE);
    EXPECT_FALSE(chosen);

    ask();
    drive.TapKey(VK_TAB);
    drive.TapKey(VK_END); // bold and italic
    drive.TapKey(VK_TAB);
    drive.TapKey(VK_END); // 14 points
    drive.TapKey(VK_TAB);
    drive.TapKey(VK_SPACE);
    SavePicture("font-changed", Popup());
    drive.TapKey(VK_RETURN);
    EXPECT_TRUE(chosen);
    EXPECT_STREQ(font.lfFaceName, L"Arial");
    EXPECT_EQ(font.lfHeight, -19);
    EXPECT_EQ(font.lfWeight, FW_BOLD);
    EXPECT_TRUE(font.lfItalic && font.lfStrikeOut && !font.lfUnderline);
    EXPECT_EQ(request.rgbColors, RGB(0x99, 0, 0));

    CHOOSECOLORW colour{dialog, RGB(0x17, 0x79, 0x8A)};
    thread.Start([&] { chosen = ChooseColorW(&colour); });
    SavePicture("colour", Popup());
    Drag(In(Popup(), 20, 100), In(Popup(), 12, 12)); // from somewhere to pure red
    Click(In(Popup(), 230, 97));                     // half as light as white
    drive.TapKey(VK_RETURN);
    EXPECT_TRUE(chosen);
    EXPECT_GT(GetRValue(colour.rgbResult), 250);
    EXPECT_LT(GetGValue(colour.rgbResult), 5);
}

} // namespace
