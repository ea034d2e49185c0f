#include "platform/html/layout/Context.h"

#include <cmath>

namespace Platform::Html {

Picture* Context::FindPicture(const std::string& url) {
    if (url.empty())
        return nullptr;
    const auto [entry, isNew] = m_pictures.try_emplace(url);
    if (isNew)
        entry->second = m_loadPicture(entry->first);
    return entry->second.get();
}

Picture* Context::PictureOf(const Box& replaced) {
    const std::string* url = replaced.node->Attribute("src");
    return url ? FindPicture(*url) : nullptr;
}

void Context::Spend(std::size_t steps) {
    if (steps > m_stepsLeft)
        throw LayoutTooCostly();
    m_stepsLeft -= steps;
}

float Checked(float length) {
    if (!(std::abs(length) <= kFarthestCoordinate))
        throw LayoutTooCostly();
    return length;
}

} // namespace Platform::Html
