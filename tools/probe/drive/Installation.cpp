#include "tools/probe/drive/Installation.h"

#include "core/registry/RegistryWrite.h"
#include "core/text/Conversion.h"
#include "platform/programs/ProgramFile.h"
#include "testing/UpdateServer.h"
#include "update/settings/ServerList.h"
#include "update/settings/UpdateSettings.h"

#include <fstream>

namespace fs = std::filesystem;
using namespace UpdateUtil;

namespace Probe::Drive {
namespace {

constexpr char kRestart[] = ".drive/restart";

/// Whether the user, or an earlier start, has chosen a mode.
bool HasMode() {
    return RegistryHelper::ReadBoolValue(L"auto_check", true, true) ==
           RegistryHelper::ReadBoolValue(L"auto_check", false, true);
}

void SetMode(const std::string& mode) {
    RegistryHelper::SetAutoCheck(mode != "manual");
    RegistryHelper::SetAutoInstall(mode == "install");
}

void SetServers(const std::vector<std::string>& servers) {
    const auto list = std::make_shared<std::vector<std::wstring>>();
    std::ranges::transform(servers, std::back_inserter(*list), [](const std::string& url) { return AnsiToWide(url); });
    RegistryHelper::WriteCustomServers(list);
    RegistryHelper::SetUseDefaultServers(false);
}

} // namespace

Testing::UpdateServer& Installation::GetServer() const {
    if (!m_server)
        throw std::runtime_error("no step names $SERVER");
    return *m_server;
}

void Installation::ExpectReported(const std::string& text) const {
    const std::vector<std::string> reports = GetServer().GetReports();
    if (reports.empty() || reports.back().find(text) == std::string::npos)
        throw std::runtime_error("not reported; the last report is: " + (reports.empty() ? "none" : reports.back()));
}

void Installation::Play(const Step& step) {
    if (step.action == Action::ServerCommand) {
        GetServer().Tell(step.words[0]);
    } else if (step.action == Action::FeedbackServer) {
        m_feedbackServer = step.words[0];
    } else if (step.action == Action::ExpectReports) {
        if (const std::size_t count = GetServer().GetReports().size(); count != std::size_t(step.numbers[0]))
            throw std::runtime_error(std::to_string(count) + " reports");
    } else if (step.action == Action::ExpectReported) {
        ExpectReported(step.words[0]);
    } else if (step.action == Action::Updates) {
        m_updates = step.words;
    } else if (step.action == Action::ProgramFolder) {
        m_folder = fs::absolute(step.words[0]).lexically_normal();
        FurnishFolder();
    }
}

/// With all programs, but in place of the driven one there is a note of its start.
void Installation::FurnishFolder() const {
    fs::create_directories(*m_folder);
    for (const auto& entry : fs::directory_iterator(m_programs))
        if (std::error_code ignored; entry.is_regular_file() && entry.path().filename() != "vesk")
            fs::create_symlink(entry.path(), *m_folder / entry.path().filename(), ignored);

    const fs::path program = *m_folder / "vesk";
    if (fs::exists(program))
        return;
    std::ofstream(program) << "#!/bin/sh\nprintf '%s\\n' vesk \"$@\" > \"$HOME/" << kRestart << ".new\"\nmv \"$HOME/"
                           << kRestart << ".new\" \"$HOME/" << kRestart << "\"\n";
    fs::permissions(program, fs::perms::owner_all);
}

void Installation::MoveIn() const {
    if (!m_updates.empty())
        SetMode(m_updates[0]);
    else if (!HasMode())
        SetMode("manual");
    if (m_updates.size() > 1)
        SetServers({m_updates.begin() + 1, m_updates.end()});

    if (!m_feedbackServer.empty()) {
        // $SERVER is an address of the update protocol.
        constexpr std::string_view kScheme = "http://";
        std::string host = m_feedbackServer;
        if (host.starts_with(kScheme))
            host = host.substr(kScheme.size(), host.find('/', kScheme.size()) - kScheme.size());
        VeskCommon::RegistryWrite(HKEY_CURRENT_USER, L"Software\\Kestra\\Vesk\\Common\\Feedback")
            .SetString(L"server", AnsiToWide(host));
    }

    if (m_folder) {
        const std::wstring folder = AnsiToWide((*m_folder / "").string());
        RegistryHelper::SetProgramFolder(folder);
        VeskCommon::RegistryWrite(HKEY_LOCAL_MACHINE, L"Software\\Kestra\\Vesk").SetString(L"path", folder);
        // The link to it, since "vesk" is taken.
        Platform::SetProgramFile(*m_folder / fs::read_symlink("/proc/self/exe").filename());
    }
}

std::optional<std::vector<std::string>> Installation::TakeRestart() const {
    const fs::path note = m_home / kRestart;
    std::ifstream file(note);
    std::string word;
    if (!std::getline(file, word))
        return std::nullopt;
    std::vector<std::string> arguments;
    while (std::getline(file, word))
        arguments.push_back(word);
    fs::remove(note);
    return arguments;
}

} // namespace Probe::Drive
