#include "plugins/layers/tree/TreePictures.h"

#include "platform/drawing/Drawing.h"
#include "plugins/layers/forms/PictureIcon.h"
#include "plugins/layers/forms/Resources.h"

namespace LumoLayer {
namespace {

constexpr int kSide = 16;

const std::vector<TPicture>& BuiltInPictures() {
    static const std::vector<TPicture> pictures = [] {
        std::vector<TPicture> loaded;
        for (const wchar_t* name :
             {L"tree-folder", L"tree-group", L"tree-point", L"tree-line", L"tree-polygon", L"tree-note", L"tree-notes",
              L"bar-open", L"bar-save", L"bar-edit", L"bar-delete", L"bar-filter"})
            loaded.push_back(ResourcePicture(name));
        return loaded;
    }();
    return pictures;
}

bool IsBuiltIn(int number) {
    return number >= 0 && number <= kNotesFolderIcon;
}

} // namespace

TreePictures::TreePictures() : m_list(ImageList_Create(kSide, kSide, ILC_COLOR32 | ILC_MASK, 0, 0)) {
    for (const TPicture& picture : BuiltInPictures())
        Add(picture);
}

TreePictures::~TreePictures() {
    ImageList_Destroy(m_list);
}

TPicture TreePictures::GetBuiltIn(int number) {
    return IsBuiltIn(number) ? BuiltInPictures()[number] : nullptr;
}

int TreePictures::Add(const TPicture& picture) {
    const PictureIcon icon(picture, {kSide, kSide});
    ICONINFO parts;
    if (!GetIconInfo(icon.Get(), &parts))
        return -1;
    const int index = ImageList_Add(m_list, parts.hbmColor, parts.hbmMask);
    DeleteObject(parts.hbmColor);
    DeleteObject(parts.hbmMask);
    return index;
}

int TreePictures::IndexOf(const TUIObject& object) {
    if (IsBuiltIn(object.FIconIndex))
        return object.FIconIndex;
    const int kind = static_cast<int>(object.FKind);
    if (!object.FTreeIcon)
        return kind;
    const auto [known, isNew] = m_own.try_emplace(*object.FTreeIcon, -1);
    if (isNew)
        known->second = Add(object.FTreeIcon);
    return known->second < 0 ? kind : known->second;
}

} // namespace LumoLayer
