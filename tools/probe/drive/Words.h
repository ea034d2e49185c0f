#pragma once

#include "tools/probe/drive/Script.h"

namespace Probe::Drive {

/// What stands between the blanks of a script's line.
struct Word {
    std::string value;    ///< Without quotes and escapes, its variables replaced.
    std::string spelling; ///< As it was written.

    bool IsQuoted() const { return spelling.starts_with('"'); }
};

/// Throws std::invalid_argument.
std::vector<Word> SplitIntoWords(std::string_view line, const Places& places);

/// As a script would write the text.
std::string Quoted(std::wstring_view text);

/// Each run of white space, no-break too, as one blank, and none at the ends.
std::wstring WithSingleBlanks(std::wstring_view text);

} // namespace Probe::Drive
