#pragma once

#include "platform/ribbon/CXTPImage.h"

#include <functional>
#include <map>

/// The icons of command ids. An id may have one icon of each width.
class CXTPImageManager {
public:
    /// The function is called after every change.
    explicit CXTPImageManager(std::function<void()> onChange = {}) : m_onChange(std::move(onChange)) {}

    /// Replaces the id's icon of the same width. False, and no change, for a null image or a missing "PNG" resource.
    bool SetIcon(UINT id, CXTPImagePtr image);
    bool SetIcon(UINT id, HMODULE module, UINT resource);

    /// Of all widths.
    void RemoveIcon(UINT id);

    /// The narrowest icon that is at least so wide, or else the largest. These three give null for an id without icons.
    CXTPImagePtr GetIcon(UINT id, int width) const;
    CXTPImagePtr GetSmallestIcon(UINT id) const;
    CXTPImagePtr GetLargestIcon(UINT id) const;

private:
    std::map<UINT, std::map<int, CXTPImagePtr>> m_icons;
    std::function<void()> m_onChange;
};
