#include "core/file/Bytes.h"

#include <stdexcept>

void Tesvil::throw_beyond_eof() {
    throw std::runtime_error("read beyond EOF");
}
