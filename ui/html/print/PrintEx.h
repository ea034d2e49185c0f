#pragma once

#include "platform/html/HtmlPrintDocument.h"

#include <string>

/// A print document whose callbacks arrive as virtual calls.
class PrintEx {
public:
    explicit PrintEx(const std::string& mediaType);
    PrintEx(const PrintEx&) = delete;
    PrintEx& operator=(const PrintEx&) = delete;

protected:
    ~PrintEx() = default;

    /// True when the request has been served.
    virtual bool OnLoadData(HtmlDataRequest& /*request*/) { return true; }
    virtual void OnDataLoaded(const HtmlDataRequest& /*request*/) {}

    /// A page is proposed from `position` on; both lengths are px.
    virtual void onNextPage(UINT /*index*/, int /*position*/, UINT& /*height*/) {}
    virtual bool OnAttachBehavior(HtmlBehaviorRequest& /*request*/) { return false; }

    HtmlPrintDocument& Document() { return m_document; }
    const HtmlPrintDocument& Document() const { return m_document; }

private:
    LRESULT OnNotification(HtmlNotification& notification);

    HtmlPrintDocument m_document;
};
