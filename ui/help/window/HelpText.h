#pragma once

#include "platform/Types.h"

/// Numbers in resources/strings. The pictures of the buttons have the numbers of their captions.
namespace HelpText {
enum : UINT {
    kFileMissing = 170,
    kTitle = 50600,
    kBack,
    kForward,
    kDefaultPage,
    kFileDamaged,
    kPageMissing,
    kAdvertTitle = 61600,
};
} // namespace HelpText
