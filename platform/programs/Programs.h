#pragma once

#include "platform/system/Handles.h"

#include <string>
#include <string_view>
#include <vector>

// Starting programs of this system. No shell sees the command line: it is split at its blanks, and double quotes hold a
// part of it together. An ".exe" at the end of a program's name is dropped. The program gets a session of its own, so
// that it does not end with this one's terminal. Its handle is signalled when it has ended, and may be closed before.

struct STARTUPINFOW {
    DWORD cb;
};

struct PROCESS_INFORMATION {
    HANDLE hProcess;
    HANDLE hThread; ///< Always null.
    DWORD dwProcessId;
    DWORD dwThreadId; ///< Always 0.
};

/// The program is the command line's first part; all that is null or 0 here has no other form. Of this program's
/// handles it inherits only the output.
BOOL CreateProcessW(const wchar_t* program, wchar_t* commandLine, const void* processSecurity,
                    const void* threadSecurity, BOOL inheritHandles, DWORD flags, const void* environment,
                    const wchar_t* folder, const STARTUPINFOW* startup, PROCESS_INFORMATION* process);

constexpr DWORD SEE_MASK_NOCLOSEPROCESS = 0x40;

struct SHELLEXECUTEINFOW {
    DWORD cbSize;
    DWORD fMask;
    HWND hwnd;
    const wchar_t* lpVerb; ///< "open" or null.
    const wchar_t* lpFile;
    const wchar_t* lpParameters;
    const wchar_t* lpDirectory; ///< Null.
    int nShow;
    HANDLE hProcess; ///< With SEE_MASK_NOCLOSEPROCESS, the started program for the caller to close; else null.
};

/// Starts the program "msiexec", for which this system's own installer stands, and no other.
BOOL ShellExecuteExW(SHELLEXECUTEINFOW* execution);

namespace Platform {

/// In UTF-8. A backslash before a double quote makes it an ordinary character, except in the first part.
std::vector<std::string> SplitCommandLine(std::wstring_view commandLine);

/// Those with which this process was started, the program's name first. In UTF-8.
std::vector<std::string> ProcessArguments();

/// The program's path as it lies on the disk.
std::string ProgramFile(std::string_view name);

} // namespace Platform
