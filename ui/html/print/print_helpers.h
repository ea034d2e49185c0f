#pragma once

#include <string>

class HTMLitePrinter;

/// Prepare a loaded document for paper; they do nothing for a null printer or one without a document.
namespace print_helpers {

void remove_scrolls(HTMLitePrinter* printer);

/// Sets the style on all elements but rules and pictures.
void set_attrib(HTMLitePrinter* printer, const std::string& name, const std::wstring& value);

void remove_100percent_height(HTMLitePrinter* printer);

} // namespace print_helpers
