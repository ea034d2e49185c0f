#include "platform/programs/Programs.h"

#include "platform/files/Paths.h"
#include "platform/programs/Libraries.h"
#include "platform/programs/SpawnProgram.h"
#include "platform/sync/BriefWait.h"
#include "platform/sync/Scheduler.h"
#include "platform/sync/Waitable.h"
#include "platform/system/Errors.h"
#include "platform/text/CodePages.h"

#include <filesystem>
#include <fstream>
#include <strings.h>

using namespace Platform;

namespace {

constexpr std::string_view kWindowsSuffix = ".exe";
constexpr wchar_t kInstallerName[] = L"msiexec";
constexpr char kInstallerFile[] = "vesk-installer";

class StartedProgram final : public Waitable {
public:
    State TryAcquire() override { return ended ? State::Signalled : State::Unsignalled; }

    pid_t id = 0;
    bool ended = false;
};

/// Null, with the last error, when it cannot be started. `mark` lives until the program has ended.
std::shared_ptr<StartedProgram> Start(std::vector<std::string> command, bool sharesOutput,
                                      std::shared_ptr<const BriefWait> mark = {}) {
    const auto program = std::make_shared<StartedProgram>();
    const auto onEnd = [program, mark = std::move(mark)](int) {
        const Lock lock = LockScheduler();
        program->ended = true;
        WakeObjectWaiters();
    };
    program->id = SpawnProgram(std::move(command), onEnd, {}, sharesOutput);
    if (program->id == 0) {
        FailWithErrno();
        return nullptr;
    }
    return program;
}

/// Beside this library, which lies in the program's folder, also after the program's own file was replaced.
std::string InstallerPath() {
    static const int here = 0;
    const HMODULE module = ModuleAt(&here);
    const std::wstring library =
        AskText([&](DWORD size, wchar_t* path) { return GetModuleFileNameW(module, path, size); });
    return std::filesystem::path(ToUtf8(library)).replace_filename(kInstallerFile);
}

/// Takes the next part off the front; `escapes` as SplitCommandLine says.
std::wstring TakePart(std::wstring_view& rest, bool escapes) {
    std::wstring part;
    bool quoted = false;
    std::size_t at = 0;
    for (; at < rest.size() && (quoted || (rest[at] != L' ' && rest[at] != L'\t')); ++at) {
        if (escapes && rest.substr(at).starts_with(L"\\\""))
            part += rest[++at];
        else if (rest[at] == L'"')
            quoted = !quoted;
        else
            part += rest[at];
    }
    rest.remove_prefix(at);
    return part;
}

} // namespace

std::vector<std::string> Platform::SplitCommandLine(std::wstring_view commandLine) {
    std::vector<std::string> parts;
    for (;;) {
        commandLine.remove_prefix(std::min(commandLine.find_first_not_of(L" \t"), commandLine.size()));
        if (commandLine.empty())
            return parts;
        parts.push_back(ToUtf8(TakePart(commandLine, !parts.empty())));
    }
}

std::vector<std::string> Platform::ProcessArguments() {
    std::ifstream file("/proc/self/cmdline");
    std::vector<std::string> arguments;
    for (std::string argument; std::getline(file, argument, '\0');)
        arguments.push_back(argument);
    return arguments;
}

std::string Platform::ProgramFile(std::string_view name) {
    std::string path = NativePath(FromUtf8(name));
    const std::size_t stem = path.size() - std::min(path.size(), kWindowsSuffix.size());
    if (strcasecmp(path.c_str() + stem, kWindowsSuffix.data()) == 0)
        path.erase(stem);
    return path;
}

BOOL CreateProcessW(const wchar_t* program, wchar_t* commandLine, const void*, const void*, BOOL inheritHandles,
                    DWORD flags, const void* environment, const wchar_t* folder, const STARTUPINFOW*,
                    PROCESS_INFORMATION* process) {
    if (program || flags || environment || folder)
        return Fail(ERROR_NOT_SUPPORTED);
    std::vector<std::string> command = SplitCommandLine(commandLine ? commandLine : L"");
    if (command.empty())
        return Fail(ERROR_INVALID_PARAMETER);

    command.front() = ProgramFile(command.front());
    const auto started = Start(std::move(command), inheritHandles);
    if (!started)
        return FALSE;
    *process = {OpenHandle(started), nullptr, static_cast<DWORD>(started->id), 0};
    return TRUE;
}

BOOL ShellExecuteExW(SHELLEXECUTEINFOW* execution) {
    execution->hProcess = nullptr;
    const bool opens = !execution->lpVerb || execution->lpVerb == std::wstring_view(L"open");
    if (!opens || execution->lpDirectory || !execution->lpFile ||
        execution->lpFile != std::wstring_view(kInstallerName))
        return Fail(ERROR_NOT_SUPPORTED);

    std::vector<std::string> command = {InstallerPath()};
    // The first part of the parameters is an argument like the others.
    const std::wstring parameters = std::wstring(L"- ") + (execution->lpParameters ? execution->lpParameters : L"");
    const std::vector<std::string> arguments = SplitCommandLine(parameters);
    command.insert(command.end(), arguments.begin() + 1, arguments.end());

    const auto started = Start(std::move(command), /*sharesOutput*/ true, std::make_shared<BriefWait>());
    if (!started)
        return FALSE;
    if (execution->fMask & SEE_MASK_NOCLOSEPROCESS)
        execution->hProcess = OpenHandle(started);
    return TRUE;
}
