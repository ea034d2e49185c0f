#pragma once

#include "platform/objects/Unknown.h"
#include "platform/ribbon/CXTPImage.h"

#include <vector>

class BaseViewThreadContext;
class CXTPImageManager;

/// The pictures of an IRaster or an IRasterBag, the narrowest first; none for anything else.
std::vector<CXTPImagePtr> ImagesOf(IUnknown* icon);

/// Gives command ids the API's pictures as their icons. Nothing happens in a view without a frame.
class CommandImageManager {
public:
    explicit CommandImageManager(BaseViewThreadContext& context);
    explicit CommandImageManager(CXTPImageManager& images) : m_images(&images) {}

    /// Replaces all icons of the id by those of an IRaster or an IRasterBag. False when it has none.
    bool SetIcon(UINT id, IUnknown* icon);
    /// Beside those of other sizes.
    void AddIconResource(UINT id, UINT resource);
    void RemoveIcon(UINT id);

private:
    CXTPImageManager* m_images;
};
