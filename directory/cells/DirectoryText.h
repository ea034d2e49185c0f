#pragma once

#include "platform/Types.h"

/// The strings of the side column.
namespace DirectoryText {

constexpr UINT kDirectories = 353;
constexpr UINT kDirectoriesHint = 51050;
constexpr UINT kBack = 51051;
constexpr UINT kBackHint = 51052;
constexpr UINT kForward = 51053;
constexpr UINT kForwardHint = 51054;
constexpr UINT kCopy = 51055;
constexpr UINT kOneRecord = 51056;
constexpr UINT kTwoRecords = 51057;
constexpr UINT kFiveRecords = 51058;

} // namespace DirectoryText
