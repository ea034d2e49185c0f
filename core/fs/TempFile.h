#pragma once

#include <string>

/// Creates a new empty file "gt<six digits>.<extension>" in the folder and returns its path; it is the caller's to
/// remove. Throws std::runtime_error when no such file can be made.
std::wstring MakeTempFileName(std::wstring folder, const std::wstring& extension);

/// The same in the user's temporary folder.
std::wstring MakeTempFileInTempDir(const std::wstring& extension);
