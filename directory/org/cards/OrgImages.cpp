#include "directory/org/cards/OrgImages.h"

#include "api/rows/cards/CardContent.h"
#include "city/City.h"
#include "core/file/Bytes.h"
#include "core/log/Log.h"
#include "core/text/Utf8.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/adverts/picture_tables.h"
#include "directory/org/cards/OrgCardHtmlGenerator.h"
#include "map/engine/device/JQRaster.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"

namespace {

using PaymentType = DirectoryOrg::PaymentType;

/// The files behind the names that the program's own HTML uses.
const std::map<std::wstring_view, const wchar_t*> kFiles = {
    {CardPicture::kPhone, L"phone.png"},
    {CardPicture::kFax, L"fax.png"},
    {CardPicture::kMail, L"email.png"},
    {CardPicture::kWeb, L"www.png"},
    {CardPicture::kSkype, L"skype.png"},
    {CardPicture::kIcq, L"icq.png"},
    {CardPicture::kJabber, L"jabber.png"},
    {CardPicture::kCopy, L"copy.png"},
    {CardPicture::kCopyPressed, L"copy_pressed.png"},
    {CardPicture::kTime, L"time.png"},
    {CardPicture::kTimeCollapsed, L"time_collapsed.png"},
    {CardPicture::kTimeExpanded, L"time_expanded.png"},
    {CardPicture::kWorkComment, L"work_comment.png"},
    {CardPicture::kLunch, L"lunch.png"},
    // Of the card that the user corrects
    {L"vesk:add", L"add.png"},
    {L"vesk:add_popupmenu", L"add_popupmenu.png"},
    {L"vesk:addr", L"addr.png"},
};

constexpr const wchar_t* kAnyPaymentFile = L"payment.png";

std::wstring FileOf(const std::wstring& name) {
    const std::wstring_view folder = name.starts_with(kPaperPicture) ? kPaperPicture : std::wstring_view();
    const auto file = kFiles.find(std::wstring_view(name).substr(folder.size()));
    return file == kFiles.end() ? name : std::wstring(folder) + file->second;
}

class OrgImageMap final : public IImageMap {
public:
    OrgImageMap(std::shared_ptr<IImageMap> files, std::shared_ptr<const PaymentType::PaymentDataManager> payments)
        : m_files(std::move(files)), m_payments(std::move(payments)) {}

    std::shared_ptr<IJQRasterBuffer> Get(const std::wstring& name) override {
        for (const std::wstring_view prefix : {PaymentType::kImagePrefix, PaymentType::kTooltipImagePrefix}) {
            if (name.starts_with(prefix))
                return GetPaymentPicture(name.substr(prefix.size()));
        }
        return m_files->Get(FileOf(name));
    }

private:
    std::shared_ptr<IJQRasterBuffer> GetPaymentPicture(const std::wstring& code) const {
        const auto data = m_payments->Find(code);
        return data && data->picture ? data->picture : m_files->Get(kAnyPaymentFile);
    }

    std::shared_ptr<IImageMap> m_files;
    std::shared_ptr<const PaymentType::PaymentDataManager> m_payments;
};

} // namespace

std::shared_ptr<IJQRasterBuffer> KeepPicture(std::span<const std::uint8_t> file) try {
    const jqMap::JQRaster decoded(file.data(), static_cast<int>(file.size()));
    return std::make_shared<MemoryRasterBuffer>(std::string(Tesvil::as_text(file)));
} catch (const std::exception&) {
    return nullptr;
}

std::shared_ptr<IJQRasterBuffer> ReadBanner(City& city, std::uint32_t banner) try {
    const auto* banners = city.GetDataFile().get_tables().get<VeskData::tbl_org_banner>();
    const auto query = banners && banner != 0 ? banners->make_query() : nullptr;
    return query && query->seek(banner) ? KeepPicture(query->pict()) : nullptr;
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"DirectoryOrg") << "can't read banner " << banner << ": " << error.what();
    return nullptr;
}

std::shared_ptr<IImageMap> MakeOrgImageMap(City& city, const PaymentType& payments) {
    const auto folder = HtmlUi::GetResourceArchive().GetAdapter(OrgTemplates::kFolder, &city);
    return std::make_shared<OrgImageMap>(folder->Images(), payments.GetDataManager());
}

std::shared_ptr<IImageMap> MakeBannerImageMap(City& city, std::uint32_t banner) {
    auto images = std::make_shared<ImageMap>();
    if (auto picture = ReadBanner(city, banner))
        images->Add(Utf8ToWide(kBannerImageName), std::move(picture));
    return images;
}
