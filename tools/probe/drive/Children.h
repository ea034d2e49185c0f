#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Probe::Drive {

struct Ending {
    int code = 0; ///< As a shell gives it: 128 and the number of a signal.
    bool bySignal = false;

    /// "exited with code 3", or "crashed (Segmentation fault)".
    std::string Describe() const;
};

/// Runs the work in a process of its own, which is told to stop when the calling one is, also by being killed. Returns
/// the work's result.
int RunGuarded(const std::function<int()>& work);

/// In that process: throws std::runtime_error once it has been told to stop.
void ThrowIfInterrupted();

/// All that the calling process starts, and whatever that starts in turn. None of them outlives this object.
class Children {
public:
    Children();
    ~Children();
    Children(const Children&) = delete;
    Children& operator=(const Children&) = delete;

    /// The work runs in a copy of this process, and ends it. Both return the process id.
    int Fork(const std::function<void()>& work);

    /// The program is looked for in PATH. Throws std::runtime_error when it can't be started.
    int Spawn(const std::vector<std::string>& command);

    /// Nothing while it runs.
    std::optional<Ending> EndingOf(int child);

    Ending Kill(int child);

private:
    std::map<int, Ending> m_ended;
};

/// The running children of a process.
std::vector<int> ChildrenOf(int process);

/// With a zero after each word; empty while the process begins or ends.
std::string CommandLineOf(int process);

/// As `main` takes them. They point into the words.
std::vector<char*> ArgumentPointers(std::vector<std::string>& words);

} // namespace Probe::Drive
