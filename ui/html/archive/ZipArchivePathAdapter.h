#pragma once

#include "ui/html/ImageMap.h"

#include <memory>
#include <string>

namespace HtmlUi {

class ZipArchive;

enum class PageId {
    Categories = 0,
    Rubrics = 1,
    Search = 2,
    Organisation = 3,
    Branch = 4,
    DiscountDetails = 5,
    DiscountPrint = 6,
    DiscountWeb = 7,
    Packages = 8,
    Downloads = 9,
    ConnectionDuring = 10,
    ConnectionFail = 11
};

/// The files of one folder. The city's archive goes before the program's, and within each the folder of the interface
/// language before "common". ZipArchive::GetAdapter makes it.
class ZipArchivePathAdapter : public std::enable_shared_from_this<ZipArchivePathAdapter> {
public:
    /// `city` may be null. Neither archive is owned.
    ZipArchivePathAdapter(std::wstring folder, const ZipArchive& builtIn, const ZipArchive* city);

    /// Empty for a file that is found nowhere.
    std::string Read(const std::wstring& name) const;

    /// The text of a template, UTF-8.
    std::string ReadText(const std::wstring& name) const;
    std::wstring ReadWideText(const std::wstring& name) const;

    /// An unknown id gives a blank page.
    std::string ReadPage(PageId id) const;

    /// The folder's pictures, for ElementHTMLite::SetImages.
    std::shared_ptr<IImageMap> Images();

private:
    std::wstring m_folder;
    const ZipArchive& m_builtIn;
    const ZipArchive* m_city;
    std::shared_ptr<IImageMap> m_images;
};

} // namespace HtmlUi
