#include "ui/html/archive/ZipArchivePathAdapter.h"

#include "core/system/UiLanguage.h"
#include "core/text/Conversion.h"
#include "ui/html/archive/CachedImageMap.h"
#include "ui/html/archive/ZipArchive.h"

#include <map>

namespace HtmlUi {
namespace {

constexpr const char* kBlankPage = "<html><body></body></html>";

const std::map<PageId, const wchar_t*> kPageFiles{
    {PageId::Categories, L"cat.html"},
    {PageId::Rubrics, L"rub.html"},
    {PageId::Search, L"search.html"},
    {PageId::Organisation, L"org.html"},
    {PageId::Branch, L"fil.html"},
    {PageId::DiscountDetails, L"discount_details.html"},
    {PageId::DiscountPrint, L"discount_print.html"},
    {PageId::DiscountWeb, L"discount_web.html"},
    {PageId::Packages, L"packages.html"},
    {PageId::Downloads, L"downloads.html"},
    {PageId::ConnectionDuring, L"connection_during.html"},
    {PageId::ConnectionFail, L"connection_fail.html"},
};

/// A damaged file counts as missing, so that the next place is tried.
std::string GetIfSound(const ZipArchive* archive, const std::wstring& path) {
    try {
        return archive ? archive->Get(path) : std::string();
    } catch (const std::exception&) {
        return {};
    }
}

} // namespace

ZipArchivePathAdapter::ZipArchivePathAdapter(std::wstring folder, const ZipArchive& builtIn, const ZipArchive* city)
    : m_folder(std::move(folder)), m_builtIn(builtIn), m_city(city) {}

std::string ZipArchivePathAdapter::Read(const std::wstring& name) const {
    const std::wstring paths[] = {GetUiLanguage().Name() + L"/" + m_folder + name, L"common/" + m_folder + name};
    for (const ZipArchive* archive : {m_city, &m_builtIn}) {
        for (const std::wstring& path : paths) {
            if (std::string bytes = GetIfSound(archive, path); !bytes.empty())
                return bytes;
        }
    }
    return {};
}

std::string ZipArchivePathAdapter::ReadText(const std::wstring& name) const {
    return Read(name);
}

std::wstring ZipArchivePathAdapter::ReadWideText(const std::wstring& name) const {
    return DecodeUtf8Text(Read(name));
}

std::string ZipArchivePathAdapter::ReadPage(PageId id) const {
    const auto file = kPageFiles.find(id);
    return file == kPageFiles.end() ? kBlankPage : Read(file->second);
}

std::shared_ptr<IImageMap> ZipArchivePathAdapter::Images() {
    if (!m_images)
        m_images = std::make_shared<zip_mem::CachedImageMap>(weak_from_this());
    return m_images;
}

} // namespace HtmlUi
