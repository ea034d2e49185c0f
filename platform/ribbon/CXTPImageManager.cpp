#include "platform/ribbon/CXTPImageManager.h"

#include <limits>

bool CXTPImageManager::SetIcon(UINT id, CXTPImagePtr image) {
    if (!image)
        return false;

    const int width = image->GetSize().cx;
    m_icons[id][width] = std::move(image);
    if (m_onChange)
        m_onChange();
    return true;
}

bool CXTPImageManager::SetIcon(UINT id, HMODULE module, UINT resource) {
    return SetIcon(id, CXTPImage::FromResource(module, resource));
}

void CXTPImageManager::RemoveIcon(UINT id) {
    if (m_icons.erase(id) != 0 && m_onChange)
        m_onChange();
}

CXTPImagePtr CXTPImageManager::GetIcon(UINT id, int width) const {
    const auto found = m_icons.find(id);
    if (found == m_icons.end())
        return nullptr;

    const auto& byWidth = found->second;
    const auto wideEnough = byWidth.lower_bound(width);
    return wideEnough != byWidth.end() ? wideEnough->second : byWidth.rbegin()->second;
}

CXTPImagePtr CXTPImageManager::GetSmallestIcon(UINT id) const {
    return GetIcon(id, 0);
}

CXTPImagePtr CXTPImageManager::GetLargestIcon(UINT id) const {
    return GetIcon(id, std::numeric_limits<int>::max());
}
