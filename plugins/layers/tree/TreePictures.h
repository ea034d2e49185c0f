#pragma once

#include "platform/drawing/ImageList.h"
#include "plugins/layers/document/TUIObject.h"

#include <unordered_map>

namespace LumoLayer {

/// The pictures of the tree and of its tool bars in one image list. The first are the tree's built-in ones, by their
/// numbers; then come the bars', and those that objects have of their own.
class TreePictures {
public:
    enum BarPicture { kOpen = kNotesFolderIcon + 1, kSave, kEdit, kDelete, kFilter };

    TreePictures();
    ~TreePictures();
    TreePictures(const TreePictures&) = delete;
    TreePictures& operator=(const TreePictures&) = delete;

    /// The tree's built-in picture of that number; null when there is none.
    static TPicture GetBuiltIn(int number);

    HIMAGELIST List() const { return m_list; }
    /// Its own picture; without one that can be shown, that of its kind.
    int IndexOf(const TUIObject& object);

private:
    int Add(const TPicture& picture);

    const HIMAGELIST m_list;
    /// By the files' bytes, for many objects have the same picture. -1 for what is no picture.
    std::unordered_map<std::string, int> m_own;
};

} // namespace LumoLayer
