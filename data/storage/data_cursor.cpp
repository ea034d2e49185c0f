#include "data/storage/data_cursor.h"

#include "core/Exceptions.h"
#include "core/file/Compressed.h"

namespace VeskData {

void throw_data_corrupted() {
    throw tstd::umsgexception(L"data corrupted");
}

void data_cursor::throw_bad_number(std::uint8_t first) {
    // Raises its own error for a byte that begins no integer at all.
    Tesvil::compressed_integral_size(first);
    Tesvil::Private::throw_integer_overflow();
}

} // namespace VeskData
