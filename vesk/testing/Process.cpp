#include "vesk/testing/Process.h"

#include "testing/Eventually.h"
#include "testing/TestFiles.h"

#include <csignal>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

Process::Process(const std::vector<std::string>& command, const std::vector<std::string>& variables,
                 const std::filesystem::path& folder) {
    static int started = 0;
    m_output = Testing::WriteScratchFile("output" + std::to_string(++started), "");

    std::vector<std::string> words{"env", "-C", folder};
    words.insert(words.end(), variables.begin(), variables.end());
    words.insert(words.end(), command.begin(), command.end());
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);

    posix_spawn_file_actions_t streams;
    posix_spawn_file_actions_init(&streams);
    posix_spawn_file_actions_addopen(&streams, STDOUT_FILENO, m_output.c_str(), O_WRONLY | O_APPEND, 0);
    posix_spawn_file_actions_adddup2(&streams, STDOUT_FILENO, STDERR_FILENO);
    const int error = posix_spawnp(&m_id, "env", &streams, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&streams);
    if (error)
        throw std::system_error(error, std::generic_category(), command.front());
}

Process::~Process() {
    if (IsRunning()) {
        Signal(SIGKILL);
        Wait();
    }
}

bool Process::IsRunning() {
    if (int status = 0; !m_exitCode && waitpid(m_id, &status, WNOHANG) == m_id)
        m_exitCode = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    return !m_exitCode;
}

int Process::Wait() {
    Testing::Eventually([&] { return !IsRunning(); });
    return m_exitCode.value_or(-1);
}

void Process::Signal(int signal) const {
    if (!m_exitCode)
        kill(m_id, signal);
}

std::string Process::Output() const {
    return Testing::ReadBytes(m_output);
}

bool Process::HasOpen(const std::filesystem::path& file) const {
    std::error_code gone;
    for (const auto& descriptor : std::filesystem::directory_iterator("/proc/" + std::to_string(m_id) + "/fd", gone))
        if (std::filesystem::read_symlink(descriptor, gone) == file)
            return true;
    return false;
}
