#include "update/centre/lists/PackageValues.h"

#include "core/text/Escaping.h"
#include "core/text/Utf8.h"

std::string EscapeForPage(const std::string& text) {
    return WideToUtf8(HtmlEscape(Utf8ToWide(text)));
}

std::string GetStateValue(const PackageStatesTracker::PackageCurrentState& row, const std::string& field) {
    return EscapeForPage(row.GetPackageStatusValue(field));
}
