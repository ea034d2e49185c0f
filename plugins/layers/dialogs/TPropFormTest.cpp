#include "plugins/layers/dialogs/TPropForm.h"

#include "platform/files/FileContent.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/Input.h"
#include "platform/windows/TestDrive.h"
#include "plugins/layers/document/testing/TestDocument.h"

#include <gtest/gtest.h>

using namespace LumoLayer;

namespace {

/// The control with that text, or null.
HWND FindText(HWND parent, std::wstring_view text) {
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (GetWindowTextW(child) == text)
            return child;
        if (const HWND found = FindText(child, text))
            return found;
    }
    return nullptr;
}

HWND FieldAfter(HWND parent, std::wstring_view caption, int steps = 1) {
    HWND field = FindText(parent, caption);
    while (steps-- > 0)
        field = GetNextDlgTabItem(GetParent(field), field, FALSE);
    return field;
}

/// In place of what is there. The answer is what shows then.
std::wstring Type(HWND field, std::wstring_view text) {
    SendMessageW(field, EM_SETSEL, 0, -1);
    SendMessageW(field, WM_CLEAR, 0, 0);
    for (const wchar_t letter : text)
        SendMessageW(field, WM_CHAR, letter, 0);
    return GetWindowTextW(field);
}

struct Page {
    explicit Page(TUIKind kind) { proxy.emplace(kind, *city.document); }

    TestCity city;
    std::optional<TUIProxy> proxy;
    CallbackWindow window{DefWindowProcW, {.style = WS_VISIBLE, .rect = {0, 0, 400, 300}}};
};

TEST(StyleFrames, HoldTheWidthOfLinesToWhatCanBeDrawn) {
    Page page(TUIKind::Polygon);
    TLineLook seen;
    std::unique_ptr<TPolyStyleFrame> frame;
    frame = std::make_unique<TPolyStyleFrame>(page.window.Handle(), [&] {
        if (frame)
            seen = frame->Line();
    });
    frame->Load(*page.proxy);
    const HWND field = FieldAfter(frame->Handle(), L"Толщина:");
    for (const auto& [typed, shown, width] : {std::tuple(L"7", L"7", 7),
                                              {L"0", L"1", 1},
                                              {L"-5", L"5", 5},
                                              {L"250", L"100", 100},
                                              {L"", L"1", 1},
                                              {L"x12", L"12", 12}}) {
        EXPECT_EQ(Type(field, typed), shown);
        EXPECT_EQ(seen.FLineWidth, width) << typed;
        frame->Store(*page.proxy, L"");
        EXPECT_EQ(page.proxy->FLineWidth, width) << typed;
    }
}

TEST(StyleFrames, TakeTheFontOfTheDialog) {
    TestDrive drive;
    WindowThread thread;
    TLabelLook label;
    thread.Start([&] {
        Page page(TUIKind::Line);
        static_cast<TLabelLook&>(*page.proxy) = {L"Arial", 10, RGB(255, 0, 0), TLabelLook::kItalic};
        TLineStyleFrame frame(page.window.Handle(), nullptr);
        frame.Load(*page.proxy);
        SendMessageW(FindText(frame.Handle(), L"Выбрать"), BM_CLICK, 0, 0);
        frame.Store(*page.proxy, L"");
        label = *page.proxy;
    });
    // To the sizes, of which 14 is the last, then to underlining
    for (const int key : {VK_TAB, VK_TAB, VK_END, VK_TAB, VK_TAB, VK_SPACE, VK_RETURN})
        drive.TapKey(key);
    EXPECT_EQ(label, (TLabelLook{L"Arial", 14, RGB(255, 0, 0), TLabelLook::kItalic | TLabelLook::kUnderline}));
}

TEST(UpdateFrame, ReadsAndKeepsTheInterval) {
    Page page(TUIKind::Group);
    page.proxy->FOnceOnly = false;
    TUpdStyleFrame frame(page.window.Handle());
    const HWND hours = FieldAfter(frame.Handle(), L"Каждые:");
    const HWND minutes = FieldAfter(frame.Handle(), L"ч");
    const HWND seconds = FieldAfter(frame.Handle(), L"м");

    page.proxy->FIntervalMs = 2 * 3600000 + 3 * 60000 + 3600;
    frame.Load(*page.proxy);
    EXPECT_EQ(GetWindowTextW(hours) + L":" + GetWindowTextW(minutes) + L":" + GetWindowTextW(seconds), L"2:3:4");

    for (const auto& [field, typed, shown, interval] : {std::tuple(hours, L"99", L"23", 82984000),
                                                        {minutes, L"60", L"59", 86344000},
                                                        {seconds, L"", L"", 86340000},
                                                        {hours, L"", L"", 3540000},
                                                        {minutes, L"0", L"0", 0}}) {
        EXPECT_EQ(Type(field, typed), shown);
        frame.Store(*page.proxy);
        EXPECT_EQ(page.proxy->FIntervalMs, interval) << typed;
    }
    SetFocus(hours);
    SetFocus(minutes);
    EXPECT_EQ(GetWindowTextW(hours), L"0");

    constexpr LONG kDay = 86'400'000; // more than the fields hold
    page.proxy->FIntervalMs = kDay;
    frame.Load(*page.proxy);
    frame.Store(*page.proxy);
    EXPECT_EQ(page.proxy->FIntervalMs, kDay);

    page.proxy->FOnceOnly = true;
    frame.Load(*page.proxy);
    EXPECT_FALSE(IsWindowEnabled(hours));
}

class PropForm : public testing::Test {
protected:
    void Click(const wchar_t* text) { SendMessageW(FindText(form.Handle(), text), BM_CLICK, 0, 0); }
    HWND Name() const { return FieldAfter(form.Handle(), L"Имя объекта"); }

    void Open(TUIProxy& proxy) { form.Open(proxy, city.Path("files/")); }

    TestCity city;
    int closed = 0;
    TPropForm form{{city.view, city.map, city.Path("files/"),
                    [](int number) { return MakePicture(std::to_string(number)); }, [this] { ++closed; }}};
};

TEST_F(PropForm, ProposesNamesForNewObjects) {
    auto& notes = city.document->Make<TUIFolder>();
    notes.FSpecial = true;
    for (int note = 0; note < 3; ++note)
        notes.Make<TUIPoint>();
    struct Case {
        TUIKind kind;
        TUIFolder& parent;
        const wchar_t* caption;
        const wchar_t* name;
    };
    for (const Case& each : {Case{TUIKind::Folder, notes, L"Свойства каталога", L"Новый каталог"},
                             {TUIKind::Group, notes, L"Свойства обновляемой группы", L"Новая группа"},
                             {TUIKind::Point, notes, L"Свойства точечного объекта", L"Новая заметка 4"},
                             {TUIKind::Point, *city.document, L"Свойства точечного объекта", L"Новая точка"},
                             {TUIKind::Line, notes, L"Свойства линии", L"Новая линия"},
                             {TUIKind::Polygon, notes, L"Свойства многоугольника", L"Новый многоугольник"}}) {
        TUIProxy proxy(each.kind, each.parent);
        Open(proxy);
        EXPECT_EQ(GetWindowTextW(form.Handle()), each.caption);
        EXPECT_EQ(GetWindowTextW(Name()), each.name);
        form.Cancel();
        EXPECT_EQ(proxy.FName, L"");
    }
    EXPECT_EQ(closed, 6);
}

TEST_F(PropForm, RefusesShapesWithTooFewPoints) {
    for (const auto& [kind, points, message] :
         {std::tuple(TUIKind::Line, 1, "Линия должна содержать не менее двух точек"),
          {TUIKind::Polygon, 2, "Многоугольник должен содержать не менее трех точек"}}) {
        TUIProxy proxy(kind, *city.document);
        proxy.FPoints.assign(points, {100, 200});
        Open(proxy);
        testing::internal::CaptureStderr();
        Click(L"Сохранить");
        EXPECT_NE(testing::internal::GetCapturedStderr().find(message), std::string::npos);
        EXPECT_TRUE(form.IsOpen());
        form.Cancel();
        EXPECT_FALSE(form.Saved);
        EXPECT_EQ(proxy.FName, L"");
    }
}

TEST_F(PropForm, MakesFoldersOfNotesByTheirNames) {
    auto& old = city.document->Make<TUIFolder>();
    old.FIconIndex = 0;
    for (const auto& [isNew, name, isSpecial] :
         {std::tuple(true, L"Мои Заметки", true), {true, L"Кафе", false}, {false, L"Мои заметки", false}}) {
        std::optional<TUIProxy> proxy;
        if (isNew)
            proxy.emplace(TUIKind::Folder, *city.document);
        else
            proxy.emplace(old);
        Open(*proxy);
        Type(Name(), name);
        Click(L"Сохранить");
        EXPECT_TRUE(form.Saved);
        EXPECT_FALSE(form.IsOpen());
        EXPECT_EQ(proxy->FName, name);
        EXPECT_EQ(proxy->FSpecial, isSpecial) << name;
        EXPECT_EQ(proxy->FIconIndex, isSpecial ? kNotesFolderIcon : 0) << name;
    }
}

TEST_F(PropForm, KeepsThePictureInTheTreeUntilAnotherIsChosen) {
    auto& folder = city.document->Make<TUIFolder>();
    folder.FDescription = L"which all shapes of a mark may share";
    for (const auto& [index, picture, name, stored] :
         {std::tuple(int{kNotesFolderIcon}, L"", L"", int{kNotesFolderIcon}),
          {int{kOwnIcon}, L"own", L"own.png", int{kOwnIcon}},
          {int{kOwnIcon}, L"", L"", 0}}) {
        folder.FIconIndex = index;
        folder.FTreeIcon = MakePicture(Platform::ToUtf8(picture));
        folder.FTreeIconName = name;
        TUIProxy proxy(folder);
        Open(proxy);
        Click(L"Сохранить");
        EXPECT_EQ(proxy.FName, L"");
        EXPECT_TRUE(proxy.FDescription.IsCopyOf(folder.FDescription));
        EXPECT_EQ(proxy.FIconIndex, stored);
        EXPECT_EQ(proxy.FTreeIcon, folder.FTreeIcon);
        EXPECT_EQ(proxy.FTreeIconName, name);
    }
    EXPECT_EQ(Platform::ReadFileContent(city.Path("files/own.png")), "own");
}

TEST_F(PropForm, LeavesThePicturesOfOtherObjectsAlone) {
    city.File("files/own.png", "another city's");
    auto& folder = city.document->Make<TUIFolder>();
    folder.FIconIndex = kOwnIcon;
    folder.FTreeIcon = MakePicture("own");
    folder.FTreeIconName = L"own.png";
    TUIProxy proxy(folder);
    Open(proxy);
    Click(L"Сохранить");
    EXPECT_EQ(Platform::ReadFileContent(city.Path("files/own.png")), "another city's");
    EXPECT_EQ(Platform::ReadFileContent(city.Path("files/") + proxy.FTreeIconName.Get()), "own");
}

} // namespace
