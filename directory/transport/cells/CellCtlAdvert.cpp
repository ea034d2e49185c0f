#include "directory/transport/cells/CellCtlAdvert.h"

#include "city/City.h"
#include "core/registry/SettingsKeys.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "core/text/ParseUnsigned.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/organisations/tbl_org.h"
#include "data/tables/transport/tbl_ctr_route.h"
#include "directory/DirectorySearches.h"
#include "directory/cells/DirectoryCellCtlStatic.h"
#include "directory/transport/DirectoryTransport.h"
#include "platform/sync/Clock.h"
#include "strings/EngineText.h"
#include "strings/SearchFieldText.h"
#include "strings/TransportText.h"

#include <random>

using namespace VeskData;

namespace {

constexpr const wchar_t* kLastAdvertValue = L"LastTrAdvertId";
constexpr const wchar_t* kFirmLink = L"show_tr_adv_org:";

/// The kinds of the statistics' exclusive records.
constexpr int kClickAtPublicTransport = 6;
constexpr int kClickAtCar = 7;

std::uint32_t ReadLastAdvert(const std::wstring& settingsKey, std::uint32_t otherwise) try {
    return VeskCommon::OpenSettingsKeyRead(settingsKey)->GetDword(kLastAdvertValue, otherwise);
} catch (const std::exception&) {
    return otherwise;
}

void WriteLastAdvert(const std::wstring& settingsKey, std::uint32_t block) try {
    VeskCommon::OpenSettingsKeyWrite(settingsKey)->SetDword(kLastAdvertValue, block);
} catch (const std::exception&) {
    // The next search then shows a random advert, or this one again.
}

/// The row after the one that was shown last; 0 when the type has none.
std::uint32_t ChooseAdvert(tbl_ad_tr_blocks::query& blocks, std::uint32_t type, const std::wstring& cityName) {
    const row_range rows = blocks.range(type);
    if (rows.count == 0)
        return 0;

    const std::wstring settingsKey = cityName + L"\\TrType" + std::to_wstring(type);
    const std::uint32_t last = ReadLastAdvert(settingsKey, rows.first + std::mt19937(GetTickCount())() % rows.count);
    const std::uint32_t next = blocks.next_block(type, last >= rows.first && last <= rows.last() ? last : rows.first);
    WriteLastAdvert(settingsKey, next);
    return next;
}

/// Title and description are markup.
std::wstring MakeAdvertHtml(tbl_ad_tr_blocks::query& blocks, std::uint32_t block) {
    return L"<div class=\"tr-advert\" "
           L"style=\"vertical-align:text-top;background-color:rgb(252,242,189);padding-left:7px; "
           L"padding-right:7px; padding-top:9px; padding-bottom:10px\"><span style=\"font-weight:bold;\">" +
           blocks.title(block) + L"</span><br><div style=\"margin-bottom:9px; margin-top:3px;\">" +
           blocks.descr(block) + L"</div><a href=\"" + kFirmLink + std::to_wstring(blocks.org(block)) +
           L"\" style=\"color:#0068d1;\">" + LoadStringResource(TransportText::kShowFirm) + L"</a></div>";
}

class CellCtlAdvert final : public DirectoryCellCtlStatic {
public:
    CellCtlAdvert(DirectoryTransport& directory, TransportAdvertType type, const std::wstring& html)
        : m_directory(&directory), m_type(type) {
        SetContent(directory.GetCardStyle() + html);
    }

    HRESULT OnLink(BSTR text) override {
        return ApiCall([&] {
            const std::wstring_view link = BstrView(text);
            if (!link.starts_with(kFirmLink))
                return m_directory->HandleLink(link, false) ? S_OK : S_FALSE;

            ShowFirm(ParseUnsigned(link.substr(wcslen(kFirmLink))).value());
            return S_OK;
        });
    }

private:
    void ShowFirm(std::uint32_t org) const {
        BaseViewThreadContext& context = m_directory->GetContext();
        const auto* firms = m_directory->GetCity().GetDataFile().get_tables().get<tbl_org>();
        const std::wstring name = firms && org != 0 && org <= firms->size() ? firms->get_name(org) : std::wstring();
        if (name.empty())
            return;

        ExtStat::AddExclusiveRecord(context, org,
                                    m_type == TransportAdvertType::Car ? kClickAtCar : kClickAtPublicTransport);
        DirectorySearches(context).ShowOrgInDirectory(
            org, StringResourceWithName(SearchFieldText::kOrganisationCaption, name),
            StringResourceWithName(EngineText::kOrganisationCriterion, XmlEscape(name)));
    }

    ComPtr<DirectoryTransport> m_directory;
    TransportAdvertType m_type;
};

} // namespace

ComPtr<VeskCore::IDirectoryViewCellController> CreateTransportAdvertCell(DirectoryTransport& directory,
                                                                         TransportAdvertType type) {
    vesk_data_file& city = directory.GetCity().GetDataFile();
    const auto* table = city.get_tables().get<tbl_ad_tr_blocks>();
    if (!table)
        return nullptr;

    const auto blocks = table->open_query();
    const std::uint32_t block = ChooseAdvert(*blocks, static_cast<std::uint32_t>(type), city.get_header().name);
    if (block == 0)
        return nullptr;
    return MakeObject<CellCtlAdvert>(directory, type, MakeAdvertHtml(*blocks, block));
}
