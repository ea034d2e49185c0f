#include "api/symbols/objects/SymbolSupport.h"
#include "api/util/MapDevice.h"
#include "api/util/values/Geometry.h"
#include "map/engine/device/GdiObject.h"
#include "map/engine/device/JQSimpleDrawDevice.h"
#include "map/engine/project/MarkerPile.h"
#include "platform/objects/Object.h"
#include "platform/objects/OleFont.h"

using namespace jqMap;
using namespace VeskCore;

namespace VeskUtil {

namespace {

constexpr std::wstring_view kSampleText = L"AaBb";
constexpr std::int64_t kTenthsPerInch = 254;
constexpr std::int64_t kFontUnitsPerInch = 720000;

int PixelsOf(IFont& font, IJQDevice& device) {
    const auto size = static_cast<std::uint32_t>(Ask(&font, &IFont::get_Size).int64);
    const auto tenths = static_cast<int>(size * kTenthsPerInch / kFontUnitsPerInch);
    return device.GetGraphLibScale()->ScaleLengthNonZero(tenths, &kFixedSymbolScale);
}

/// As many millimetres high on the device as its points say. None when the font has no handle.
std::optional<LOGFONTW> FontForDevice(IFont& font, IJQDevice& device) {
    HFONT handle = nullptr;
    ThrowIfFailed(font.get_hFont(&handle), IFont::kIid);
    LOGFONTW description{};
    if (!handle || !GetObjectW(handle, sizeof description, &description))
        return std::nullopt;

    const int pixels = PixelsOf(font, device);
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

/// Around all that a text may cover, without measuring it.
RECT ReachOfText(POINT point, int fontHeight, std::size_t length, UINT alignment) {
    const LONG width = fontHeight * (static_cast<LONG>(std::min<std::size_t>(length, 1000)) + 1);
    const LONG before = alignment & TA_CENTER ? width : fontHeight;
    return {point.x - before, point.y - 2 * fontHeight, point.x + width, point.y + 2 * fontHeight};
}

struct TextLook {
    /// E_POINTER without an IFont, S_FALSE when that has no handle. `place` becomes what a text that is drawn covers.
    HRESULT Draw(IJQDevice& device, POINT point, std::wstring_view text, UINT alignment, RECT& place) const {
        const auto source = font.As<IFont>();
        if (!source)
            return E_POINTER;
        const std::optional<LOGFONTW> description = FontForDevice(*source.Get(), device);
        if (!description)
            return S_FALSE;

        const HDC dc = DeviceContextOf(device);
        const ScopedSetting aligned(dc, SetTextAlign, alignment);
        const ScopedSetting coloured(dc, SetTextColor, colour);
        const GdiObject made(CreateFontIndirectW(&*description));
        const ScopedSelection selected(dc, made.get());
        TextOutW(dc, point.x, point.y, text.data(), static_cast<int>(text.size()));
        place = PlaceOfText(dc, point, text, alignment);
        return S_OK;
    }

    ComPtr<IUnknown> font;
    OLE_COLOR colour;
};

class TextSymbol final : public Object<Private::ITextSymbolInternal> {
public:
    TextSymbol(ComPtr<IUnknown> font, OLE_COLOR colour) : m_look{std::move(font), colour} {}

    HRESULT get_Font(IUnknown** font) override {
        return ApiResult(font, [&] { return m_look.font; });
    }
    HRESULT putref_Font(IUnknown* font) override { return Keep(m_look.font, font); }

    HRESULT get_Color(OLE_COLOR* colour) override {
        return ApiResult(colour, [&] { return m_look.colour; });
    }
    HRESULT put_Color(OLE_COLOR colour) override { return Keep(m_look.colour, colour); }

    HRESULT Draw(IMapDevice* device, VARIANT, VARIANT, VARIANT) override { return device ? E_NOTIMPL : E_INVALIDARG; }

    HRESULT DrawSample(HDC dc, IDevRect* area) override {
        return ApiCall([&] {
            RequireArgument(area);
            const RECT rect = ReadDevRect(area);
            JQSimpleDrawDevice device(dc, rect);
            RECT place;
            return m_look.Draw(device, {rect.left, rect.top}, kSampleText, TA_LEFT | TA_TOP, place);
        });
    }

    HRESULT CloneHighlighted(OLE_COLOR colour, ISymbol** clone) override {
        return ApiResult(clone, [&] { return MakeObject<TextSymbol>(m_look.font, colour); });
    }

    HRESULT IsPointInside(IMapDevice*, IMapPoint*, VARIANT, VARIANT, VARIANT, VARIANT_BOOL* inside) override {
        return ApiResult(inside, [] { return false; });
    }

    HRESULT DrawTextSymbol(IMapDevice* device, LONG x, LONG y, BSTR text) override {
        return ApiCall([&] {
            if (!text)
                return S_FALSE;
            RequireArgument(QueryAs<Private::IMapDeviceInternal>(device));
            RECT place;
            return m_look.Draw(RequireMapDevice(device), {x, y}, BstrView(text), TA_LEFT | TA_TOP, place);
        });
    }

    void DrawText(MarkerPile& pile, POINT point, std::wstring_view text, UINT alignment) override {
        const auto font = m_look.font.As<IFont>();
        if (!font)
            return;
        const RECT reach = ReachOfText(point, PixelsOf(*font.Get(), pile.GetDevice()), text.size(), alignment);
        pile.AddText(reach, [look = m_look, point, text = std::wstring(text), alignment](IJQDevice& device) {
            RECT place{};
            ApiCall([&] { return look.Draw(device, point, text, alignment, place); }); // the font may be a plug-in's
            return place;
        });
    }

private:
    TextLook m_look;
};

} // namespace

ComPtr<ITextSymbol> CreateTextSymbol(IUnknown* font, OLE_COLOR colour) {
    return MakeObject<TextSymbol>(font, colour);
}

} // namespace VeskUtil
