#include "ui/html/print/PrintEx.h"

PrintEx::PrintEx(const std::string& mediaType) : m_document(mediaType) {
    m_document.SetCallback([this](HtmlNotification& notification) { return OnNotification(notification); });
    m_document.SetPageCallback([this](UINT index, int position, UINT& height) { onNextPage(index, position, height); });
}

LRESULT PrintEx::OnNotification(HtmlNotification& notification) {
    switch (notification.code) {
    case kHtmlLoadData: return OnLoadData(static_cast<HtmlDataRequest&>(notification));
    case kHtmlDataLoaded: OnDataLoaded(static_cast<HtmlDataRequest&>(notification)); return 0;
    case kHtmlAttachBehavior: return OnAttachBehavior(static_cast<HtmlBehaviorRequest&>(notification));
    default: return 0;
    }
}
