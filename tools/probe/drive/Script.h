#pragma once

// The language is described in tools/probe/DRIVE.md.

#include "platform/sync/WallClock.h"
#include "platform/windows/TestDrive.h"
#include "tools/probe/drive/Keys.h"

#include <stdexcept>
#include <vector>

namespace Probe::Drive {

struct Target {
    enum class Kind { Text, Tag, Id, Link, At, Map };

    Kind kind = Kind::Text;
    std::wstring text; ///< In a Text, each run of white space is one blank.
    int id = 0;
    POINT point{};
    std::optional<int> ordinal; ///< From 1.
    std::string spelling;       ///< As in the script.
};

enum class State { Any, Enabled, Disabled, Checked, Unchecked, Focused };

enum class Action {
    Start,
    AwaitFrame, ///< Follows the start of a script that has none of its own.
    Quit,
    QuitIfRunning, ///< Begins a restart, and ends every script.
    EndSession,
    Kill,
    Click,
    DoubleClick,
    RightClick,
    Hover,
    Menu,
    Drag,
    Wheel,
    MouseDown,
    MouseUp,
    Type,
    Copy,
    Key,
    Hold,
    Release,
    Resize,
    Scale,
    Screen,
    Close,
    ChooseFile,
    RubricTree,
    Wait,
    Await,
    Date,
    Expect,
    ExpectNot,
    ExpectAbove,
    NotePlace,
    ExpectPlace,
    ExpectCount,
    ExpectInside,
    ExpectApart,
    ExpectClipboard,
    ExpectOpened,
    ExpectExit,
    ExpectScale,
    Texts,
    Picture,
    PicturePart,
    Run,
    Spawn,
    Printers,
    ExpectJobs,
    ExpectPages,
    ExpectPrinted,
    ExpectOnPage,
    SaveJob,
    ServerCommand,
    FeedbackServer,
    ExpectReports,
    ExpectReported,
    Updates,
    ProgramFolder,
    AwaitExit,
    AwaitRestart,
    Monkey, ///< One step of many, with the seed and its number from 0.
};

/// Each list holds the operands of its kind, in their order.
struct Step {
    Action action;
    int line = 0;
    std::vector<Target> targets;
    std::vector<std::string> words; ///< Texts, paths and arguments, in UTF-8.
    std::vector<int> numbers;
    std::vector<Key> keys;
    State state = State::Any;
    MouseButton button = MouseButton::Left;
    WallTime time;
};

/// What $CITY, $HOME, $BIN, $SERVER and $UPDATES stand for.
struct Places {
    std::string city;
    std::string home;
    std::string programs;
    std::string server;
    std::string updates;
};

struct SyntaxError : std::runtime_error {
    SyntaxError(int at, const std::string& reason) : runtime_error(reason), line(at) {}

    int line;
};

/// With the steps that are implied: the start, the two halves of a restart, the last quit. Throws SyntaxError.
std::vector<Step> ParseScript(std::string_view script, const Places& places);

/// A line without implied steps. Throws std::invalid_argument.
Step ParseStep(std::string_view line, const Places& places);

/// False for what is done outside the program, and works while that doesn't run.
bool NeedsProgram(Action action);

/// As in a script.
std::string_view NameOf(State state);

} // namespace Probe::Drive
