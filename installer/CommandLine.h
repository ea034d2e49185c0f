#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace Installer {

struct CommandLine {
    enum class Action { Install, RemoveProduct, Register, Remove };

    Action action;
    /// The package, the product code or the program folder.
    std::string subject;
    /// As InstallerLog takes it.
    std::filesystem::path log;
    bool isQuiet = false;
    bool isForced = false;
};

constexpr char kUsage[] = "usage: vesk-installer /i PACKAGE.msi [/l*v LOG] [/qn [/f]]\n"
                          "       vesk-installer /x PRODUCT_CODE [/q]\n"
                          "       vesk-installer --register FOLDER\n"
                          "       vesk-installer --remove\n";

/// Throws std::invalid_argument.
CommandLine ParseCommandLine(const std::vector<std::string>& arguments);

} // namespace Installer
