#pragma once

#include "platform/drawing/Picture.h"
#include "platform/html/boxes/Box.h"

#include <functional>
#include <map>

namespace Platform::Html {

/// What all steps of a layout have in common.
class Context {
public:
    using PictureLoader = std::function<std::shared_ptr<Picture>(const std::string& url)>;

    Context(const BoxTree& tree, PictureLoader loadPicture) : m_tree(tree), m_loadPicture(std::move(loadPicture)) {}

    std::wstring_view TextOf(const Item& item) const { return {m_tree.text.data() + item.textStart, item.textLength}; }

    /// Each is loaded once; null when there is none.
    Picture* FindPicture(const std::string& url);
    Picture* PictureOf(const Box& replaced);

    /// Work is counted in steps of about one item placed. Spend throws LayoutTooCostly when none are left.
    void Allow(std::size_t steps) { m_stepsLeft = steps; }
    void Spend(std::size_t steps);

private:
    const BoxTree& m_tree;
    PictureLoader m_loadPicture;
    std::map<std::string, std::shared_ptr<Picture>> m_pictures;
    std::size_t m_stepsLeft = 0;
};

/// Throws LayoutTooCostly for a length beyond kFarthestCoordinate.
float Checked(float length);

/// By so much a length may exceed its room and still fit.
constexpr float kSlack = 1.0f / 64;

} // namespace Platform::Html
