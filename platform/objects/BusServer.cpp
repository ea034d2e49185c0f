#include "platform/objects/BusServer.h"

#include "platform/objects/bus/Bus.h"
#include "platform/objects/bus/ServiceFiles.h"

#include <systemd/sd-daemon.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace Platform {

BusServer::BusServer(std::string name, Service service, BusKind bus)
    : BusServer(Names{.first = std::move(name), .second = {}}, std::move(service), bus) {}

BusServer::BusServer(Names names, Service service, BusKind bus)
    : m_names(std::move(names)), m_kind(bus), m_bus(Bus::OfThisThread(bus)) {
    if (!TakeName())
        throw _com_error(CO_E_OBJISREG);
    m_bus->Serve(std::move(service));
}

BusServer::~BusServer() {
    ReleaseName();
    m_bus->StopServing();
}

void BusServer::ReleaseName() {
    if (!std::exchange(m_hasName, false))
        return;
    if (m_kind == BusKind::System)
        sd_notify(false, "STOPPING=1"); // or systemd takes the loss of the name for a failure
    m_bus->ReleaseName(m_names.first);
    if (!m_names.second.empty())
        m_bus->ReleaseName(m_names.second);
}

bool BusServer::TakeName() {
    if (m_hasName)
        return true;
    m_hasName = m_bus->TakeName(m_names.first, m_names.fromSilent ? Bus::Claim::ByForce : Bus::Claim::IfFree);
    if (m_hasName && !m_names.second.empty())
        m_bus->TakeName(m_names.second, Bus::Claim::WhenFree);
    return m_hasName;
}

bool BusServer::HasClients() const {
    return m_bus->HasClients();
}

HRESULT HandOverArguments(const std::string& name, const std::vector<std::wstring>& arguments, DWORD milliseconds) try {
    return Bus::OfThisThread(BusKind::Session)
        ->HandOverArguments(name, arguments, std::chrono::milliseconds(milliseconds));
} catch (...) {
    return CaughtResult();
}

DWORD CallingUser() {
    return Bus::CallingUser().value_or(geteuid());
}

BusServiceFile::BusServiceFile(const std::string& name, const std::vector<std::string>& command,
                               const fs::path& dataFolder)
    : m_text(ActivationText(name, command)) {
    if (!dataFolder.empty())
        m_path = dataFolder / "dbus-1/services" / (name + ".service");
}

bool BusServiceFile::IsCurrent() const {
    return HoldsText(m_path, m_text);
}

HRESULT BusServiceFile::Write() const {
    return !m_path.empty() && WriteForDaemons(m_path, m_text) ? S_OK : E_ACCESSDENIED;
}

HRESULT BusServiceFile::Remove() const {
    std::error_code error;
    fs::remove(m_path, error);
    return error ? E_ACCESSDENIED : S_OK;
}

} // namespace Platform
