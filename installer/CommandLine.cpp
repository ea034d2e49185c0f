#include "installer/CommandLine.h"

#include <optional>
#include <stdexcept>

namespace Installer {

CommandLine ParseCommandLine(const std::vector<std::string>& arguments) {
    using Action = CommandLine::Action;
    CommandLine line{};
    std::optional<Action> action;
    auto next = arguments.begin();
    const auto takeValue = [&] {
        if (next == arguments.end())
            throw std::invalid_argument("an argument is missing");
        return *next++;
    };
    const auto choose = [&](Action chosen) {
        if (action)
            throw std::invalid_argument("there can be only one action");
        action = chosen;
        if (chosen != Action::Remove)
            line.subject = takeValue();
    };

    while (next != arguments.end()) {
        const std::string argument = *next++;
        if (argument == "/i")
            choose(Action::Install);
        else if (argument == "/x")
            choose(Action::RemoveProduct);
        else if (argument == "--register")
            choose(Action::Register);
        else if (argument == "--remove")
            choose(Action::Remove);
        else if (argument == "/l*v")
            line.log = takeValue();
        else if (argument == "/qn" || argument == "/q")
            line.isQuiet = true;
        else if (argument == "/f")
            line.isForced = true;
        else
            throw std::invalid_argument("unexpected argument: " + argument);
    }
    if (!action)
        throw std::invalid_argument("nothing to do");
    if (line.isForced && !line.isQuiet)
        throw std::invalid_argument("/f goes with /qn");
    line.action = *action;
    return line;
}

} // namespace Installer
