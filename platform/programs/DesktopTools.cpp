#include "platform/programs/DesktopTools.h"

#include "platform/programs/SpawnProgram.h"

#include <glib.h>

namespace Platform {

std::atomic<void (*)(LaunchIdReceiver)> requestLaunchId{[](LaunchIdReceiver receiver) { receiver({}); }};

std::future<int> StartDesktopTool(std::vector<std::string> command) {
    g_autofree char* path = g_find_program_in_path(command.front().c_str());
    if (!path)
        return {};
    command.front() = path;

    const auto ended = std::make_shared<std::promise<int>>();
    std::future<int> result = ended->get_future();
    requestLaunchId.load()([ended, command = std::move(command)](const std::string& id) {
        std::vector<std::string> variables;
        if (!id.empty())
            variables = {"DESKTOP_STARTUP_ID=" + id, "XDG_ACTIVATION_TOKEN=" + id};
        const auto onEnd = [ended](int exitCode) { ended->set_value(exitCode); };
        if (!SpawnProgram(command, onEnd, std::move(variables)))
            onEnd(-1);
    });
    return result;
}

} // namespace Platform
