#include "app/shell/VeskMain.h"
#include "tools/probe/Verb.h"
#include "tools/probe/drive/Drive.h"

namespace Probe {
namespace {

void PlayScript(const Arguments& arguments, std::ostream&) {
    if (arguments.Words().size() > 1)
        throw std::invalid_argument("one script at a time");
    const Drive::Options options{.entry = VeskMain,
                                 .script = arguments.Word(0),
                                 .city = arguments.City(),
                                 .programs = std::filesystem::read_symlink("/proc/self/exe").parent_path(),
                                 .home = arguments.Find("--home"),
                                 .out = arguments.Find("--out").value_or("."),
                                 .bus = arguments.Has("--bus"),
                                 .scale = ParseNumber(arguments.Find("--scale").value_or("100"))};
    if (const int code = Drive::RunScript(options))
        throw ReportedFailure{code};
}

const Verb kDrive("drive", "SCRIPT [--home DIR] [--out DIR] [--bus] [--scale PERCENT]", PlayScript);

} // namespace
} // namespace Probe
