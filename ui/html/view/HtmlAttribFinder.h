#pragma once

#include "platform/Types.h"

#include <map>
#include <string>

class ElementHTMLite;

namespace VeskUtil {

/// Tells what the user points at: each attribute comes from the innermost element around a point that carries it.
class HtmlAttribFinder {
public:
    static constexpr unsigned kId = 1;
    static constexpr unsigned kHref = 2;
    static constexpr unsigned kTooltipCaption = 4;
    static constexpr unsigned kTooltipDescription = 8;
    static constexpr unsigned kTooltipIcon = 16;

    /// `kinds` is a set of the bits above. Throws Tesvil::exception for a null element.
    HtmlAttribFinder(const ElementHTMLite* element, POINT point, unsigned kinds);

    /// Empty when no element carries the attribute. Throws Tesvil::exception for a kind that was not asked for.
    std::wstring Get(unsigned kind) const;

private:
    void Search(const ElementHTMLite& element, POINT point);

    std::map<unsigned, std::wstring> m_results;
};

} // namespace VeskUtil

/// Its errors are standard runtime errors too, so one class serves under both names.
using VeskUtil::HtmlAttribFinder;
