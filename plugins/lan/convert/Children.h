#pragma once

#include "plugins/shared/text/LatinCase.h"
#include "plugins/shared/xml/TXMLObject.h"

namespace LumoLan {

/// Calls `visit` with each child element of that name, in order. There may be no parent.
void ForEachChild(TXMLObject* parent, std::wstring_view name, auto&& visit) {
    if (!parent)
        return;
    parent->ResetIterator();
    while (const std::unique_ptr<TXMLItem> item = parent->Next()) {
        if (auto* child = dynamic_cast<TXMLObject*>(item.get()); child && EqualNoLatinCase(child->NodeName(), name))
            visit(*child);
    }
}

} // namespace LumoLan
