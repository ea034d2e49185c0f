#include "tools/samplecity/Sorting.h"

#include "core/text/RussianCase.h"

namespace SampleCity {

bool NameBefore(const std::wstring& left, const std::wstring& right) {
    return CompareNatural(left, right) < 0;
}

} // namespace SampleCity
