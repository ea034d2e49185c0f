#include "plugins/testing/Share.h"

#include "platform/sync/Sync.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/ThreadLoop.h"
#include "platform/windows/Windows.h"

namespace TestPlugin {

void Host::Note(const std::wstring& event) const {
    WriteToJournal(event);
    if (onNote)
        onNote(event);
}

static const HANDLE terminated = CreateEventW(nullptr, TRUE, FALSE, nullptr);

void StopThreads() {
    SetEvent(terminated);
}

void Linger(const wchar_t* call) {
    const Settings settings;
    if (settings.Lists(L"destroys", call))
        DestroyWindow(FindWindowW(L"VeskBaseViewFrame", nullptr));
    const bool isEndless = settings.Lists(L"stays", call);
    if (!isEndless && !settings.Lists(L"waits", call))
        return;
    const HANDLE server = CreateThread([isEndless] {
        if (isEndless)
            WaitForSingleObject(terminated, INFINITE);
        else
            Sleep(8000);
    });
    Platform::WaitInLoop({.objects = {server}});
    CloseHandle(server);
    WriteToJournal(std::wstring(L"waited in ") + call);
}

std::map<std::wstring, ShareMaker>& KnownShares() {
    static std::map<std::wstring, ShareMaker> shares;
    return shares;
}

} // namespace TestPlugin
