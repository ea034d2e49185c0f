#include "platform/objects/BusServer.h"

#include "platform/objects/bus/Bus.h"
#include "platform/system/ShellFolders.h"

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

BusServer::BusServer(std::string name, Service service) : m_name(std::move(name)), m_bus(Bus::OfThisThread()) {
    if (!TakeName())
        throw _com_error(CO_E_OBJISREG);
    m_bus->Serve(std::move(service));
}

BusServer::~BusServer() {
    ReleaseName();
    m_bus->StopServing();
}

void BusServer::ReleaseName() {
    if (std::exchange(m_hasName, false))
        m_bus->ReleaseName(m_name);
}

bool BusServer::TakeName() {
    if (!m_hasName)
        m_hasName = m_bus->TakeName(m_name);
    return m_hasName;
}

bool BusServer::HasClients() const {
    return m_bus->HasClients();
}

HRESULT HandOverArguments(const std::string& name, const std::vector<std::wstring>& arguments) try {
    return Bus::OfThisThread()->HandOverArguments(name, arguments);
} catch (...) {
    return CaughtResult();
}

BusServiceFile::BusServiceFile(const std::string& name, const std::vector<std::string>& command)
    : m_text("[D-BUS Service]\nName=" + name + "\nExec=") {
    if (const fs::path folder = UserSharedFilesFolder(); !folder.empty())
        m_path = folder / "dbus-1/services" / (name + ".service");
    for (const std::string& word : command)
        m_text += QuotedWord(word) + (&word == &command.back() ? '\n' : ' ');
}

bool BusServiceFile::IsCurrent() const {
    std::ifstream file(m_path, std::ios::binary);
    std::string text(m_text.size() + 1, 0);
    text.resize(file.read(text.data(), std::ssize(text)).gcount());
    return text == m_text;
}

HRESULT BusServiceFile::Write() const {
    if (m_path.empty())
        return E_ACCESSDENIED;

    // The bus watches the folder, and must never read half a file.
    const fs::path draft = m_path.native() + '.' + std::to_string(getpid());
    std::error_code error;
    fs::create_directories(m_path.parent_path(), error);
    if (std::ofstream(draft, std::ios::binary) << m_text << std::flush) {
        fs::rename(draft, m_path, error);
        if (!error)
            return S_OK;
    }
    fs::remove(draft, error);
    return E_ACCESSDENIED;
}

HRESULT BusServiceFile::Remove() const {
    std::error_code error;
    fs::remove(m_path, error);
    return error ? E_ACCESSDENIED : S_OK;
}

} // namespace Platform
