#include "platform/programs/DesktopTools.h"

#include "platform/programs/OwnEnvironment.h"

#include <cerrno>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

std::future<int> Platform::StartDesktopTool(std::vector<std::string> command) {
    std::vector<char*> arguments;
    for (std::string& argument : command)
        arguments.push_back(argument.data());
    arguments.push_back(nullptr);

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
    pid_t child = 0;
    const int error = posix_spawnp(&child, arguments.front(), nullptr, &attributes, arguments.data(),
                                   Platform::EnvironmentOfPrograms().data());
    posix_spawnattr_destroy(&attributes);
    if (error != 0)
        return {};

    std::promise<int> ended;
    std::future<int> result = ended.get_future();
    std::thread([child, ended = std::move(ended)]() mutable {
        int status = 0;
        TEMP_FAILURE_RETRY(waitpid(child, &status, 0));
        ended.set_value(WIFEXITED(status) ? WEXITSTATUS(status) : -1);
    }).detach();
    return result;
}
