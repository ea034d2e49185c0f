#include "tools/probe/drive/Drive.h"

#include "platform/windows/Messages.h"
#include "testing/TestFiles.h"
#include "tools/probe/drive/testing/ToyProgram.h"

#include <csignal>
#include <gmock/gmock.h>
#include <poll.h>
#include <sys/wait.h>

namespace fs = std::filesystem;
using namespace Probe::Drive;
using namespace std::chrono_literals;
using testing::ContainsRegex;
using testing::HasSubstr;

namespace {

struct Outcome {
    int code;
    std::string output;
    std::string errors;
};

Options OptionsFor(const std::string& script) {
    return {.entry = Testing::ToyProgram,
            .script = Testing::WriteScratchFile("toy.drive", script),
            .city = "city",
            .programs = "/bin",
            .out = Testing::ScratchFolder() / "out"};
}

Outcome Play(const Options& options) {
    fs::remove_all(options.out);
    testing::internal::CaptureStdout();
    testing::internal::CaptureStderr();
    const int code = RunScript(options);
    return {code, testing::internal::GetCapturedStdout(), testing::internal::GetCapturedStderr()};
}

/// The script's first line starts the toy.
Outcome Play(const std::string& steps) {
    return Play(OptionsFor("start\n" + steps));
}

void ExpectToPass(const std::string& steps) {
    const Outcome outcome = Play(steps);
    EXPECT_EQ(outcome.code, 0) << outcome.errors;
}

TEST(Drive, TextsAreWhatCanBeRead) {
    ExpectToPass(R"(
        expect "Игрушка"
        expect "длинная заметка   не помещается в одну"
        expect-not "длинная не"
        expect-not "эта длинная"
        expect-not "Подпись"
        expect "«Берёзка», все филиалы и телефоны рядом"
        expect link:firm:

        # The whole text comes first, though there is a partial one too.
        expect "Отметить" unchecked
        expect "Отметить"[2]
        expect-not "Отметить"[3]
        click "Отметить"
        expect tag:Toy.Mark checked
        expect id:7 enabled
        expect link:toy:m

        # The fourth row comes into view in three strips.
        expect-not "Строка 4"
        wheel "Строка 2" -3
        expect-not "Строка 1"
        expect "Строка 2"
        expect "Строка 4"

        click "Выделить"
        expect "заметка"
        click "Стереть"
        expect-not "заметка"
    )");
}

TEST(Drive, InputReachesMenusAndModalDialogs) {
    // The program's process inherits the message queue that this makes.
    MSG message;
    PeekMessageW(&message, nullptr, 0, 0, PM_NOREMOVE);

    ExpectToPass(R"(
        click at:600,500
        click at:600,500
        expect-not "двойной"
        dblclick at:600,500
        type " Щелчок, 1"
        key Shift+A
        key B
        expect "двойной Щелчок, 1Ab"

        rclick at:600,500
        menu "Ещё" "Второе"
        expect "пункт 2"

        click "Копировать"
        expect-clipboard "Мира"
        run sh -c "printf 'из файла' > $HOME/text"
        copy $HOME/text
        expect-clipboard "из файла"
        click "Ссылка"
        expect-opened "example.org/a b"

        click "Сохранить"
        choose-file ""
        expect "отменено"
        run touch "$HOME/my notes.txt"
        click "Сохранить"
        choose-file "$HOME/my notes"
        expect "Заменить"
        click "Да"
        expect "/my notes.txt"

        # It stays open, and the script's end has to get past it.
        click "Спросить"
        expect "Точно?"
        expect tag:Toy.Mark disabled
    )");
}

TEST(Drive, ThreadsThatWaitAreIdleAndTheClockStandsStill) {
    ExpectToPass(R"(
        click "Работать"
        expect "готово"

        click "Ждать"
        wait 4999
        expect-not "дождались"
        wait 1
        expect "дождались"
        click "Часы"
        expect "2012-01-17 12:00:05"

        date 2013-05-31 23:59
        click "Спать"
        kill
        wait 1000
        restart
        click "Часы"
        expect "2013-06-01 00:00:31"

        click "Таймер"
        expect-not "время вышло"
        await "время вышло"
        close
        expect-exit 0
        start 3
        expect-exit 3
        start
        close
    )");
}

TEST(Drive, AFailureNamesItsLineAndShowsTheScreen) {
    const std::pair<const char*, const char*> cases[] = {
        {"wheel \"Строка 1\" -3\nclick \"Строка 1\"", ":3: \"Строка 1\" is not visible"},
        {"click \"Накрыть\"\n\nexpect \"Строка 2\"", ":4: \"Строка 2\" is not visible"},
        {"expect tag:Toy.Mark checked", ":2: tag:Toy.Mark is not checked"},
        {"await \"нет\" 100", ":2: \"нет\" has not shown in time"},
        {"click \"Упасть\"\nexpect-exit 134", ":2: the program crashed"},
        {"close\nexpect-not \"нет\"", ":2: the program exited with code 0 unexpectedly"},
        {"expect-exit 0", ":2: the program is still running"},
        {"run sh -c \"exit 4\"", ":2: sh exited with code 4"},
        {"choose-file a", ":2: no file chooser is open"},
    };
    for (const auto& [steps, reason] : cases) {
        const Outcome outcome = Play(steps);
        EXPECT_EQ(outcome.code, 1) << steps;
        EXPECT_THAT(outcome.errors, HasSubstr(std::string("toy.drive") + reason));
        EXPECT_THAT(outcome.errors, HasSubstr("\"Стереть\""));
        EXPECT_TRUE(fs::exists(Testing::ScratchFolder() / "out/failed.png"));
    }
}

TEST(Drive, AHangIsAFailure) {
    for (const std::string caption : {"Зависнуть", "Застрять"}) {
        // On a loaded machine the start may be what uses up the patience.
        Options options = OptionsFor("start\nclick \"" + caption + '"');
        Outcome outcome{};
        for (options.patience = 1s; options.patience < 60s && outcome.errors.find(":2:") == std::string::npos;
             options.patience *= 3)
            outcome = Play(options);
        EXPECT_EQ(outcome.code, 1);
        EXPECT_THAT(outcome.errors, HasSubstr("toy.drive:2: the program hangs"));
    }
}

TEST(Drive, BadSyntaxStopsItBeforeAnyStep) {
    for (const std::string line :
         {"jump", "click", "click Найти", "click \"a\" \"b\"", "click \"a", "click \"a\"[0]", "click \"\"",
          "type \"\\t\"", "click at:1", "key Ctrl+", "key F13", "wait -1", "wait 1s", "date 2012-02-30 10:00",
          "expect id:1 red", "mouse-down middle", "type \"\xFF\""}) {
        const Outcome outcome = Play("texts\n" + line);
        EXPECT_EQ(outcome.code, 2) << line;
        EXPECT_THAT(outcome.errors, HasSubstr("toy.drive:3: ")) << line;
        EXPECT_EQ(outcome.output, "");
    }
}

TEST(Drive, TwoRunsGiveTheSameTextsAndPictures) {
    const auto run = [] {
        const Outcome outcome =
            Play("click \"Спать\"\nclick \"Часы\"\nresize 640 620\ntexts\npicture a/b.png \"Часы\"");
        return std::pair(outcome.output, Testing::ReadBytes(Testing::ScratchFolder() / "out/a/b.png"));
    };
    const auto first = run();
    EXPECT_TRUE(run() == first);
    EXPECT_THAT(first.first, HasSubstr("window \"Игрушка\" 100,100 640x620\n"
                                       "100,100 200x24 \"Отметить\" tag:Toy.Mark id:7 link:toy:mark unchecked\n"));
    EXPECT_THAT(first.first, ContainsRegex("\n400,200 [0-9]+x[0-9]+ \"Эта длинная заметка не .* Отметить\"\n"));
    EXPECT_THAT(first.first, HasSubstr(" \"Кафе «Берёзка», все филиалы и телефоны рядом\"\n"));
    EXPECT_THAT(first.first, ContainsRegex(" \"все[^\"]*\" link:firm:12\n"));
}

TEST(Drive, APartOfTheScreenHasAllItsPixels) {
    Options options = OptionsFor("start\npicture-part part.png at:100,100 at:300,220");
    options.scale = 200;
    const Outcome outcome = Play(options);
    EXPECT_EQ(outcome.code, 0) << outcome.errors;
    constexpr std::string_view size("\0\0\x01\x90\0\0\0\xF0", 8); // 400x240
    EXPECT_EQ(Testing::ReadBytes(options.out / "part.png").substr(16, size.size()), size);
}

TEST(Drive, WhatTheMonkeyPrintsRepeatsItsSteps) {
    const Outcome first = Play("monkey 1 30\ntexts");
    EXPECT_EQ(first.code, 0) << first.errors;
    const std::size_t end = first.output.find("window \"");
    ASSERT_NE(end, std::string::npos);

    const Outcome repeated = Play(OptionsFor(first.output.substr(0, end) + "texts"));
    EXPECT_EQ(repeated.code, 0) << repeated.errors;
    EXPECT_EQ(repeated.output, first.output.substr(end));
}

TEST(Drive, OtherProgramsShareTheHomeAndThePrivateBus) {
    Options options = OptionsFor(R"(
        run sh -c "test -z \"$DISPLAY\" && dbus-send --session --print-reply --dest=org.freedesktop.DBus / org.freedesktop.DBus.GetId > ~/id"
        start
        run test -s $HOME/id)");
    options.home = Testing::ScratchFolder() / "kept";
    EXPECT_EQ(Play(options).code, 1);
    options.bus = true;
    EXPECT_EQ(Play(options).code, 0);
    EXPECT_TRUE(fs::exists(*options.home / "id"));
}

TEST(Drive, NoChildOutlivesIt) {
    // Every descendant holds the pipe open, also one that has left its parent and its session.
    for (const bool killed : {false, true}) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        const std::string steps =
            "start\nrun sh -c \"setsid sleep 1000 &\"\nspawn sleep 1000\nrun sh -c \"echo >/dev/fd/" +
            std::to_string(ends[1]) + "\"\n";
        const Options options = OptionsFor(steps + (killed ? "await \"нет\" 1000000" : ""));
        const pid_t driver = fork();
        if (driver == 0) {
            std::cerr.setstate(std::ios::failbit);
            _exit(RunScript(options));
        }
        close(ends[1]);

        char byte;
        EXPECT_EQ(read(ends[0], &byte, 1), 1);
        if (killed)
            kill(driver, SIGKILL);
        waitpid(driver, nullptr, 0);
        pollfd end{ends[0], POLLIN};
        EXPECT_EQ(poll(&end, 1, killed ? 60'000 : 0), 1);
        close(ends[0]);
    }
}

} // namespace
