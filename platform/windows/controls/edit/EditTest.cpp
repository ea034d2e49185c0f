#include "platform/windows/ClipboardText.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/MaskEdit.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/ScrollBars.h"
#include "platform/windows/testing/DialogUnderTest.h"
#include "testing/VirtualDisplay.h"

namespace {

using Testing::Eventually;

constexpr int kEdit = 10;

class EditControl : public Testing::DialogUnderTest {
protected:
    void OpenEdit(const std::wstring& text, DWORD style = 0, int height = 24, const wchar_t* kind = WC_EDIT) {
        Open({{kind, text, kEdit, kField | style, 10, 10, 200, height},
              {WC_BUTTON, L"OK", IDOK, WS_TABSTOP | BS_DEFPUSHBUTTON, 10, 200, 80, 24}});
    }

    std::wstring Selected() {
        DWORD start = 0;
        DWORD end = 0;
        Send(kEdit, EM_GETSEL, reinterpret_cast<WPARAM>(&start), &end);
        return Text(kEdit).substr(start, end - start);
    }

    void Paste(const std::wstring& text) {
        WriteClipboardText(nullptr, text);
        Chord({VK_CONTROL, 'V'});
    }
};

TEST_F(EditControl, AWordIsSelectedCutPastedAndUndone) {
    OpenEdit(L"");
    drive.TypeText(L"аптека на Ленина");
    Click(In(Item(kEdit), 20, 10));
    drive.Click(In(Item(kEdit), 20, 10));
    EXPECT_EQ(Selected(), L"аптека");
    drive.Click(In(Item(kEdit), 20, 10));
    EXPECT_EQ(Selected(), L"аптека на Ленина");
    Click(In(Item(kEdit), 20, 10));
    drive.Click(In(Item(kEdit), 20, 10));
    EXPECT_EQ(Selected(), L"аптека");

    Chord({VK_CONTROL, 'X'});
    drive.TapKey(VK_END);
    Chord({VK_CONTROL, 'V'});
    EXPECT_EQ(Text(kEdit), L" на Ленинааптека");

    for (const wchar_t* before : {L" на Ленина", L"аптека на Ленина", L"аптека на "}) {
        Chord({VK_CONTROL, 'Z'});
        EXPECT_EQ(Text(kEdit), before);
    }
    Chord({VK_CONTROL, 'Y'});
    EXPECT_EQ(Text(kEdit), L"аптека на Ленина");
}

TEST_F(EditControl, KeysAndMouseMoveAndSelect) {
    OpenEdit(L"ул. Мира, 5 \xD83D\xDE00");
    EXPECT_EQ(Selected(), Text(kEdit)) << "the first field of a dialog";
    drive.TapKey(VK_RIGHT);
    drive.TapKey(VK_BACK);
    EXPECT_EQ(Text(kEdit), L"ул. Мира, 5 ") << "a surrogate pair is one letter";

    for (const wchar_t* selected : {L"5 ", L", 5 ", L"Мира, 5 "}) {
        Chord({VK_CONTROL, VK_SHIFT, VK_LEFT});
        EXPECT_EQ(Selected(), selected);
    }
    drive.TapKey(VK_HOME);
    Chord({VK_CONTROL, VK_DELETE});
    EXPECT_EQ(Text(kEdit), L". Мира, 5 ");

    Drag(In(Item(kEdit), 150, 10), In(Item(kEdit), -50, 60));
    EXPECT_EQ(Selected(), Text(kEdit));
}

TEST_F(EditControl, TakesOnlyWhatItsStylesAllow) {
    OpenEdit(L"");
    const LONG_PTR plain = GetWindowLongPtrW(Item(kEdit), GWL_STYLE);
    const struct {
        DWORD style;
        WPARAM limit;
        const wchar_t* pasted;
        const wchar_t* result;
    } cases[] = {{0, 0, L"а\r\nб\nв\tг\a", L"а б в г"},
                 {0, 3, L"улица", L"ули"},
                 {0, 2, L"я\xD83D\xDE00", L"я"},
                 {ES_NUMBER, 0, L"80a80", L"8080"},
                 {ES_READONLY, 0, L"нет", L""}};
    for (const auto& [style, limit, pasted, result] : cases) {
        SetWindowLongPtrW(Item(kEdit), GWL_STYLE, plain | style);
        SetWindowTextW(Item(kEdit), L"");
        Send(kEdit, EM_LIMITTEXT, limit);
        Paste(pasted);
        EXPECT_EQ(Text(kEdit), result);
    }
}

TEST_F(EditControl, APasswordIsNeitherShownNorCopied) {
    OpenEdit(L"пароль", ES_PASSWORD);
    WriteClipboardText(nullptr, L"прежнее");
    Chord({VK_CONTROL, 'X'});
    EXPECT_EQ(ReadClipboardText(nullptr), L"прежнее");
    EXPECT_EQ(Text(kEdit), L"пароль");

    const ScreenPicture picture = CaptureWindow(Item(kEdit));
    drive.TypeText(L"secret");
    Chord({VK_CONTROL, 'A'});
    EXPECT_TRUE(CaptureWindow(Item(kEdit)) == picture);
}

TEST_F(EditControl, ManyLinesWrapScrollAndKeepEnter) {
    OpenEdit(L"", ES_MULTILINE | ES_WANTRETURN | WS_VSCROLL, 60);
    EXPECT_FALSE(GetWindowLongPtrW(Item(kEdit), GWL_STYLE) & WS_VSCROLL);
    drive.TypeText(L"раз");
    drive.TapKey(VK_RETURN);
    Paste(L"два\nдлинная строка, которая никак не поместится в ширину поля\nтри");
    EXPECT_EQ(Take({BN_CLICKED}), Events{});
    EXPECT_GT(GetScrollPos(Item(kEdit), SB_VERT), 0);

    drive.TapKey(VK_UP);
    drive.TapKey(VK_HOME);
    Chord({VK_SHIFT, VK_END});
    EXPECT_TRUE(Selected().ends_with(L"поля") && !Selected().starts_with(L"длинная"));

    Chord({VK_CONTROL, VK_HOME});
    drive.TapKey(VK_END);
    drive.TapKey(VK_DELETE);
    EXPECT_TRUE(Text(kEdit).starts_with(L"раздва\r\n"));
    EXPECT_EQ(GetScrollPos(Item(kEdit), SB_VERT), 0);
}

TEST_F(EditControl, TheContextMenuWorksByMnemonics) {
    OpenEdit(L"текст");
    Click(In(Item(kEdit), 20, 10), MouseButton::Right);
    drive.TapKey('J'); // "Отменить", which is disabled
    EXPECT_TRUE(Popup());
    drive.TapKey('D'); // "Вырезать"
    EXPECT_FALSE(Popup());
    EXPECT_EQ(Text(kEdit), L"");
    EXPECT_EQ(ReadClipboardText(nullptr), L"текст");
}

TEST_F(EditControl, TheRichKindReportsWhatItsMaskAsksFor) {
    procedure = [](HWND, UINT message, WPARAM, LPARAM lParam) {
        return message == WM_NOTIFY && reinterpret_cast<const MSGFILTER*>(lParam)->wParam == L'ы';
    };
    OpenEdit(L"", 0, 24, RICHEDIT_CLASS);
    drive.TypeText(L"ы");
    EXPECT_EQ(Take({EN_CHANGE, EN_MSGFILTER}), Events{});

    Send(kEdit, EM_SETEVENTMASK, 0, ENM_CHANGE | ENM_KEYEVENTS);
    SetWindowTextW(Item(kEdit), L"ы");
    EXPECT_EQ(Take({EN_CHANGE}), (Events{{kEdit, EN_CHANGE}})) << "though the text is the same";
    drive.TypeText(L"мы");
    EXPECT_EQ(Text(kEdit), L"мы");
    EXPECT_EQ(Take({EN_CHANGE}).size(), 1u);
}

TEST_F(EditControl, TheCaretComesToRest) {
    OpenEdit(L"");
    const ScreenPicture withCaret = CaptureWindow(Item(kEdit));
    drive.Advance(600);
    EXPECT_FALSE(CaptureWindow(Item(kEdit)) == withCaret);
    drive.Advance(10000);
    for (int look = 0; look < 3; ++look, drive.Advance(400))
        EXPECT_TRUE(CaptureWindow(Item(kEdit)) == withCaret);
}

TEST(RealDisplayEdit, ExchangesTextWithAnotherProgram) {
    const auto display = Testing::VirtualDisplay::Enter();
    if (!display)
        return;
    WindowThread thread;
    HWND edit = nullptr;
    thread.Run([&] {
        edit = CreateWindowExW(0, WC_EDIT, L"", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 100, 100, 300, 40, nullptr, nullptr,
                               nullptr, nullptr);
    });
    ASSERT_TRUE(Eventually([&] { return display->PixelAt(390, 105) == 0xFFFFFF; }));
    display->Run("printf 'улица Мира' | xclip -selection clipboard >/dev/null 2>&1");
    ASSERT_TRUE(Eventually([&] { return display->Run("xclip -selection clipboard -o 2>/dev/null") == "улица Мира"; }));

    display->Run(
        "xdotool mousemove 300 120 click 1 key 37+55 key 37+50+113 key 37+53"); // Ctrl+V, Ctrl+Shift+Left, Ctrl+X
    EXPECT_TRUE(Eventually([&] { return GetWindowTextW(edit) == L"улица "; }));
    EXPECT_TRUE(Eventually([&] { return display->Run("xclip -selection clipboard -o 2>/dev/null") == "Мира"; }));
    display->Run("xdotool key 37+52"); // Ctrl+Z
    EXPECT_TRUE(Eventually([&] { return GetWindowTextW(edit) == L"улица Мира"; }));
}

class CoordinateEdit : public EditControl {
protected:
    void SetUp() override {
        OpenEdit(L"5° 07' 08.09\"");
        thread.Run([&] { mask.Attach(Item(kEdit), LR"(!990\°\ 00\'\ 00\.00\";1; )"); });
    }

    ~CoordinateEdit() override {
        thread.Run([&] { mask.UnsubclassWindow(); });
    }

    void PutCaret(int place) { Send(kEdit, EM_SETSEL, place, place); }

    MaskEdit mask;
};

TEST_F(CoordinateEdit, DigitsGoToTheirPlaces) {
    EXPECT_EQ(Text(kEdit), L"  5° 07' 08.09\"");
    struct Case {
        int caret;
        const wchar_t* typed;
        const wchar_t* text;
    };
    for (const Case& typing : {Case{0, L"55° 30' 00.25", L" 55° 30' 00.25\""},
                               {0, L"1553", L"155° 30' 00.25\""},
                               {0, L"7 1,2", L"  7° 10' 20.25\""},
                               {0, L"82ж1", L"821° 10' 20.25\""},
                               {6, L"9", L"821° 19' 20.25\""},
                               {15, L"9", L"821° 19' 20.25\""}}) {
        PutCaret(typing.caret);
        drive.TypeText(typing.typed);
        EXPECT_EQ(Text(kEdit), typing.text) << typing.caret;
        EXPECT_TRUE(mask.IsComplete());
    }
}

TEST_F(CoordinateEdit, ErasingLeavesTheSigns) {
    PutCaret(3);
    drive.TapKey(VK_BACK);
    EXPECT_EQ(Text(kEdit), L"   ° 07' 08.09\"");
    EXPECT_FALSE(mask.IsComplete());
    drive.TypeText(L"12");
    Chord({VK_CONTROL, 'Z'});
    EXPECT_EQ(Text(kEdit), L"  1° 07' 08.09\"");
    PutCaret(5);
    drive.TapKey(VK_DELETE);
    drive.TapKey(VK_DELETE);
    drive.TapKey(VK_DELETE);
    EXPECT_EQ(Text(kEdit), L"  1°   '  8.09\"");

    Chord({VK_CONTROL, 'A'});
    Chord({VK_CONTROL, 'X'});
    EXPECT_EQ(Text(kEdit), L"   °   '   .  \"");
    Chord({VK_CONTROL, 'V'});
    EXPECT_EQ(Text(kEdit), L"  1° 8 ' 09.  \"") << "as if it were typed";

    Send(kEdit, EM_SETREADONLY, TRUE);
    drive.TypeText(L"1");
    EXPECT_EQ(Text(kEdit), L"  1° 8 ' 09.  \"");
    thread.Run([&] { mask.SetMask(L""); });
    EXPECT_TRUE(mask.IsComplete());
}

TEST_F(CoordinateEdit, TheOwnerMayKeepTheFocusInAnIncompleteField) {
    procedure = [&](HWND window, UINT message, WPARAM wParam, LPARAM) -> INT_PTR {
        if (message == WM_COMMAND && HIWORD(wParam) == EN_KILLFOCUS && !mask.IsComplete()) {
            MessageBoxW(window, L"Координаты введены неверно.", L"Ошибка ввода координат", MB_OK);
            SetFocus(Item(kEdit));
        }
        return 0;
    };
    PutCaret(3);
    drive.TapKey(VK_BACK);
    for (const bool byMouse : {false, true}) {
        byMouse ? Click(In(Item(IDOK), 20, 10)) : drive.TapKey(VK_TAB);
        ASSERT_TRUE(Popup());
        drive.TapKey(VK_RETURN);
        EXPECT_FALSE(Popup());
        EXPECT_EQ(FocusedId(), kEdit);
        EXPECT_EQ(Take({BN_CLICKED}), Events{});
    }
    drive.TypeText(L"5");
    drive.TapKey(VK_TAB);
    EXPECT_EQ(FocusedId(), IDOK);
}

} // namespace
