#include "ui/html/DocumentServices.h"
#include "platform/text/CodePages.h"

#include "core/text/Conversion.h"
#include "ui/html/ImageMap.h"

namespace DocumentServices {

std::string ToDocumentBytes(const std::wstring& html) {
    return "\xEF\xBB\xBF" + Platform::ToUtf8(html);
}

bool ServeFromImages(IImageMap* images, HtmlDataRequest& request) {
    const auto raster = images ? images->Get(AnsiToWide(request.url)) : nullptr;
    if (!raster || !raster->GetData() || raster->GetDataSize() <= 0)
        return false;
    request.data.assign(reinterpret_cast<const char*>(raster->GetData()), raster->GetDataSize());
    return true;
}

bool ServeNamedBehavior(HtmlBehaviorRequest& request) {
    request.handler = HtmlBehavior::Find(request.name);
    return request.handler != nullptr;
}

void RemoveFullHeights(const HtmlElement& start) {
    start.Visit([](const HtmlElement& element) {
        if (element.Style("height").value_or("").find("100%") != std::string::npos)
            element.SetStyle("height", "auto");
        return false;
    });
}

} // namespace DocumentServices
