#include "platform/drawing/Drawing.h"
#include "platform/windows/ListBox.h"
#include "platform/windows/ListView.h"
#include "platform/windows/TreeView.h"
#include "platform/windows/testing/DialogUnderTest.h"

namespace {

constexpr int kList = 10;

class Lists : public Testing::DialogUnderTest {
protected:
    void OpenList(const wchar_t* kind, DWORD style) { Open({{kind, L"", kList, kField | style, 10, 10, 200, 114}}); }

    HTREEITEM Add(const wchar_t* text, HTREEITEM parent = TVI_ROOT, UINT state = 0, HTREEITEM after = TVI_LAST) {
        const HTREEITEM item = TreeView_InsertItem(
            Item(kList),
            {parent, after, {.mask = TVIF_TEXT | TVIF_STATE, .state = state, .stateMask = ~0u, .text = text}});
        drive.Settle();
        return item;
    }

    HTREEITEM Next(HTREEITEM item, WPARAM relation) const { return TreeView_GetNextItem(Item(kList), item, relation); }
    std::wstring SelectedInTree() const { return TreeView_GetItem(Item(kList), Next(nullptr, TVGN_CARET)).text; }

    std::wstring TreeRows() const {
        std::wstring rows;
        for (HTREEITEM item = Next(nullptr, TVGN_ROOT); item; item = Next(item, TVGN_NEXTVISIBLE))
            rows += TreeView_GetItem(Item(kList), item).text + L' ';
        return rows;
    }

    POINT BesideLabel(HTREEITEM item, int x) const {
        RECT rect{};
        EXPECT_TRUE(TreeView_GetItemRect(Item(kList), item, &rect, TRUE));
        return In(Item(kList), rect.left + x, rect.top + 8);
    }
};

TEST_F(Lists, AListBoxSortsFindsAndKeepsItsSelection) {
    OpenList(WC_LISTBOX, LBS_SORT | LBS_NOTIFY);
    for (const wchar_t* text : {L"Омск", L"бийск", L"Томск", L"Барнаул"})
        Send(kList, LB_ADDSTRING, 0, text);
    EXPECT_EQ(Send(kList, LB_FINDSTRING, -1, L"Б"), 0);
    EXPECT_EQ(Send(kList, LB_FINDSTRING, 0, L"Б"), 1);
    EXPECT_EQ(Send(kList, LB_FINDSTRINGEXACT, 3, L"ОМСК"), 2);
    EXPECT_EQ(Send(kList, LB_FINDSTRINGEXACT, -1, L"Ом"), LB_ERR);
    EXPECT_EQ(Send(kList, LB_INSERTSTRING, 9, L"Нигде"), LB_ERR);

    drive.TypeText(L"то");
    EXPECT_EQ(Take({LBN_SELCHANGE}), (Events{{kList, LBN_SELCHANGE}}));
    Send(kList, LB_DELETESTRING, 0);
    EXPECT_EQ(Send(kList, LB_GETCURSEL), 2);
    Send(kList, LB_DELETESTRING, 2);
    EXPECT_EQ(Send(kList, LB_GETCURSEL), LB_ERR);
}

TEST_F(Lists, AnOwnerDrawnListBoxScrollsRowsOfDifferentHeights) {
    procedure = [](HWND, UINT message, WPARAM, LPARAM lParam) {
        if (auto* measure = reinterpret_cast<MEASUREITEMSTRUCT*>(lParam); message == WM_MEASUREITEM)
            measure->itemHeight = measure->itemID % 2 ? 40 : 20;
        if (const auto* item = reinterpret_cast<DRAWITEMSTRUCT*>(lParam);
            message == WM_DRAWITEM && (item->itemState & ODS_SELECTED))
            FillRect(item->hDC, &item->rcItem, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
        return 0;
    };
    OpenList(WC_LISTBOX, LBS_OWNERDRAWVARIABLE | LBS_NOTIFY);
    for (int row = 0; row < 20; ++row)
        Send(kList, LB_ADDSTRING, 0, L"");
    Send(kList, LB_SETTOPINDEX, 5);
    Click(In(Item(kList), 50, 45));
    EXPECT_EQ(Send(kList, LB_GETCURSEL), 6);
    EXPECT_EQ(CaptureWindow(Item(kList)).At(50, 47), RGB(0, 0, 0));
    drive.Click(In(Item(kList), 50, 45));
    EXPECT_EQ(Take({LBN_DBLCLK}).size(), 1u);

    Drag(In(Item(kList), 191, 35), In(Item(kList), 300, 400));
    EXPECT_EQ(Send(kList, LB_ITEMFROMPOINT, 0, MAKELPARAM(5, 109)), 19);
    drive.TapKey(VK_HOME);
    EXPECT_EQ(Send(kList, LB_GETTOPINDEX), 0);
}

TEST_F(Lists, ACutTextShowsInATip) {
    OpenList(WC_LISTBOX, 0);
    Send(kList, LB_ADDSTRING, 0, L"Кафе");
    Send(kList, LB_ADDSTRING, 0, L"Очень длинное название, которому не хватает места");
    for (const auto& [y, shown] : {std::pair{30, true}, {10, false}}) {
        drive.MoveMouse(In(Item(kList), 20, y));
        drive.Advance(600);
        EXPECT_EQ(Popup() != nullptr, shown);
    }
}

TEST_F(Lists, AListViewChecksRowsAndEditsLabels) {
    procedure = [](HWND, UINT message, WPARAM, LPARAM lParam) {
        return message == WM_NOTIFY && reinterpret_cast<const NMHDR*>(lParam)->code == LVN_ENDLABELEDITW;
    };
    OpenList(WC_LISTVIEW, LVS_EDITLABELS);
    Send(kList, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_CHECKBOXES);
    LVITEMW item{.mask = LVIF_TEXT, .iItem = 9, .text = L"Наличные"};
    Send(kList, LVM_INSERTITEM, 0, &item);
    EXPECT_EQ(Send(kList, LVM_INSERTITEM, 0, &item), 1);

    Click(In(Item(kList), 12, 32));
    EXPECT_TRUE(ListView_GetCheckState(Item(kList), 1));
    Take({});
    drive.TapKey(VK_SPACE);
    EXPECT_FALSE(ListView_GetCheckState(Item(kList), 1));
    EXPECT_EQ(Take({LVN_ITEMCHANGED}).size(), 1u);

    for (const auto& [key, text] : {std::pair{VK_ESCAPE, L"Наличные"}, {VK_RETURN, L"Карта"}}) {
        drive.TapKey(VK_F2);
        drive.TypeText(L"Карта");
        drive.TapKey(key);
        item.iItem = 1;
        Send(kList, LVM_GETITEM, 0, &item);
        EXPECT_EQ(item.text, text);
        EXPECT_EQ(Take({BN_CLICKED}), Events{}) << "the key is not the dialog's";
    }
}

TEST_F(Lists, AClickMayEditALabelAndTheOwnerMayRefuseTheText) {
    procedure = [&](HWND, UINT message, WPARAM, LPARAM lParam) -> INT_PTR {
        const UINT code = message == WM_NOTIFY ? reinterpret_cast<const NMHDR*>(lParam)->code : 0;
        if (code == NM_CLICK) {
            LVHITTESTINFO hit{PointFromLParam(GetMessagePos())};
            ScreenToClient(Item(kList), &hit.pt);
            SendMessageW(Item(kList), LVM_HITTEST, 0, reinterpret_cast<LPARAM>(&hit));
            if (hit.flags & LVHT_ONITEM)
                SendMessageW(Item(kList), LVM_EDITLABELW, hit.iItem, 0);
        }
        return code == LVN_ENDLABELEDITW && !reinterpret_cast<const NMLVDISPINFOW*>(lParam)->item.text.empty();
    };
    OpenList(WC_LISTVIEW, LVS_EDITLABELS);
    for (const wchar_t* text : {L"красный", L"желтый"}) {
        const LVITEMW item{.mask = LVIF_TEXT, .iItem = 9, .text = text};
        Send(kList, LVM_INSERTITEM, 0, &item);
    }
    Click(In(Item(kList), 30, 10));
    drive.TypeText(L"срочно");
    Click(In(Item(kList), 30, 32));
    drive.TapKey(VK_DELETE);
    Click(In(Item(kList), 30, 100));
    for (const auto& [row, text] : {std::pair{0, L"срочно"}, {1, L"желтый"}}) {
        LVITEMW item{.iItem = row};
        Send(kList, LVM_GETITEM, 0, &item);
        EXPECT_EQ(item.text, text);
    }
}

TEST_F(Lists, ATreeIsWalkedByKeysAndMouse) {
    OpenList(WC_TREEVIEW, TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT);
    const HTREEITEM food = Add(L"Еда");
    const HTREEITEM cafes = Add(L"Кафе", food);
    Add(L"Бары", food, 0, TVI_FIRST);
    const HTREEITEM cars = Add(L"Авто");
    Add(L"Мойки", cars);

    for (const auto& [key, selected] : {std::pair{VK_DOWN, L"Еда"},
                                        {VK_RIGHT, L"Еда"},
                                        {VK_RIGHT, L"Бары"},
                                        {VK_DOWN, L"Кафе"},
                                        {VK_LEFT, L"Еда"},
                                        {VK_END, L"Авто"}}) {
        drive.TapKey(key);
        EXPECT_EQ(SelectedInTree(), selected);
    }
    Click(BesideLabel(cars, 5));
    drive.Click(BesideLabel(cars, 5));
    EXPECT_EQ(TreeRows(), L"Еда Бары Кафе Авто Мойки ");

    Click(BesideLabel(cafes, 5));
    Click(BesideLabel(food, -10));
    EXPECT_EQ(TreeRows(), L"Еда Авто Мойки ");
    EXPECT_EQ(SelectedInTree(), L"Еда") << "the selection leaves a closed branch";

    Send(kList, TVM_DELETEITEM, 0, food);
    EXPECT_EQ(SelectedInTree(), L"");
    EXPECT_FALSE(Send(kList, TVM_SELECTITEM, TVGN_CARET, cafes));
    EXPECT_EQ(Send(kList, TVM_GETCOUNT), 2);
}

TEST_F(Lists, ATreesOwnerRefusesDrawsAndMayEmptyIt) {
    UINT hit = 0;
    procedure = [&](HWND, UINT message, WPARAM, LPARAM lParam) -> INT_PTR {
        const UINT code = message == WM_NOTIFY ? reinterpret_cast<const NMHDR*>(lParam)->code : 0;
        auto* drawing = reinterpret_cast<NMTVCUSTOMDRAW*>(lParam);
        if (code == NM_CUSTOMDRAW && drawing->nmcd.dwDrawStage == CDDS_ITEMPOSTPAINT)
            SetPixel(drawing->nmcd.hdc, 150, drawing->nmcd.rc.top, RGB(255, 0, 0));
        if (code == NM_CLICK) {
            TVHITTESTINFO test{PointFromLParam(GetMessagePos())};
            ScreenToClient(Item(kList), &test.pt);
            SendMessageW(Item(kList), TVM_HITTEST, 0, reinterpret_cast<LPARAM>(&test));
            return (hit = test.flags) == TVHT_ONITEMSTATEICON;
        }
        if (code == TVN_SELCHANGING)
            SendMessageW(Item(kList), TVM_DELETEITEM, 0, reinterpret_cast<LPARAM>(TVI_ROOT));
        return code == NM_CUSTOMDRAW ? CDRF_NOTIFYITEMDRAW | CDRF_NOTIFYPOSTPAINT : code == TVN_ITEMEXPANDING;
    };
    OpenList(WC_TREEVIEW, TVS_HASBUTTONS | TVS_LINESATROOT | TVS_SINGLEEXPAND);
    const HTREEITEM layers = Add(L"Слои", TVI_ROOT, INDEXTOSTATEIMAGEMASK(2) | TVIS_EXPANDED);
    Add(L"Дома", layers);
    EXPECT_EQ(CaptureWindow(Item(kList)).At(152, 2 + static_cast<int>(Send(kList, TVM_GETITEMHEIGHT))), RGB(255, 0, 0));

    Click(BesideLabel(layers, -30));
    Click(BesideLabel(layers, -10));
    EXPECT_EQ(hit, TVHT_ONITEMSTATEICON);
    EXPECT_EQ(TreeRows(), L"Слои Дома ");
    EXPECT_EQ(SelectedInTree(), L"");

    Click(BesideLabel(layers, 5));
    EXPECT_EQ(TreeRows(), L"");
}

TEST_F(Lists, ATreeWithSingleExpandKeepsOneBranchOpen) {
    OpenList(WC_TREEVIEW, TVS_SINGLEEXPAND);
    const HTREEITEM first = Add(L"А");
    const HTREEITEM second = Add(L"Б");
    Add(L"а", first);
    Add(L"б", second);
    for (const auto& [item, rows] : {std::pair{first, L"А а Б "}, {second, L"А Б б "}, {second, L"А Б "}}) {
        Click(BesideLabel(item, 5));
        EXPECT_EQ(TreeRows(), rows);
    }
}

class SelectingTree : public Lists {
protected:
    void SetUp() override {
        OpenList(WC_TREEVIEW, TVS_HASBUTTONS | TVS_LINESATROOT | TVS_MULTISELECT | TVS_SHOWSELALWAYS);
        notes = Add(L"Заметки", TVI_ROOT, TVIS_EXPANDED);
        for (const wchar_t* text : {L"Дача", L"Школа", L"Пляж"})
            points.push_back(Add(text, notes));
        routes = Add(L"Маршруты");
    }

    std::wstring Selected() const {
        std::wstring selected;
        for (HTREEITEM item = nullptr; (item = Next(item, TVGN_NEXTSELECTED));)
            selected += TreeView_GetItem(Item(kList), item).text + L' ';
        return selected;
    }

    void ClickHolding(int key, HTREEITEM item) {
        drive.PressKey(key);
        Click(BesideLabel(item, 5));
        drive.ReleaseKey(key);
    }

    HTREEITEM notes = nullptr;
    HTREEITEM routes = nullptr;
    std::vector<HTREEITEM> points;
};

TEST_F(SelectingTree, CtrlAndShiftSelectSiblingsInTheOrderOfChoice) {
    Click(BesideLabel(points[2], 5));
    ClickHolding(VK_CONTROL, points[0]);
    EXPECT_EQ(Selected(), L"Пляж Дача ");
    ClickHolding(VK_CONTROL, routes);
    ClickHolding(VK_SHIFT, routes);
    EXPECT_EQ(Selected(), L"Пляж Дача ") << "no sibling of theirs";
    ClickHolding(VK_SHIFT, points[2]);
    EXPECT_EQ(Selected(), L"Дача Школа Пляж ");
    ClickHolding(VK_CONTROL, points[1]);
    EXPECT_EQ(Selected(), L"Дача Пляж ");
    Send(kList, TVM_DELETEITEM, 0, points[0]);
    EXPECT_EQ(Selected(), L"Пляж ");
    Click(In(Item(kList), 100, 108));
    EXPECT_EQ(Selected(), L"");
}

TEST_F(SelectingTree, TheKeysSelectTheSame) {
    Click(BesideLabel(points[0], 5));
    Chord({VK_SHIFT, VK_DOWN});
    Chord({VK_SHIFT, VK_END});
    EXPECT_EQ(Selected(), L"Дача Школа Пляж ");
    Chord({VK_CONTROL, VK_UP});
    EXPECT_EQ(Selected(), L"Дача Школа Пляж ");
    Chord({VK_CONTROL, VK_SPACE});
    EXPECT_EQ(Selected(), L"Дача Пляж ");
    SavePicture("tree-selected");
    drive.TapKey(VK_DOWN);
    EXPECT_EQ(Selected(), L"Пляж ");
}

TEST_F(SelectingTree, SeveralItemsAreDraggedTogether) {
    std::vector<std::pair<std::wstring, bool>> ends;
    procedure = [&](HWND, UINT message, WPARAM, LPARAM lParam) -> INT_PTR {
        if (message != WM_NOTIFY)
            return 0;
        const auto& notice = *reinterpret_cast<const NMTREEVIEWW*>(lParam);
        if (notice.hdr.code == TVN_ENDDRAG)
            ends.emplace_back(notice.itemNew.text, notice.action);
        return notice.hdr.code == TVN_BEGINDRAG ||
               (notice.hdr.code == TVN_DRAGOVER && notice.itemNew.hItem != points[1]);
    };
    Click(BesideLabel(points[1], 5));
    ClickHolding(VK_CONTROL, points[0]);
    const POINT start = BesideLabel(points[1], 5);
    for (const POINT& target :
         {BesideLabel(routes, 5), BesideLabel(points[1], 30), In(Item(kList), 60, 108), In(Item(kList), 300, 40)}) {
        drive.Advance(GetDoubleClickTime());
        drive.MoveMouse(start);
        drive.PressButton();
        drive.MoveMouse({start.x + 5, start.y});
        drive.MoveMouse(target);
        drive.ReleaseButton();
    }
    EXPECT_EQ(ends, (std::vector<std::pair<std::wstring, bool>>{
                        {L"Маршруты", true}, {L"Школа", false}, {L"", true}, {L"", false}}));
    EXPECT_EQ(Selected(), L"Школа Дача ");

    drive.PressButton();
    drive.MoveMouse(BesideLabel(routes, 5));
    drive.TapKey(VK_ESCAPE);
    drive.ReleaseButton();
    ASSERT_TRUE(IsWindow(dialog)) << "Escape ends only the drag";
    Click(BesideLabel(points[1], 5));
    EXPECT_EQ(Selected(), L"Школа ") << "a click that drags nothing selects the item alone";
}

TEST_F(SelectingTree, AnItemIsInsertedBeforeItsSibling) {
    TreeView_InsertItemBefore(Item(kList), points[0], {.mask = TVIF_TEXT, .text = L"Дом"});
    TreeView_InsertItemBefore(Item(kList), routes, {.mask = TVIF_TEXT, .text = L"Еда"});
    EXPECT_EQ(TreeRows(), L"Заметки Дом Дача Школа Пляж Еда Маршруты ");
}

TEST_F(Lists, AListBoxWithColumnsGoesDownAndThenAcross) {
    procedure = [](HWND, UINT message, WPARAM, LPARAM lParam) {
        if (const auto* item = reinterpret_cast<DRAWITEMSTRUCT*>(lParam);
            message == WM_DRAWITEM && (item->itemState & ODS_SELECTED))
            FillRect(item->hDC, &item->rcItem, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
        return 0;
    };
    OpenList(WC_LISTBOX, LBS_OWNERDRAWFIXED | LBS_MULTICOLUMN | LBS_NOTIFY);
    Send(kList, LB_SETITEMHEIGHT, 0, MAKELPARAM(30, 0));
    Send(kList, LB_SETCOLUMNWIDTH, 60);
    for (int item = 0; item < 20; ++item)
        Send(kList, LB_ADDSTRING, 0, L"");
    Click(In(Item(kList), 70, 40));
    EXPECT_EQ(Send(kList, LB_GETCURSEL), 4) << "three fit into a column, above the scroll bar";
    EXPECT_EQ(CaptureWindow(Item(kList)).At(70, 40), RGB(0, 0, 0));

    for (const auto& [key, selected] :
         {std::pair{VK_RIGHT, 7}, {VK_DOWN, 8}, {VK_NEXT, 17}, {VK_RIGHT, 19}, {VK_LEFT, 16}}) {
        drive.TapKey(key);
        EXPECT_EQ(Send(kList, LB_GETCURSEL), selected);
    }
    EXPECT_EQ(Send(kList, LB_GETTOPINDEX), 9);
    drive.MoveMouse(In(Item(kList), 70, 40));
    drive.TurnWheel(1);
    EXPECT_EQ(Send(kList, LB_ITEMFROMPOINT, 0, MAKELPARAM(5, 5)), 6);
    EXPECT_EQ(HIWORD(Send(kList, LB_ITEMFROMPOINT, 0, MAKELPARAM(5, 105))), 1);
    drive.Click(In(Item(kList), 5, 5));
    drive.Click(In(Item(kList), 5, 5));
    EXPECT_EQ(Take({LBN_DBLCLK}).size(), 1u);
}

TEST_F(SelectingTree, ARightClickLeavesTheSelectionToTheOwnerAndAsksForItsMenu) {
    HWND asked = nullptr;
    procedure = [&](HWND, UINT message, WPARAM wParam, LPARAM lParam) -> INT_PTR {
        if (message == WM_CONTEXTMENU)
            asked = reinterpret_cast<HWND>(wParam);
        if (message == WM_NOTIFY && reinterpret_cast<const NMHDR*>(lParam)->code == NM_RCLICK)
            SendMessageW(Item(kList), TVM_SELECTITEM, TVGN_CARET, reinterpret_cast<LPARAM>(points[2]));
        return 0;
    };
    Click(BesideLabel(points[1], 5));
    ClickHolding(VK_CONTROL, points[2]);
    Click(BesideLabel(points[2], 5), MouseButton::Right);
    EXPECT_EQ(Selected(), L"Пляж ");
    EXPECT_EQ(asked, Item(kList));
}

} // namespace
