#include "directory/org/FoundOrg.h"

FoundOrg::FoundOrg(const VeskData::org_list_item& item)
    : record(item), name(item.name ? item.name : L""), microcomment(item.microcomment ? item.microcomment : L"") {
    record.name = name.c_str();
    record.microcomment = item.microcomment ? microcomment.c_str() : nullptr;
}
