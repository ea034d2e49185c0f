#pragma once

#include <string>

namespace VeskCore {
struct ICriteriaSet;
}

/// A row of a suggestion list that can become a search.
class IMainSearchGroupItem {
public:
    virtual ~IMainSearchGroupItem() = default;

    /// False when it has written nothing. Throws what the set throws.
    virtual bool FillCriteria(VeskCore::ICriteriaSet* criteria) const = 0;

    virtual std::wstring GetCaption() const = 0;

    /// Markup for the criteria line: one element "criterion".
    virtual std::wstring GetCriterionText() const = 0;
};
