#pragma once

#include "platform/html/HtmlNotifications.h"

class IImageMap;

/// What documents on screen and on paper have in common.
namespace DocumentServices {

/// UTF-8 with a byte-order mark, without which it could be taken for UTF-16.
std::string ToDocumentBytes(const std::wstring& html);

/// False when there is no map, or it has no bytes under the request's URL.
bool ServeFromImages(IImageMap* images, HtmlDataRequest& request);

/// False when no behaviour of the requested name is registered.
bool ServeNamedBehavior(HtmlBehaviorRequest& request);

/// Elements below `start` that would fill the height of their view get the height of their content.
void RemoveFullHeights(const HtmlElement& start);

} // namespace DocumentServices
