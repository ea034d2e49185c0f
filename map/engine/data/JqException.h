#pragma once

#include <stdexcept>
#include <string>

namespace jqMap::jqcmp {

/// Damaged map data, or a request that they cannot answer. `what` gives the text in UTF-8.
class JqException : public std::runtime_error {
public:
    explicit JqException(const std::wstring& text);

    std::wstring GetText() const;
};

} // namespace jqMap::jqcmp
