#include "directory/TransportRasterSet.h"

#include "api/util/ApiCall.h"
#include "api/util/rasters/RasterSets.h"
#include "api/util/rasters/Rasters.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/Exceptions.h"
#include "core/log/Log.h"
#include "data/file/vesk_data_file.h"
#include "map/engine/device/GdiObject.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "platform/MulDiv.h"
#include "platform/drawing/Text.h"
#include "ui/frame/VeskPaintManager.h"

using namespace VeskCore;
using VeskData::tbl_ctr_route;

namespace {

constexpr const wchar_t* kSmallBubble = L"vesk:small_bubble";
constexpr const wchar_t* kBubble = L"vesk:bubble";
constexpr wchar_t kTintMark = L'$';

/// From each side of a marker to the box of its letters.
constexpr RECT kSmallBubbleInsets{1, 1, 1, 6};
constexpr RECT kBubbleInsets{3, 2, 4, 6};
constexpr RECT kPaperSmallBubbleInsets{6, 6, 6, 38};

constexpr int kTypeIconSize = 16;
constexpr int kPaperTypeIconSize = 100;
constexpr const wchar_t* kPaperResource = L"PAPER";

constexpr int kSmallBubbleResource = 820;
constexpr std::pair<int, const wchar_t*> kPictures[] = {
    {385, L"vesk:show_route"},
    {536, L"vesk:transport_point"},
    {379, L"vesk:expanded"},
    {382, L"vesk:collapsed"},
    {kSmallBubbleResource, kSmallBubble},
    {821, kBubble},
    {324, L"vesk:transport_first_stop"},
    {325, L"vesk:transport_last_stop"},
    {746, L"vesk:car_route32"},
    {747, L"vesk:car_route16"},
    {377, L"vesk:transport_icon"},
    {378, L"vesk:transport_icon32"},
    {679, L"vesk:route_add_stop"},
    {690, L"vesk:transport_clear_route"},
    {837, L"vesk:city_transport_start"},
    {836, L"vesk:city_transport_finish"},
    {708, L"vesk:dir_part_card_left_act"},
    {709, L"vesk:dir_part_card_left_deact"},
    {710, L"vesk:dir_part_card_right_act"},
    {711, L"vesk:dir_part_card_right_deact"},
    {750, L"vesk:route_print_sl_l"},
    {751, L"vesk:route_print_sl_r"},
    {752, L"vesk:route_print_sh_l"},
    {753, L"vesk:route_print_sh_r"},
    {754, L"vesk:route_print_l"},
    {755, L"vesk:route_print_r"},
    {756, L"vesk:route_print_t"},
    {833, L"vesk:route_print_str"},
    {781, L"vesk:mk_back_route"},
    {782, L"vesk:mk_forw_route"},
    {783, L"vesk:mk_circ_route"},
    {894, L"vesk:feedback"},
    {1089, L"vesk:stdimg_route_addpoint16"},
};

constexpr std::pair<int, int> kDefaultTypeIcons[] = {
    {383, tbl_ctr_route::route_type_bus},   {388, tbl_ctr_route::route_type_trolleybus},
    {387, tbl_ctr_route::route_type_tram},  {386, tbl_ctr_route::route_type_mtaxi},
    {384, tbl_ctr_route::route_type_metro},
};

std::wstring ForPaper(const std::wstring& name) {
    return std::wstring(kPaperPicture) + name;
}

const std::wstring kPaperSmallBubble = ForPaper(kSmallBubble);

HFONT MakePaperFont(HFONT screenFont) {
    LOGFONTW font{};
    GetObjectW(screenFont, sizeof font, &font);
    font.lfHeight = MulDiv(font.lfHeight, kPaperTypeIconSize, kTypeIconSize);
    return CreateFontIndirectW(&font);
}

class TransportRasterSet final : public Object<IRasterSet> {
public:
    explicit TransportRasterSet(City& city) : m_city(city) {
        for (const auto& [resource, name] : kPictures)
            Keep(name, GetDefaultRasterLoader().CreateRaster(resource));
        Keep(kPaperSmallBubble, GetDefaultRasterLoader().CreateRaster(kSmallBubbleResource, kPaperResource));
        AddTypeIcons();
    }

    HRESULT get_Raster(BSTR name, IRaster** raster) override {
        return ApiResult(raster, [&] {
            RequireArgument(name);
            return Get(std::wstring(BstrView(name)));
        });
    }

private:
    void AddTypeIcons() {
        if (AddTypeIconsOfCity())
            return;
        for (const auto& [resource, type] : kDefaultTypeIcons) {
            const std::wstring name = MakeTransportTypeImageName(type);
            Keep(name, GetDefaultRasterLoader().CreateRaster(resource));
            Keep(ForPaper(name), GetDefaultRasterLoader().CreateRaster(resource, kPaperResource));
        }
    }

    /// False when the city has none. The set is made while the city opens, which a damaged table must not prevent.
    bool AddTypeIconsOfCity() try {
        const auto* types = m_city.GetDataFile().get_tables().get<VeskData::tbl_tr_type_info>();
        if (!types || types->table_row_count() == 0)
            return false;

        auto& query = *m_city.GetQueryCache().tr_type_info_query();
        for (std::uint32_t row = 1; row <= types->table_row_count(); ++row) {
            const std::wstring name = MakeTransportTypeImageName(static_cast<int>(query.type(row)));
            const auto sizes = VeskUtil::LoadRasterFromMemory(query.picture(row));
            Keep(name, VeskUtil::PickRasterForSize(sizes, kTypeIconSize, kTypeIconSize));
            Keep(ForPaper(name), VeskUtil::PickRasterForSize(sizes, kPaperTypeIconSize, kPaperTypeIconSize));
        }
        return true;
    } catch (const std::exception& error) {
        VeskLog::Log<VeskLog::ERROR>(L"TransportRasterSet") << "can't read the types' icons: " << error.what();
        return false;
    }

    ComPtr<IRaster> Keep(const std::wstring& name, ComPtr<IRaster> raster) {
        if (raster)
            m_rasters.emplace(name, raster);
        return raster;
    }

    /// Throws when there is no such picture.
    ComPtr<IRaster> Get(const std::wstring& name) {
        if (!name.ends_with(kTintMark) || m_rasters.contains(name))
            return GetUntinted(name);
        return Keep(name, Tint(GetUntinted(name.substr(0, name.size() - 1))));
    }

    ComPtr<IRaster> GetUntinted(const std::wstring& name) {
        if (const auto found = m_rasters.find(name); found != m_rasters.end())
            return found->second;

        const VeskPaintManager& theme = GetVeskPaintManager();
        if (name.starts_with(kSmallBubble)) {
            const std::wstring letters = name.substr(wcslen(kSmallBubble));
            return Keep(name, DrawLetters(kSmallBubble, letters, theme.GetSmallBubbleFont(), kSmallBubbleInsets));
        }
        if (name.starts_with(kPaperSmallBubble)) {
            const std::wstring letters = name.substr(kPaperSmallBubble.size());
            const HFONT font = MakePaperFont(theme.GetSmallBubbleFont());
            const jqMap::GdiObject ownedFont(font);
            return Keep(name, DrawLetters(kPaperSmallBubble, letters, font, kPaperSmallBubbleInsets));
        }
        if (name.starts_with(kBubble)) {
            const std::wstring letters = name.substr(wcslen(kBubble));
            return Keep(name, DrawLetters(kBubble, letters, theme.GetBubbleFont(letters.size()), kBubbleInsets));
        }
        RefuseCall(E_FAIL);
    }

    ComPtr<IRaster> DrawLetters(const std::wstring& marker, const std::wstring& letters, HFONT font,
                                const RECT& insets) const {
        const auto found = m_rasters.find(marker);
        if (found == m_rasters.end())
            throw Tesvil::exception("internal error - no base raster for letters");

        const auto picture = VeskUtil::ReadRaster(found->second);
        const RECT box{insets.left, insets.top, picture->GetWidth() - insets.right,
                       picture->GetHeight() - insets.bottom};
        const COLORREF colour = GetVeskPaintManager().GetThemeColor(L"LumoDirectory", L"DirLettersOnImage");
        return VeskUtil::DrawTextOnRaster(found->second, letters, colour, font,
                                          DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_NOCLIP, box);
    }

    ComPtr<IRaster> Tint(const ComPtr<IRaster>& raster) const {
        const auto tinted = VeskUtil::CreateRasterObject(VeskUtil::ReadRaster(raster));
        const COLORREF colour = m_city.GetMapProject().GetParam(jqMap::kParamIdentifyColour);
        tinted.As<VeskUtil::Private::IRasterInternal>()->Highlight(colour);
        return tinted;
    }

    City& m_city;
    std::map<std::wstring, ComPtr<IRaster>> m_rasters;
};

} // namespace

ComPtr<IRasterSet> CreateTransportRasterSet(City& city) {
    return MakeObject<TransportRasterSet>(city);
}

std::wstring MakeTransportTypeImageName(int transportType) {
    return L"vesk:transport_type:" + std::to_wstring(transportType);
}
