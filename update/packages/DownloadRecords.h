#pragma once

#include "update/packages/PackageInfo.h"

// The history of downloads and installations: one XML element on each line. Any thread may append to it.
// A file that cannot be written makes both throw std::runtime_error.

void WriteDownloadRecord(const std::wstring& path, const std::string& fullName, const std::string& fileName,
                         std::uint32_t bytesBegin, std::uint32_t bytesEnd);

void WriteInstalledRecord(const std::wstring& path, bool isUpdate, const std::string& fullName,
                          const UpdateServerLib::V3::PackageInfo& package);
