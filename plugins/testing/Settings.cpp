#include "plugins/testing/Settings.h"

#include "platform/files/Paths.h"
#include "platform/programs/Libraries.h"
#include "platform/text/CodePages.h"

#include <fstream>
#include <sstream>

using namespace Platform;

namespace TestPlugin {

HMODULE OwnModule() {
    static const char anchor = 0;
    return ModuleAt(&anchor);
}

std::filesystem::path OwnFolder() {
    wchar_t path[MAX_PATH] = L"";
    GetModuleFileNameW(OwnModule(), path, MAX_PATH);
    return std::filesystem::path(ToUtf8(path)).parent_path();
}

Settings::Settings() {
    std::ifstream file(OwnFolder() / "settings.txt");
    for (std::string line; std::getline(file, line);)
        if (const std::size_t equals = line.find('='); equals != line.npos)
            m_values[FromUtf8(line.substr(0, equals))] = FromUtf8(line.substr(equals + 1));
}

std::wstring Settings::Text(const std::wstring& key) const {
    const auto found = m_values.find(key);
    return found == m_values.end() ? L"" : found->second;
}

std::vector<std::wstring> Settings::List(const std::wstring& key) const {
    std::wistringstream text(Text(key));
    std::vector<std::wstring> items;
    for (std::wstring item; std::getline(text, item, L',');)
        items.push_back(item);
    return items;
}

bool Settings::Lists(const std::wstring& key, const std::wstring& item) const {
    return std::ranges::count(List(key), item) > 0;
}

void WriteToJournal(const std::wstring& line) {
    std::ofstream(OwnFolder() / "journal.txt", std::ios::app) << ToUtf8(line) << '\n';
}

} // namespace TestPlugin
