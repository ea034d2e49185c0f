#include "testing/UpdateServer.h"

#include "testing/TestFiles.h"

#include <csignal>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Testing {
namespace {

/// 0 when it cannot be started.
pid_t Spawn(std::vector<std::string> words, int inputAndOutput) {
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, inputAndOutput, STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&actions, inputAndOutput, STDOUT_FILENO);
    pid_t process = 0;
    const int error = posix_spawnp(&process, arguments.front(), &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    return error == 0 ? process : 0;
}

std::filesystem::path NewLogFolder() {
    static std::atomic<int> count = 0;
    return ScratchFolder() / ("updateserver-" + std::to_string(++count));
}

} // namespace

UpdateServer::UpdateServer(const std::filesystem::path& tree, int protocol) : m_logFolder(NewLogFolder()) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
        throw std::runtime_error("can't make a socket pair");
    m_channel = fdopen(ends[0], "r");
    m_process = Spawn({"python3", SourcePath("tools/updateserver/updateserver"), tree, "--protocol",
                       std::to_string(protocol), "--log", m_logFolder, "--commands"},
                      ends[1]);
    close(ends[1]);

    if (std::sscanf(ReadLine().c_str(), "http://127.0.0.1:%hu", &m_port) != 1) {
        End();
        throw std::runtime_error("can't start updateserver");
    }
}

UpdateServer::~UpdateServer() {
    End();
}

void UpdateServer::End() {
    if (m_process != 0) {
        kill(m_process, SIGKILL);
        waitpid(m_process, nullptr, 0);
    }
    std::fclose(m_channel);
}

std::filesystem::path UpdateServer::SampleTree(int month) {
    return BuildPath("updates") / std::to_string(month) / "ver3";
}

std::wstring UpdateServer::Url() const {
    return L"http://127.0.0.1:" + std::to_wstring(m_port) + L"/ver3";
}

std::string UpdateServer::ReadLine() {
    std::string line;
    for (int byte; (byte = std::fgetc(m_channel)) != EOF && byte != '\n';)
        line += static_cast<char>(byte);
    return line;
}

void UpdateServer::Tell(const std::string& command) {
    const std::string line = command + '\n';
    send(fileno(m_channel), line.data(), line.size(), MSG_NOSIGNAL);
    if (const std::string answer = ReadLine(); answer != "ok")
        throw std::runtime_error("updateserver does not obey " + command + ": " + answer);
}

std::vector<UpdateServer::Request> UpdateServer::TakeRequests() {
    std::string lines = ReadBytes(m_logFolder / "requests.log").substr(m_logTaken);
    lines.erase(lines.rfind('\n') + 1);
    m_logTaken += lines.size();

    std::vector<Request> requests;
    std::istringstream words(lines);
    for (std::string method, target, range, bodyFile; words >> method >> target >> range >> bodyFile;)
        requests.push_back(
            {method, target, range == "-" ? "" : range, bodyFile == "-" ? "" : ReadBytes(m_logFolder / bodyFile)});
    return requests;
}

std::vector<std::string> UpdateServer::GetReports() const {
    std::vector<std::string> reports;
    const auto next = [&] { return m_logFolder / "reports" / (std::to_string(reports.size() + 1) + ".xml"); };
    while (std::filesystem::exists(next()))
        reports.push_back(ReadBytes(next()));
    return reports;
}

} // namespace Testing
