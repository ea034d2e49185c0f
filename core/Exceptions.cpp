#include "core/Exceptions.h"

#include "core/text/Conversion.h"

const char* tstd::uexception::what() const noexcept {
    if (m_narrow.empty())
        m_narrow = WideToAnsi(message());
    return m_narrow.c_str();
}
