#pragma once

#include "tools/probe/drive/Children.h"
#include "tools/probe/drive/Drive.h"
#include "tools/probe/drive/Script.h"

class ProgramDrive;

namespace Probe::Drive {

/// The driven program, from outside. Each start is a copy of this process, whose main thread calls the entry function
/// while a Player waits for the numbers of the steps to play.
class Program {
public:
    /// It refers to all three.
    Program(const Options& options, const std::vector<Step>& steps, Children& children);
    ~Program();

    /// The helpers are processes that have to be idle too. The preparation runs in the program's process.
    void Start(const std::vector<std::string>& arguments, const std::vector<int>& helpers,
               const std::function<void()>& prepare);
    void Kill();

    /// Returns when the program is idle again, or has ended. Throws std::runtime_error when the step fails or hangs.
    void Play(const Step& step);

    /// Only lets it come to rest.
    void Settle();

    /// Until Play or Kill have seen it end.
    bool IsRunning() const { return m_process != 0; }
    int Id() const { return m_process; }

    /// Of the last start; nothing before the first, and while it runs.
    const std::optional<Ending>& GetEnding() const { return m_ending; }

    /// The wall clock, which runs on from one start to the next. Set it only between them.
    WallTime GetTime() const;
    void SetTime(WallTime time);

    // What was last seen of it, which outlasts a crash.
    std::string LastTexts() const;
    ScreenPicture LastPicture() const;

private:
    struct Shared;

    /// In the copy.
    [[noreturn]] void Live(const std::vector<std::string>& arguments, const std::vector<int>& helpers,
                           const std::function<void()>& prepare, int socket);
    void Serve(ProgramDrive& drive, int socket);

    void Request(std::size_t index);
    void NoteEnd(Ending ending);

    const Options& m_options;
    const std::vector<Step>& m_steps;
    Children& m_children;
    Shared* m_shared;
    int m_process = 0;
    int m_socket = -1;
    std::optional<Ending> m_ending;
};

} // namespace Probe::Drive
