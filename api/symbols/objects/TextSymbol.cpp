#include "api/symbols/objects/SymbolSupport.h"
#include "api/util/MapDevice.h"
#include "api/util/values/Geometry.h"
#include "map/engine/device/GdiObject.h"
#include "map/engine/device/JQSimpleDrawDevice.h"
#include "platform/objects/Object.h"
#include "platform/objects/OleFont.h"

using namespace jqMap;
using namespace VeskCore;

namespace VeskUtil {

namespace {

constexpr std::wstring_view kSampleText = L"AaBb";
constexpr std::int64_t kTenthsPerInch = 254;
constexpr std::int64_t kFontUnitsPerInch = 720000;

/// As many millimetres high on the device as its points say. None when the font has no handle.
std::optional<LOGFONTW> FontForDevice(IFont& font, IJQDevice& device) {
    HFONT handle = nullptr;
    ThrowIfFailed(font.get_hFont(&handle), IFont::kIid);
    LOGFONTW description{};
    if (!handle || !GetObjectW(handle, sizeof description, &description))
        return std::nullopt;

    const auto size = static_cast<std::uint32_t>(Ask(&font, &IFont::get_Size).int64);
    const auto tenths = static_cast<int>(size * kTenthsPerInch / kFontUnitsPerInch);
    const int pixels = device.GetGraphLibScale()->ScaleLengthNonZero(tenths, &kFixedSymbolScale);
    description.lfHeight = description.lfHeight > 0 ? pixels : -pixels;
    return description;
}

RECT PlaceOfText(HDC dc, POINT point, std::wstring_view text, UINT alignment) {
    SIZE size{};
    GetTextExtentPoint32W(dc, text.data(), static_cast<int>(text.size()), &size);
    TEXTMETRICW metrics{};
    GetTextMetricsW(dc, &metrics);
    const LONG left = point.x - ((alignment & TA_CENTER) == TA_CENTER ? size.cx / 2 : 0);
    const LONG top = point.y - ((alignment & TA_BASELINE) == TA_BASELINE ? metrics.tmAscent : 0);
    return {left, top, left + size.cx, top + size.cy};
}

class TextSymbol final : public Object<Private::ITextSymbolInternal> {
public:
    TextSymbol(ComPtr<IUnknown> font, OLE_COLOR colour) : m_font(std::move(font)), m_colour(colour) {}

    HRESULT get_Font(IUnknown** font) override {
        return ApiResult(font, [&] { return m_font; });
    }
    HRESULT putref_Font(IUnknown* font) override { return Keep(m_font, font); }

    HRESULT get_Color(OLE_COLOR* colour) override {
        return ApiResult(colour, [&] { return m_colour; });
    }
    HRESULT put_Color(OLE_COLOR colour) override { return Keep(m_colour, colour); }

    HRESULT Draw(IMapDevice* device, VARIANT, VARIANT, VARIANT) override { return device ? E_NOTIMPL : E_INVALIDARG; }

    HRESULT DrawSample(HDC dc, IDevRect* area) override {
        return ApiCall([&] {
            RequireArgument(area);
            const RECT rect = ReadDevRect(area);
            JQSimpleDrawDevice device(dc, rect);
            return DrawText(device, {rect.left, rect.top}, kSampleText, TA_LEFT | TA_TOP, nullptr);
        });
    }

    HRESULT CloneHighlighted(OLE_COLOR colour, ISymbol** clone) override {
        return ApiResult(clone, [&] { return MakeObject<TextSymbol>(m_font, colour); });
    }

    HRESULT IsPointInside(IMapDevice*, IMapPoint*, VARIANT, VARIANT, VARIANT, VARIANT_BOOL* inside) override {
        return ApiResult(inside, [] { return false; });
    }

    HRESULT DrawTextSymbol(IMapDevice* device, LONG x, LONG y, BSTR text) override {
        return ApiCall([&] {
            if (!text)
                return S_FALSE;
            RequireArgument(QueryAs<Private::IMapDeviceInternal>(device));
            return DrawText(RequireMapDevice(device), {x, y}, BstrView(text), TA_LEFT | TA_TOP, nullptr);
        });
    }

    HRESULT DrawText(IJQDevice& device, POINT point, std::wstring_view text, UINT alignment, RECT* place) override {
        const auto source = m_font.As<IFont>();
        if (!source)
            return E_POINTER;
        const std::optional<LOGFONTW> description = FontForDevice(*source.Get(), device);
        if (!description)
            return S_FALSE;

        const HDC dc = DeviceContextOf(device);
        const ScopedSetting aligned(dc, SetTextAlign, alignment);
        const ScopedSetting coloured(dc, SetTextColor, m_colour);
        const GdiObject font(CreateFontIndirectW(&*description));
        const ScopedSelection selected(dc, font.get());
        TextOutW(dc, point.x, point.y, text.data(), static_cast<int>(text.size()));
        if (place)
            *place = PlaceOfText(dc, point, text, alignment);
        return S_OK;
    }

private:
    ComPtr<IUnknown> m_font;
    OLE_COLOR m_colour;
};

} // namespace

ComPtr<ITextSymbol> CreateTextSymbol(IUnknown* font, OLE_COLOR colour) {
    return MakeObject<TextSymbol>(font, colour);
}

} // namespace VeskUtil
