#pragma once

#include "platform/objects/ComError.h"
#include "plugins/shared/text/LatinCase.h"
#include "plugins/shared/xml/TXMLObject.h"

namespace LumoLan {

/// The next child that is no text, or null at the end.
inline std::unique_ptr<TXMLItem> NextItem(TXMLObject& parent) {
    for (;;)
        try {
            return parent.Next();
        } catch (const _com_error&) { // a text, which tells nothing here
        }
}

/// Calls `visit` with each child element of that name, in order. There may be no parent.
void ForEachChild(TXMLObject* parent, std::wstring_view name, auto&& visit) {
    if (!parent)
        return;
    parent->ResetIterator();
    while (const std::unique_ptr<TXMLItem> item = NextItem(*parent)) {
        if (auto* child = dynamic_cast<TXMLObject*>(item.get()); child && EqualNoLatinCase(child->NodeName(), name))
            visit(*child);
    }
}

} // namespace LumoLan
