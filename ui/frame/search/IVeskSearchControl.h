#pragma once

#include <string>

namespace VeskCore {
struct ICriteriaSet;
}

/// One criterion of a search group or of the advanced search: what ISearchGroupControl is for plug-ins.
class IVeskSearchControl {
public:
    virtual ~IVeskSearchControl() = default;

    /// It holds something that Clear would remove.
    virtual bool ClearEnabled() const = 0;
    virtual void Clear() = 0;

    /// It has a criterion to offer. Only then is it asked to fill a set.
    virtual bool SearchEnabled() const = 0;
    /// True when it has written a criterion. A control that writes none is cleared by the search, unless it has a text
    /// that was not found.
    virtual bool FillCriteriaSet(VeskCore::ICriteriaSet* criteria) = 0;

    // These are asked after FillCriteriaSet.

    /// What the user has typed and the city does not have. The search goes without it, and says so.
    virtual std::wstring GetUnfoundText() const { return {}; }

    /// Names the search in the history.
    virtual std::wstring SearchCaption() const = 0;
    /// For the criteria line: XML, normally one "criterion" element.
    virtual std::wstring SearchDescription() const = 0;
};
