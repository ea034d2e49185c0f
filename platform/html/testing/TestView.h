#pragma once

#include "platform/html/HtmlView.h"

#include <map>
#include <string>
#include <vector>

namespace Testing {

/// A view that serves files from a table and notes what it is told.
class TestView : public HtmlView {
public:
    TestView();

    /// Loads the text as a body without margins and gives the view its size.
    void Show(const std::string& body, SIZE size);

    HtmlElement Find(std::string_view id) const { return Root().FindByAttribute("id", id); }

    /// "left,top,right,bottom" of the border box.
    std::string BoxOf(std::string_view id) const;

    bool Click(POINT down, POINT up);

    std::map<std::string, std::string> files;
    std::vector<UINT> codes;
    std::vector<RECT> refreshed;
    HtmlCursor cursor = HtmlCursor::Arrow;

private:
    LRESULT Note(HtmlNotification& notification);
};

/// A BMP file from rows of "r" (red), "b" (blue) and "#" (black).
std::string BitmapFile(const std::vector<std::string>& rows);

} // namespace Testing
