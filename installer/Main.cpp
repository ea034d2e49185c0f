#include "installer/Dialogue.h"
#include "installer/Installation.h"
#include "installer/Ownership.h"
#include "installer/Registration.h"

#include <iostream>
#include <sys/stat.h>

namespace {

using namespace Installer;

/// False when it was not done, as when the user declined.
bool Run(const CommandLine& line, const InstallerLog& log) {
    const Report report = [&](const std::string& step) { log.Write(step); };
    switch (line.action) {
    case CommandLine::Action::Install:
        if (!line.isQuiet)
            return InstallWithDialogue(line, log);
        InstallPackage(line.subject, report, line.isForced);
        return true;
    case CommandLine::Action::RemoveProduct:
        // Packages have names. Codes belong to products of other installers.
        log.Write("unknown product: " + line.subject);
        return false;
    case CommandLine::Action::Register: RegisterProgram(line.subject); return true;
    case CommandLine::Action::Remove:
        RemovePackages(report);
        UnregisterProgram();
        return true;
    }
    return false;
}

enum ExitCode { kDone, kNotDone, kWrongCommandLine, kNewerIsInstalled };

int Execute(const CommandLine& line) {
    const InstallerLog log(line.log);
    try {
        CheckNothingLeadsOut();
        const bool isDone = Run(line, log);
        log.Write(isDone ? "done" : "not done");
        return isDone ? kDone : kNotDone;
    } catch (const std::exception& error) {
        log.Write(std::string("failed: ") + error.what());
        std::cerr << "vesk-installer: " << error.what() << '\n';
        return dynamic_cast<const NewerIsInstalled*>(&error) ? kNewerIsInstalled : kNotDone;
    }
}

} // namespace

int main(int argc, char** argv) try {
    umask(022);
    return Execute(ParseCommandLine({argv + 1, argv + argc}));
} catch (const std::invalid_argument& error) {
    std::cerr << "vesk-installer: " << error.what() << '\n' << kUsage;
    return kWrongCommandLine;
}
