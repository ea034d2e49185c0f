#include "core/log/Log.h"

#include "core/file/UniqueHandle.h"
#include "core/log/Config.h"
#include "core/text/Conversion.h"
#include "platform/files/Files.h"
#include "platform/sync/Sync.h"
#include "platform/sync/Time.h"
#include "platform/text/CodePages.h"

#include <cwchar>

namespace VeskLog {
namespace {

std::mutex fileMutex;

/// A record may stand between a failed call and the question why it failed.
class LastErrorKeeper {
public:
    ~LastErrorKeeper() { SetLastError(m_error); }

private:
    DWORD m_error = GetLastError();
};

} // namespace

LogStream::LogStream(lvl level, const wchar_t* category) : m_level(level), m_enabled(IsEnabled(level, category)) {
    if (m_enabled)
        m_category = category;
}

LogStream::~LogStream() {
    if (!m_enabled)
        return;
    try {
        WriteLine(m_level, m_category, FormatLine(LevelName(m_level), m_category, m_text));
    } catch (const std::exception&) {
        // Logging must not change what the program does.
    }
}

LogStream& LogStream::operator<<(std::wstring_view text) {
    if (m_enabled)
        m_text += text;
    return *this;
}

LogStream& LogStream::WriteWide(const wchar_t* text) {
    return m_enabled && text ? *this << std::wstring_view(text) : *this;
}

LogStream& LogStream::WriteNarrow(const char* text) {
    return m_enabled ? *this << AnsiToWide(text) : *this;
}

LogStream& LogStream::WriteString(std::string_view text) {
    return m_enabled ? *this << AnsiToWide(text) : *this;
}

bool IsEnabled(lvl level, std::wstring_view category) {
    const LastErrorKeeper keeper;
    return GetConfig().Allows(level, category);
}

void WriteLine(lvl level, std::wstring_view category, std::wstring_view line) {
    if (!IsEnabled(level, category) || GetConfig().Path().empty())
        return;
    const LastErrorKeeper keeper;
    const std::string bytes = Platform::ToUtf16Bytes(line);
    std::lock_guard lock(fileMutex);
    const Tesvil::unique_handle file(CreateFileW(GetConfig().Path().c_str(), FILE_APPEND_DATA,
                                                 FILE_SHARE_READ | FILE_SHARE_WRITE, nullptr, OPEN_ALWAYS,
                                                 FILE_ATTRIBUTE_NORMAL, nullptr));
    WriteFile(file.get(), bytes.data(), static_cast<DWORD>(bytes.size()), nullptr, nullptr);
}

std::wstring FormatLine(std::wstring_view levelName, std::wstring_view category, std::wstring_view text) {
    std::wstring line = TimeText() + L" (" + ThreadIdText() + L") ";
    return line.append(levelName).append(L" [").append(category).append(L"] ").append(text).append(L"\r\n");
}

std::wstring ThreadIdText() {
    wchar_t text[16];
    std::swprintf(text, std::size(text), L"%04X", GetCurrentThreadId());
    return text;
}

std::wstring TimeText() {
    SYSTEMTIME now;
    GetLocalTime(&now);
    wchar_t text[48];
    std::swprintf(text, std::size(text), L"%d-%02d-%02d %02d:%02d:%02d", now.wYear, now.wMonth, now.wDay, now.wHour,
                  now.wMinute, now.wSecond);
    return text;
}

} // namespace VeskLog
