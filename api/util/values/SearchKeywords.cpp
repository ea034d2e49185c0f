#include "api/util/values/SearchKeywords.h"

std::wstring MakeCriterionKey(std::wstring_view prefix, int index, std::wstring_view field) {
    std::wstring key(prefix);
    if (index != -1)
        key += std::to_wstring(index);
    key += L':';
    key += field;
    return key;
}
