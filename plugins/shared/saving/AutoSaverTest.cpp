#include "plugins/shared/saving/AutoSaver.h"

#include "platform/sync/Sync.h"
#include "platform/system/Errors.h"
#include "platform/text/CodePages.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/ThreadLoop.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

/// What is changed on the window's thread, and what lies on a disk that may be full.
struct Work {
    Work() {
        thread.Run([this] {
            saver = std::make_unique<AutoSaver>(L"слова", [this](bool) -> AutoSaver::Writer {
                return [this, taken = content](bool) {
                    ++attempts;
                    isOnWindowThread = GetCurrentThreadId() == windowThread;
                    if (!missing.empty() && !isFull) {
                        saved = taken;
                        return SaveResult({L"/диск/файл", ERROR_DISK_FULL, missing});
                    }
                    if (isFull || isInUse)
                        return SaveResult({L"/диск/файл", isFull ? ERROR_DISK_FULL : ERROR_SHARING_VIOLATION});
                    saved = taken;
                    return SaveResult();
                };
            });
            windowThread = GetCurrentThreadId();
        });
    }
    ~Work() {
        thread.Run([this] { saver = nullptr; });
    }

    void Change() {
        thread.Run([this] {
            ++content;
            saver->Changed();
        });
    }
    static std::wstring Message() { return GetWindowTextW(GetDlgItem(GetForegroundWindow(), kMessageBoxTextId)); }

    TestDrive drive;
    WindowThread thread;
    DWORD windowThread = 0;
    std::unique_ptr<AutoSaver> saver;
    int content = 0, saved = 0, attempts = 0;
    bool isFull = false, isInUse = false, isOnWindowThread = true;
    std::wstring missing;
};

TEST(AutoSaver, SavesSoonAfterEachChangeOnAnotherThread) {
    Work work;
    work.drive.Advance(60'000);
    EXPECT_EQ(work.attempts, 0);
    for (int i = 0; i < 40; ++i) { // without a pause
        work.Change();
        work.drive.Advance(100);
    }
    EXPECT_GE(work.saved, 20);
    work.drive.Advance(2'000);
    EXPECT_EQ(work.saved, 40);
    EXPECT_LE(work.attempts, 3);
    EXPECT_FALSE(work.isOnWindowThread);
}

TEST(AutoSaver, TellsAFailureOnceAndTriesOn) {
    Work work;
    work.isFull = true;
    work.Change();
    work.drive.Advance(10'000);
    EXPECT_EQ(Work::Message(),
              L"Не удалось сохранить слова:\n/диск/файл\nНа диске не хватает места.\n\n"
              L"Сохранённое раньше не пострадало. Пока город открыт, программа будет пробовать снова.");
    work.drive.TapKey(VK_RETURN);
    const int attempts = work.attempts;
    work.Change();
    work.drive.Advance(20'000);
    EXPECT_GE(work.attempts, attempts + 3);
    EXPECT_EQ(Work::Message(), L"");
    work.isFull = false;
    work.drive.Advance(5'000);
    EXPECT_EQ(work.saved, 2);
}

TEST(AutoSaver, TellsThatOthersSaveOnlyIfThatLasts) {
    Work work;
    for (const DWORD wait : {15'000, 15'000, 60'000}) {
        work.isInUse = true;
        work.Change();
        work.drive.Advance(wait);
        EXPECT_EQ(Work::Message().empty(), wait == 15'000);
        work.isInUse = false;
        work.drive.Advance(5'000);
        EXPECT_EQ(work.saved, work.content);
    }
}

TEST(AutoSaver, TellsOnceWhatAloneIsMissing) {
    Work work;
    work.missing = L"картинку";
    work.Change();
    work.drive.Advance(5'000);
    EXPECT_EQ(Work::Message(), L"Не удалось сохранить картинку:\n/диск/файл\nНа диске не хватает места.\n\n"
                               L"Всё остальное сохранено. Пока город открыт, программа будет пробовать снова.");
    work.drive.TapKey(VK_RETURN);
    const int attempts = work.attempts;
    work.drive.Advance(70'000);
    EXPECT_EQ(work.attempts, attempts + 1);
    work.Change();
    work.drive.Advance(3'000); // is not kept waiting
    EXPECT_EQ(work.saved, 2);
    work.thread.Run([&] { EXPECT_FALSE(work.saver->Finish()); });
    EXPECT_EQ(Work::Message(), L"");
}

TEST(AutoSaver, ShowsTextsOfAnyThreadOnceTheUserPauses) {
    Work work;
    work.drive.TapKey(VK_SPACE);
    work.saver->Tell(L"Файл испорчен.");
    EXPECT_EQ(Work::Message(), L"");
    work.drive.Advance(3'000);
    EXPECT_EQ(Work::Message(), L"Файл испорчен.");
    work.drive.TapKey(VK_RETURN);
    work.saver->Tell(L"Ещё один.");
    work.thread.Start([&] { work.saver->Finish(); });
    EXPECT_EQ(Work::Message(), L"Ещё один.");
    work.drive.TapKey(VK_RETURN);
}

TEST(AutoSaver, AsksAtTheEndWhetherToTryAgain) {
    Work work;
    work.isFull = true;
    work.Change();
    bool isSaved = false;
    work.thread.Start([&] { isSaved = work.saver->Finish(); });
    EXPECT_TRUE(Work::Message().ends_with(L"Попробовать ещё раз?"));
    work.drive.TapKey(VK_RETURN);
    EXPECT_EQ(work.attempts, 2);
    work.isFull = false;
    work.drive.TapKey(VK_RETURN);
    EXPECT_TRUE(isSaved);
    EXPECT_EQ(work.saved, 1);

    work.Change();
    work.drive.Advance(60'000);
    EXPECT_EQ(work.attempts, 3);
}

TEST(AutoSaver, DoesNotAskWhenThereIsNothingToLose) {
    Work work;
    work.Change();
    work.drive.Advance(5'000);
    work.isFull = true;
    bool isSaved = true;
    work.thread.Start([&] { isSaved = work.saver->Finish(); });
    EXPECT_FALSE(isSaved);
    EXPECT_EQ(Work::Message(), L"");
}

TEST(AutoSaver, MayBeChangedAndEndWhileItTakesMuch) {
    TestDrive drive;
    WindowThread thread;
    std::unique_ptr<AutoSaver> saver;
    int content = 0, begun = 0;
    std::vector<int> saved;
    const auto take = [&](bool isLast) -> AutoSaver::Writer {
        ++begun;
        const int taken = content;
        if (!isLast) {
            const HANDLE second = CreateThread([] { Sleep(1'000); });
            Platform::WaitInLoop({.objects = {second}, .standsAlone = true});
            CloseHandle(second);
        }
        return [&saved, taken](bool) { return saved.push_back(taken), SaveResult(); };
    };
    const auto change = [&] {
        thread.Run([&] {
            ++content;
            saver->Changed();
        });
    };
    thread.Run([&] { saver = std::make_unique<AutoSaver>(L"числа", take); });
    change();
    drive.Advance(2'500);
    change();
    EXPECT_EQ(begun, 1);
    drive.Advance(10'000);
    EXPECT_EQ(begun, 2);
    EXPECT_EQ(saved, (std::vector{1, 2}));

    change();
    drive.Advance(2'500);
    thread.Run([&] {
        EXPECT_TRUE(saver->Finish());
        saver = nullptr;
    });
    EXPECT_EQ(saved, (std::vector{1, 2, 3}));
    drive.Advance(10'000);
    EXPECT_EQ(begun, 4);
    EXPECT_EQ(saved.size(), 3);
}

} // namespace
