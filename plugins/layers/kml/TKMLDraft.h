#pragma once

#include "plugins/layers/kml/GroupPictures.h"
#include "plugins/layers/kml/TKMLDocument.h"
#include "plugins/shared/saving/UserFiles.h"

#include <functional>

namespace LumoLayer {

/// Keeps only the texts of new features: as objects, those of a large file would need a gigabyte.
class TKMLTexts {
public:
    /// Whether the text of the container's last feature is more than a moment's work.
    static bool TakesLong(const TKMLContainer& container);
    /// Puts that text in the feature's place, unless it is a container.
    void TakeLast(TKMLContainer& container);

    /// In UTF-8. The containers tell what is whose.
    const LongContent& Content() const { return m_content; }

private:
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
