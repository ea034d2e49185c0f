#pragma once

#include "api/idl/CommandLine.h"
#include "platform/objects/ComPtr.h"
#include "platform/objects/Variant.h"

#include <string>

namespace VeskUtil {

/// The program's own command lines, which can be changed. One thread uses one at a time.
struct ICommandLinePriv : VeskCore::ICommandLine {
    static constexpr IID kIid{0x3959D453, 0x001D, 0x415E, {0x90, 0x43, 0x18, 0xE4, 0xCC, 0xD9, 0x8F, 0x1A}};
    using Base = VeskCore::ICommandLine;

    /// Empty when there is no argument.
    virtual Variant Front() const = 0;
    /// Nothing happens when there is none.
    virtual void PopFront() = 0;
    virtual void PushBack(const VARIANT& argument) = 0;
};

} // namespace VeskUtil

/// One without arguments.
ComPtr<VeskUtil::ICommandLinePriv> CreateCommandLineInstance();

/// Blanks part the arguments, except between double quotes, which are dropped. There is no escape character, and no
/// empty argument.
ComPtr<VeskUtil::ICommandLinePriv> CreateCommandLineObject(std::wstring_view text);

/// Of any implementation; null for null. Throws _com_error when the source cannot be read.
ComPtr<VeskUtil::ICommandLinePriv> CopyCommandLine(VeskCore::ICommandLine* source);

/// Empties a view's list of found objects. In the place of a city it means that none is named.
constexpr std::wstring_view kClearCommand = L"!clear";

/// The absolute path when the text names a file in the current directory; else the text, which may be a city's name.
std::wstring CompleteCityPath(const std::wstring& text);
