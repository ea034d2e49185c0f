#include "core/links/OpenUrl.h"
#include "core/links/CDDEMsgWindow.h"
#include "core/links/COpenURLThread.h"
#include "core/links/testing/Opener.h"
#include "core/registry/RegistryWrite.h"
#include "core/system/testing/ModuleWithVersion.h"
#include "core/text/Conversion.h"
#include "platform/windows/Clipboard.h"
#include "platform/windows/Dde.h"
#include "platform/windows/GlobalAtoms.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/WindowObject.h"
#include "testing/FreshProcess.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

using testing::Each;
using testing::ElementsAre;

namespace {

constexpr WORD kRelease = 0x2000;
constexpr WORD kAcknowledge = 0x8000;
constexpr wchar_t kItem[] = L"\"http://example.ru/\",,0";

enum class Reply { Data, NoData, Refusal, Silence };

/// A running browser, on a thread of its own. It notes what it is asked.
class Browser {
public:
    Browser(Reply reply, WORD status = 0) : m_reply(reply), m_status(status) {
        const auto handle = std::bind_front(&Browser::Handle, this);
        m_thread.Run([&] { m_window.emplace(handle, WindowOptions{.style = WS_VISIBLE, .rect = {0, 0, 9, 9}}); });
    }

    HWND Window() const { return m_window->Handle(); }

    std::vector<std::wstring> notes;
    std::vector<ATOM> atoms; ///< All that have come.
    HGLOBAL block = nullptr;

private:
    LRESULT Handle(HWND self, UINT message, WPARAM wParam, LPARAM lParam) {
        const auto client = reinterpret_cast<HWND>(wParam);
        switch (message) {
        case WM_DDE_INITIATE:
            atoms = {LOWORD(lParam), HIWORD(lParam)};
            if (GlobalGetAtomNameW(atoms[0]) == L"iexplore" && GlobalGetAtomNameW(atoms[1]) == L"WWW_OpenURL")
                SendMessageW(client, WM_DDE_ACK, reinterpret_cast<WPARAM>(self), lParam);
            return 0;
        case WM_DDE_REQUEST:
            EXPECT_EQ(LOWORD(lParam), CF_TEXT);
            atoms.push_back(HIWORD(lParam));
            notes.push_back(GlobalGetAtomNameW(atoms.back()));
            Answer(client);
            return 0;
        case WM_DDE_ACK: TakeAcknowledgement(lParam); return 0;
        case WM_DDE_TERMINATE: notes.push_back(L"end"); return 0;
        default: return DefWindowProcW(self, message, wParam, lParam);
        }
    }

    void Answer(HWND client) {
        if (m_reply == Reply::Silence)
            return;
        if (m_reply == Reply::Data) {
            block = GlobalAlloc(GMEM_MOVEABLE | GMEM_DDESHARE, 8);
            *static_cast<WORD*>(GlobalLock(block)) = m_status;
        }
        const UINT message = m_reply == Reply::Refusal ? WM_DDE_ACK : WM_DDE_DATA;
        PostMessageW(client, message, reinterpret_cast<WPARAM>(Window()),
                     PackDDElParam(message, reinterpret_cast<UINT_PTR>(block), atoms.back()));
    }

    void TakeAcknowledgement(LPARAM lParam) {
        UINT_PTR status = 1;
        UINT_PTR item = 0;
        EXPECT_TRUE(UnpackDDElParam(WM_DDE_ACK, lParam, &status, &item) && FreeDDElParam(WM_DDE_ACK, lParam));
        notes.push_back(L"ack " + std::to_wstring(status) + L' ' + GlobalGetAtomNameW(static_cast<ATOM>(item)));
        GlobalDeleteAtom(static_cast<ATOM>(item));
    }

    const Reply m_reply;
    const WORD m_status;
    std::optional<CallbackWindow> m_window;
    WindowThread m_thread;
};

TEST(OpenUrl, ABrowserIsAskedAndGetsItsDataBack) {
    struct Case {
        Reply reply;
        WORD status;
        std::vector<std::wstring> notes;
        bool opened;
        bool keepsBlock;
        DWORD time;
    };
    const std::wstring acknowledged = std::wstring(L"ack 0 ") + kItem;
    const Case cases[] = {
        {Reply::Data, 0, {kItem, L"end"}, true, true, 0},
        {Reply::Data, kRelease, {kItem, L"end"}, true, false, 0},
        {Reply::Data, kAcknowledge, {kItem, acknowledged, L"end"}, true, true, 0},
        {Reply::Data, kAcknowledge | kRelease, {kItem, acknowledged, L"end"}, true, false, 0},
        {Reply::NoData, 0, {kItem, L"end"}, true, false, 0},
        {Reply::Refusal, 0, {kItem}, false, false, 0},
        {Reply::Silence, 0, {kItem}, false, false, 5000},
    };
    for (const Case& expected : cases) {
        SCOPED_TRACE(&expected - cases);
        TestDrive drive;
        Browser browser(expected.reply, expected.status);
        WindowObject ours;
        ours.Create({.style = WS_VISIBLE});
        SetForegroundWindow(ours.Handle());
        const DWORD start = GetTickCount();
        EXPECT_EQ(CDDEMsgWindow().OpenUrlByDde(L"iexplore", L"http://example.ru/"), expected.opened);
        EXPECT_EQ(GetTickCount() - start, expected.time);
        drive.Settle();
        EXPECT_EQ(browser.notes, expected.notes);
        EXPECT_EQ(GetForegroundWindow() == browser.Window(), expected.opened);
        EXPECT_EQ(GlobalSize(browser.block) > 0, expected.keepsBlock);
        std::vector<std::wstring> left;
        std::ranges::transform(browser.atoms, std::back_inserter(left), GlobalGetAtomNameW);
        EXPECT_THAT(left, Each(L""));
        GlobalFree(browser.block);
    }
}

TEST(OpenUrl, WithoutTheServiceNobodyIsWaitedFor) {
    TestDrive drive;
    const Browser browser(Reply::Data);
    const DWORD start = GetTickCount();
    EXPECT_FALSE(CDDEMsgWindow().OpenUrlByDde(L"another", L"http://example.ru/"));
    EXPECT_EQ(GetTickCount(), start);
    EXPECT_THAT(browser.notes, ElementsAre());
}

TEST(OpenUrl, OnlyAnOldBrowserIsAsked) {
    const auto write = [](const char* name, char major) {
        return AnsiToWide(
            Testing::WriteScratchFile(name, Testing::ModuleWithVersion("\x19\x04\x01\x01", major)).native());
    };
    const std::wstring six = write("The Browser/IExplore.exe", 6);
    const std::wstring seven = write("7/iexplore.exe", 7);
    const std::wstring plain = write("5/iexplore.exe", 5);
    const std::pair<std::wstring, bool> cases[] = {
        {L'"' + six + L"\" -nohome", true},
        {L'"' + six, false},
        {six + L" -nohome", false},
        {plain + L" -nohome", true},
        {plain, true},
        {L'"' + seven + L'"', false},
        {L'"' + plain + L".old\"", false},
        {L'"' + write("other.exe", 6) + L'"', false},
        {L"", false},
    };
    for (const auto& [command, expected] : cases)
        EXPECT_EQ(COpenURLThread::StartsOldBrowser(command), expected) << WideToAnsi(command);
}

TEST(OpenUrl, TheDesktopTakesWhatTheBrowserDoesNot) {
    Testing::InFreshProcess([] {
        const auto program = Testing::WriteScratchFile("iexplore", Testing::ModuleWithVersion("\x19\x04\x01\x01", 6));
        VeskCommon::RegistryWrite(HKEY_CURRENT_USER, L"http\\shell\\open\\command")
            .SetString(L"", L'"' + AnsiToWide(program.native()) + L"\" %1");
        Testing::Opener opener;
        TestDrive drive;
        {
            const Browser browser(Reply::Data);
            OpenUrl(L"http://a/\",\"b");
            drive.Settle();
            EXPECT_THAT(browser.notes, ElementsAre(L"\"http://a/%22,%22b\",,0", L"end"));
        }
        const Browser silent(Reply::Silence);
        OpenUrl(L"http://first/");
        drive.Advance(5000);
        EXPECT_EQ(opener.Next(), "http://first/");
        EXPECT_EQ(silent.notes.size(), 1u);
    });
}

} // namespace
