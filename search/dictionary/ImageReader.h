#pragma once

#include "core/Exceptions.h"
#include "core/file/Bytes.h"
#include "search/dictionary/ImageFormat.h"

#include <cstddef>
#include <span>

namespace UniSearch::Dictionary::Binary {

[[noreturn]] inline void ThrowDamagedImage() {
    throw Tesvil::exception("search dictionary is damaged");
}

/// The records of a section, in place. Throws unless they lie inside the image and are aligned.
template <class Record>
std::span<const Record> ReadSection(Tesvil::byte_span image, Section section) {
    if (section.offset > image.size() || section.count > (image.size() - section.offset) / sizeof(Record))
        ThrowDamagedImage();
    const std::uint8_t* first = image.data() + section.offset;
    if (reinterpret_cast<std::uintptr_t>(first) % alignof(Record) != 0)
        ThrowDamagedImage();
    return {reinterpret_cast<const Record*>(first), section.count};
}

/// The records from `first` up to `end`; none when a damaged image names a range that is not there.
template <class Record>
std::span<const Record> Slice(std::span<const Record> records, std::size_t first, std::size_t end) {
    return first <= end && end <= records.size() ? records.subspan(first, end - first) : std::span<const Record>();
}

} // namespace UniSearch::Dictionary::Binary
