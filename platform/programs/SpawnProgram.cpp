#include "platform/programs/SpawnProgram.h"

#include "platform/programs/OwnEnvironment.h"

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

pid_t Platform::SpawnProgram(std::vector<std::string> command, std::function<void(int exitCode)> onEnd,
                             std::vector<std::string> variables, bool sharesOutput) {
    std::vector<char*> arguments;
    for (std::string& argument : command)
        arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    std::vector<char*> environment = EnvironmentOfPrograms();
    for (std::string& variable : variables)
        environment.insert(environment.begin(), variable.data());

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t signals;
    sigemptyset(&signals);
    posix_spawnattr_setsigmask(&attributes, &signals);
    sigaddset(&signals, SIGPIPE); // ignored here
    posix_spawnattr_setsigdefault(&attributes, &signals);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
    posix_spawn_file_actions_t streams;
    posix_spawn_file_actions_init(&streams);
    if (!sharesOutput) {
        posix_spawn_file_actions_addopen(&streams, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
        posix_spawn_file_actions_adddup2(&streams, STDOUT_FILENO, STDERR_FILENO);
    }
    pid_t child = 0;
    const int error =
        posix_spawn(&child, arguments.front(), &streams, &attributes, arguments.data(), environment.data());
    posix_spawn_file_actions_destroy(&streams);
    posix_spawnattr_destroy(&attributes);
    if (error != 0) {
        errno = error;
        return 0;
    }

    std::thread([child, onEnd = std::move(onEnd)] {
        int status = 0;
        TEMP_FAILURE_RETRY(waitpid(child, &status, 0));
        onEnd(WIFEXITED(status) ? WEXITSTATUS(status) : -1);
    }).detach();
    return child;
}
