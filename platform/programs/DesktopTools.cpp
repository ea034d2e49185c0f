#include "platform/programs/DesktopTools.h"

#include "platform/programs/SpawnProgram.h"

#include <glib.h>

std::future<int> Platform::StartDesktopTool(std::vector<std::string> command) {
    g_autofree char* path = g_find_program_in_path(command.front().c_str());
    if (!path)
        return {};
    command.front() = path;

    const auto ended = std::make_shared<std::promise<int>>();
    std::future<int> result = ended->get_future();
    const bool isStarted = SpawnProgram(std::move(command), [ended](int exitCode) { ended->set_value(exitCode); });
    return isStarted ? std::move(result) : std::future<int>();
}
