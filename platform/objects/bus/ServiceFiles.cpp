#include "platform/objects/bus/ServiceFiles.h"

#include <fstream>
#include <unistd.h>

namespace fs = std::filesystem;

namespace Platform {
namespace {

/// The bus first undoes the escapes of a desktop file, then splits the line as a shell would.
std::string QuotedWord(const std::string& word) {
    std::string quoted = "'";
    for (const char letter : word) {
        switch (letter) {
        case '\'': quoted += "'\"'\"'"; break;
        case '\\': quoted += "\\\\"; break;
        case '\n': quoted += "\\n"; break;
        case '\r': quoted += "\\r"; break;
        default: quoted += letter;
        }
    }
    return quoted + '\'';
}

} // namespace

std::string ActivationText(const std::string& name, const std::vector<std::string>& command) {
    std::string text = "[D-BUS Service]\nName=" + name + "\nExec=";
    for (const std::string& word : command)
        text += QuotedWord(word) + (&word == &command.back() ? '\n' : ' ');
    return text;
}

bool HoldsText(const fs::path& path, const std::string& text) {
    std::ifstream file(path, std::ios::binary);
    std::string found(text.size() + 1, 0);
    found.resize(file.read(found.data(), std::ssize(found)).gcount());
    return found == text;
}

bool WriteForDaemons(const fs::path& file, const std::string& text) {
    const fs::path draft = file.native() + '.' + std::to_string(getpid());
    std::error_code error;
    fs::create_directories(file.parent_path(), error);
    if (std::ofstream(draft, std::ios::binary) << text << std::flush) {
        fs::permissions(draft, static_cast<fs::perms>(0644), error); // daemons run as users of their own
        if (!error)
            fs::rename(draft, file, error);
        if (!error)
            return true;
    }
    fs::remove(draft, error);
    return false;
}

} // namespace Platform
