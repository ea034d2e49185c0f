#pragma once

#include "plugins/layers/kml/GroupPictures.h"
#include "plugins/layers/kml/TKMLDocument.h"
#include "plugins/shared/saving/UserFiles.h"

#include <functional>

namespace LumoLayer {

/// Keeps only the texts of new features: as objects, those of a large file would need a gigabyte.
class TKMLTexts {
public:
    /// Does a longer piece of work, perhaps on another thread.
    using DoAside = std::function<void(const std::function<void()>& work)>;
    /// The container's last feature is complete. Puts the text of the one before it in that one's place, or makes both
    /// one if they are of one place mark.
    void TakeNext(TKMLContainer& container, const DoAside& doAside);

    /// In UTF-8. The containers tell what is whose.
    const LongContent& Content() const { return m_content; }

private:
    /// For what is no container.
    void Take(TKMLContainer& container, std::size_t index, const DoAside& doAside);

    XmlWriter m_xml;
    LongContent m_content;
};

/// New layers on their way to a file. They are no thread's own.
struct TKMLDraft {
    struct PictureLink {
        /// In the root's styles; to be written when the picture has its place.
        std::wstring* href;
        /// Of the file, without a folder.
        std::wstring name;
        std::shared_ptr<const std::string> file;
    };

    std::shared_ptr<TKMLRoot> root;
    std::vector<PictureLink> pictures;
    TKMLTexts texts;
    GroupPictures ofGroups;

    /// Puts the pictures into the folder, which ends with a separator, unless they lie there. Where a different one has
    /// the name, it gets one of its own. `refer` makes the link to a name. Gives the first failure, but writes all
    /// links.
    SaveResult StorePictures(const std::wstring& folder,
                             const std::function<std::wstring(const std::wstring& name)>& refer) const;

    /// The KML file. `onProgress` hears now and then how many objects of how many it holds; once it gives false, there
    /// is nothing.
    LongContent FileContent(const std::function<bool(std::size_t done, std::size_t all)>& onProgress = {}) const;
};

} // namespace LumoLayer
