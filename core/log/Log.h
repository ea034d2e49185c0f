#pragma once

#include "core/log/Level.h"

#include <concepts>
#include <string>
#include <string_view>

// Diagnostic lines:   VeskLog::Log<VeskLog::lvl::ERROR>(L"SysInfo") << "can't open " << path;
// They go to a daily file in the folder "<program>_Log" on the desktop, if that folder exists. Any thread may log.

namespace VeskLog {

/// Collects the text of one record; does nothing when the record is not wanted.
class LogStream {
public:
    LogStream(const LogStream&) = delete;
    LogStream& operator=(const LogStream&) = delete;

    LogStream& WriteWide(const wchar_t* text);
    /// Narrow texts are in the ANSI code page.
    LogStream& WriteNarrow(const char* text);
    LogStream& WriteString(std::string_view text);

    LogStream& operator<<(std::wstring_view text);
    LogStream& operator<<(const wchar_t* text) { return WriteWide(text); }
    LogStream& operator<<(const char* text) { return WriteNarrow(text); }
    LogStream& operator<<(std::string_view text) { return WriteString(text); }
    LogStream& operator<<(wchar_t character) { return *this << std::wstring_view(&character, 1); }
    LogStream& operator<<(char character) { return WriteString({&character, 1}); }

    template <std::integral Integer>
    LogStream& operator<<(Integer number) {
        return m_enabled ? *this << std::to_wstring(number) : *this;
    }

protected:
    LogStream(lvl level, const wchar_t* category);
    /// Writes the line; never throws.
    ~LogStream();

private:
    lvl m_level;
    bool m_enabled;
    std::wstring m_category;
    std::wstring m_text;
};

/// One record of level N, written when it ends: Log<1> is INFO, Log<2> is ERROR.
template <int N>
class Log : public LogStream {
    static_assert(N >= TRACE && N <= FATAL);

public:
    explicit Log(const wchar_t* category) : LogStream(static_cast<lvl>(N), category) {}
};

bool IsEnabled(lvl level, std::wstring_view category);

/// Appends a finished line to the file, in UTF-16, if its level is on. A line that cannot be written is dropped.
void WriteLine(lvl level, std::wstring_view category, std::wstring_view line);

/// "2009-03-05 14:03:27 (0A1C) INFO  [SysInfo] text" and CR LF.
std::wstring FormatLine(std::wstring_view levelName, std::wstring_view category, std::wstring_view text);
std::wstring ThreadIdText();
std::wstring TimeText();

} // namespace VeskLog
