#include "ui/html/print/print_helpers.h"

#include "core/text/Conversion.h"
#include "ui/html/DocumentServices.h"
#include "ui/html/print/HTMLitePrinter.h"

namespace print_helpers {
namespace {

HtmlElement RootOf(HTMLitePrinter* printer) {
    return printer ? printer->GetRootElement() : HtmlElement();
}

} // namespace

void remove_scrolls(HTMLitePrinter* printer) {
    RootOf(printer).Visit([](const HtmlElement& element) {
        element.SetStyle("overflow-y", "none");
        element.SetStyle("overflow-x", "none");
        return false;
    });
}

void set_attrib(HTMLitePrinter* printer, const std::string& name, const std::wstring& value) {
    RootOf(printer).Visit([&](const HtmlElement& element) {
        if (element.TagName() != "hr" && element.TagName() != "img")
            element.SetStyle(name, WideToAnsi(value));
        return false;
    });
}

void remove_100percent_height(HTMLitePrinter* printer) {
    DocumentServices::RemoveFullHeights(RootOf(printer));
}

} // namespace print_helpers
