#pragma once

#include <functional>
#include <string>
#include <vector>

// For benchmarks of whole programs. All of this throws on failure.

namespace Bench {

void Require(bool condition, const char* failure);

/// Looks every millisecond, for at most half a minute.
void Await(const std::function<bool()>& condition);

/// Of `vesk`, beside this program.
std::string ProgramPath();
std::string BesideThisProgram(const char* name);

/// A program that runs at most while the object exists.
class Child {
public:
    explicit Child(std::vector<std::string> command);
    Child(const Child&) = delete;
    Child& operator=(const Child&) = delete;
    ~Child();

    /// Whether it has ended by itself with code 0.
    bool Wait();

    int Id() const { return m_id; }

private:
    int m_id = 0;
};

/// Waits for its end.
void RunProgram(std::vector<std::string> command);

/// A private session bus for this process and those that it starts meanwhile.
class SessionBus {
public:
    SessionBus();
    ~SessionBus();

private:
    const std::string m_socket;
    const Child m_daemon;
};

} // namespace Bench
