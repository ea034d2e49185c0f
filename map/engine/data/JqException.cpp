#include "map/engine/data/JqException.h"

#include "core/text/Conversion.h"

namespace jqMap::jqcmp {

JqException::JqException(const std::wstring& text) : std::runtime_error(WideToAnsi(text)) {}

std::wstring JqException::GetText() const {
    return AnsiToWide(what());
}

} // namespace jqMap::jqcmp
