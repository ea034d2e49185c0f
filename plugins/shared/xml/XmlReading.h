#pragma once

#include "plugins/shared/xml/TXMLObject.h"

#include <functional>

/// Takes part in the reading of a document. What it throws ends that, and reaches the caller.
struct XmlReading {
    /// Before the first element, and again when it turns out that the document has another encoding.
    std::function<void()> onStart;
    /// Hears of each element when it is whole, of the inner ones first. It may read it and call Condense, no more.
    std::function<void(TXMLObject& element)> onElement;
    /// Now and then, with numbers of bytes. False ends the reading, and there is no document.
    std::function<bool(std::size_t done, std::size_t all)> onProgress;
};
