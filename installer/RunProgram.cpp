#include "installer/RunProgram.h"

#include <cerrno>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

int Installer::RunProgram(std::vector<std::string> command, int output, int errors) {
    std::vector<char*> arguments;
    for (std::string& argument : command)
        arguments.push_back(argument.data());
    arguments.push_back(nullptr);

    posix_spawn_file_actions_t streams;
    posix_spawn_file_actions_init(&streams);
    if (output >= 0)
        posix_spawn_file_actions_adddup2(&streams, output, STDOUT_FILENO);
    if (errors >= 0)
        posix_spawn_file_actions_adddup2(&streams, errors, STDERR_FILENO);
    pid_t child = 0;
    const int error = posix_spawnp(&child, arguments.front(), &streams, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&streams);
    int status = 0;
    if (error != 0 || TEMP_FAILURE_RETRY(waitpid(child, &status, 0)) != child)
        return kNoProgram;
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}
