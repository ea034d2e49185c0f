#include "tools/probe/drive/testing/ToyProgram.h"

#include "platform/drawing/Drawing.h"
#include "platform/drawing/PictureText.h"
#include "platform/drawing/Text.h"
#include "platform/programs/Shell.h"
#include "platform/sync/WallClock.h"
#include "platform/text/CodePages.h"
#include "platform/windows/ClipboardText.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/Input.h"
#include "platform/windows/Menus.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/WindowObject.h"
#include "platform/windows/WindowParts.h"
#include "ui/html/view/ElementHTMLite.h"

#include <csignal>
#include <semaphore>
#include <sys/socket.h>
#include <unistd.h>

namespace Testing {
namespace {

constexpr RECT kPlace{100, 100, 700, 700};
constexpr int kRowHeight = 24;
constexpr RECT kList{300, 0, 500, 3 * kRowHeight};
constexpr RECT kNote{300, 100, 420, 200};
constexpr RECT kPage{300, 340, 440, 500};
constexpr UINT kWorkDone = WM_APP;

class Toy final : public WindowObject {
public:
    Toy() {
        m_page.SetContent(
            L"<p>Кафе <b>«Бе</b>рёзка», <a href='firm:12'>все филиалы и&nbsp;телефоны</a> рядом</p><p>Кафе</p>");
        Create({.text = L"Игрушка", .style = WS_OVERLAPPEDWINDOW | WS_VISIBLE, .rect = kPlace});
    }

private:
    struct Button {
        std::wstring caption;
        std::function<void()> action;
    };

    static RECT RowAt(std::size_t index) {
        const int top = static_cast<int>(index) * kRowHeight;
        return {0, top, 200, top + kRowHeight};
    }

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_PAINT: Paint(); return 0;
        case WM_LBUTTONUP: Press(PointFromLParam(lParam)); return 0;
        case WM_LBUTTONDBLCLK: Say(L"двойной"); return 0;
        case WM_RBUTTONUP: ShowMenu(); return 0;
        case WM_MOUSEWHEEL: Scroll(GET_WHEEL_DELTA_WPARAM(wParam) / WHEEL_DELTA); return 0;
        case WM_CHAR: Say(m_report + static_cast<wchar_t>(wParam)); return 0;
        case WM_TIMER: Say(L"время вышло"); return 0;
        case kWorkDone: Say(L"готово"); return 0;
        case WM_GETPARTS:
            PartsOf(lParam).push_back({RowAt(0), L"Toy.Mark", 7, L"toy:mark", {}, true, m_marked});
            m_page.AddParts(PartsOf(lParam), {kPage.left, kPage.top});
            return 0;
        case WM_DESTROY: PostQuitMessage(0); return 0;
        }
        return WindowObject::OnMessage(message, wParam, lParam);
    }

    void Paint() {
        PAINTSTRUCT paint;
        const HDC dc = BeginPaint(Handle(), &paint);
        PatBlt(dc, 0, 0, Width(kPlace), Height(kPlace), WHITENESS);
        const auto draw = [&](const std::wstring& text, RECT rect) {
            DrawTextW(dc, text.c_str(), -1, &rect, DT_WORDBREAK);
        };
        for (std::size_t index = 0; index < m_buttons.size(); ++index)
            draw(m_buttons[index].caption, RowAt(index));
        draw(L"Эта длинная\u00A0заметка не помещается в одну строку и Отметить", kNote);
        draw(m_report, {0, 560, 600, 600});
        {
            const PictureText label;
            draw(L"Подпись", {300, 300, 400, 330});
        }
        m_page.Paint(dc, kPage.left, kPage.top, Width(kPage), Height(kPage));
        IntersectClipRect(dc, kList.left, kList.top, kList.right, kList.bottom);
        for (int row = 0; row < 9; ++row) {
            const int top = row * kRowHeight - m_scrolled;
            draw(L"Строка " + std::to_wstring(row + 1), {kList.left, top, kList.right, top + kRowHeight});
        }
        EndPaint(Handle(), &paint);
    }

    /// By a third of a row, through a blit.
    void Scroll(int notches) {
        const int shift = -notches * kRowHeight / 3;
        m_scrolled += shift;
        const HDC dc = GetDC(Handle());
        BitBlt(dc, kList.left, kList.top, Width(kList), Height(kList) - shift, dc, kList.left, kList.top + shift,
               SRCCOPY);
        ReleaseDC(Handle(), dc);
        const RECT bared{kList.left, kList.bottom - shift, kList.right, kList.bottom};
        InvalidateRect(Handle(), &bared, FALSE);
    }

    void PaintOverNote(DWORD operation) {
        const HDC dc = GetDC(Handle());
        PatBlt(dc, kNote.left, kNote.top, Width(kNote), Height(kNote), operation);
        ReleaseDC(Handle(), dc);
    }

    void Press(POINT point) {
        for (std::size_t index = 0; index < m_buttons.size(); ++index)
            if (const RECT row = RowAt(index); PtInRect(&row, point))
                m_buttons[index].action();
    }

    void Say(const std::wstring& text) {
        m_report = text;
        InvalidateRect(Handle(), nullptr, FALSE);
    }

    void ShowMenu() {
        const HMENU menu = CreatePopupMenu();
        const HMENU more = CreatePopupMenu();
        AppendMenuW(more, MF_STRING, 2, L"&Второе");
        AppendMenuW(menu, MF_STRING, 1, L"Первое");
        AppendMenuW(menu, MF_POPUP, reinterpret_cast<UINT_PTR>(more), L"Ещё");
        Say(L"пункт " + std::to_wstring(TrackPopupMenu(menu, TPM_RETURNCMD, 400, 450, 0, Handle(), nullptr)));
        DestroyMenu(menu);
    }

    /// A thread that the platform layer doesn't know works, and then waits for a socket for ever.
    void Work() {
        std::thread([window = Handle()] {
            for (const std::clock_t start = std::clock(); std::clock() - start < CLOCKS_PER_SEC / 10;) {
            }
            PostMessageW(window, kWorkDone, 0, 0);
            int ends[2];
            socketpair(AF_UNIX, SOCK_STREAM, 0, ends);
            recv(ends[0], ends, 1, 0);
        }).detach();
    }

    void AwaitEvent() {
        WaitForSingleObject(CreateEventW(nullptr, TRUE, FALSE, L"Toy"), 5000);
        Say(L"дождались");
    }

    void TellTime() {
        const std::time_t now = GetWallClockSeconds();
        char text[32];
        Say(Platform::FromUtf8({text, std::strftime(text, sizeof text, "%F %T", std::localtime(&now))}));
    }

    void Save() {
        wchar_t path[1024] = L"";
        OPENFILENAMEW dialog{Handle(), L"Text\0*.txt\0", path, std::size(path), OFN_OVERWRITEPROMPT, L"txt"};
        Say(GetSaveFileNameW(&dialog) ? std::wcsrchr(path, L'/') : L"отменено");
    }

    const std::vector<Button> m_buttons = {
        {L"&Отметить", [this] { m_marked = !m_marked; }},
        {L"Стереть", [this] { PaintOverNote(WHITENESS); }},
        {L"Выделить", [this] { PaintOverNote(DSTINVERT); }},
        {L"Накрыть",
         [this] {
             m_cover.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {380, 90, 620, 180}});
         }},
        {L"Спросить", [this] { MessageBoxW(Handle(), L"Точно?", L"Вопрос", MB_YESNO); }},
        {L"Работать", [this] { Work(); }},
        {L"Ждать", [this] { AwaitEvent(); }},
        {L"Спать", [] { Sleep(90'000); }},
        {L"Таймер", [this] { SetTimer(Handle(), 1, 300, nullptr); }},
        {L"Часы", [this] { TellTime(); }},
        {L"Сохранить", [this] { Save(); }},
        {L"Копировать", [this] { WriteClipboardText(Handle(), L"улица Мира"); }},
        {L"Ссылка", [] { ShellExecuteW(nullptr, L"open", L"http://example.org/a b", nullptr, nullptr, SW_SHOW); }},
        {L"Упасть", [] { std::raise(SIGABRT); }},
        {L"Зависнуть",
         [] {
             while (GetTickCount()) {
             }
         }},
        {L"Застрять", [] { std::binary_semaphore(0).acquire(); }},
    };
    ElementHTMLite m_page;
    WindowObject m_cover;
    std::wstring m_report;
    bool m_marked = false;
    int m_scrolled = 0;
};

} // namespace

int ToyProgram(int argc, char** argv) {
    // The process is a copy of the test's, and must not clear that one's folder away.
    if (argc > 1)
        _exit(std::atoi(argv[1]));
    const Toy toy;
    _exit(RunMessageLoop());
}

} // namespace Testing
