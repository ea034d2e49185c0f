#include "platform/objects/OleFont.h"

#include "platform/objects/Object.h"

#include <algorithm>
#include <map>

namespace {

constexpr std::int64_t kUnitsPerInch = 72 * 10000;
constexpr std::int64_t kScreenDotsPerInch = 96;

class StandardFont final : public Object<IFont> {
public:
    explicit StandardFont(const FONTDESC& description)
        : m_name(description.lpstrName ? description.lpstrName : L""), m_size(description.cySize) {
        m_style.lfWeight = description.sWeight;
        m_style.lfCharSet = static_cast<BYTE>(description.sCharset);
        m_style.lfItalic = description.fItalic != FALSE;
        m_style.lfUnderline = description.fUnderline != FALSE;
        m_style.lfStrikeOut = description.fStrikethrough != FALSE;
    }

    HRESULT get_Name(BSTR* name) override {
        if (!name)
            return E_POINTER;
        *name = Bstr(m_name).Detach();
        return S_OK;
    }

    HRESULT put_Name(BSTR name) override {
        m_name = BstrView(name);
        DropHandle();
        return S_OK;
    }

    HRESULT get_Size(CY* points) override {
        if (!points)
            return E_POINTER;
        *points = m_size;
        return S_OK;
    }

    HRESULT put_Size(CY points) override {
        if (points.int64 <= 0)
            return E_INVALIDARG;
        m_size = points;
        DropHandle();
        return S_OK;
    }

    HRESULT get_hFont(HFONT* font) override {
        if (!font)
            return E_POINTER;
        if (!m_current)
            MakeHandle();
        *font = m_current;
        return S_OK;
    }

    HRESULT AddRefHfont(HFONT font) override {
        const auto found = m_holds.find(font);
        if (found == m_holds.end())
            return E_INVALIDARG;
        ++found->second;
        return S_OK;
    }

    HRESULT ReleaseHfont(HFONT font) override {
        const auto found = m_holds.find(font);
        if (found == m_holds.end() || found->second == 0)
            return E_INVALIDARG;
        --found->second;
        DeleteIfUnused(font);
        return S_OK;
    }

private:
    ~StandardFont() override {
        for (const auto& [font, holds] : m_holds)
            DeleteObject(font);
    }

    void MakeHandle() {
        const std::int64_t size = std::clamp<std::int64_t>(m_size.int64, 0, INT32_MAX);
        LOGFONTW font = m_style;
        font.lfHeight = -static_cast<LONG>((size * kScreenDotsPerInch + kUnitsPerInch / 2) / kUnitsPerInch);
        m_name.copy(font.lfFaceName, LF_FACESIZE - 1);

        m_current = CreateFontIndirectW(&font);
        if (m_current)
            m_holds[m_current] = 0;
    }

    void DropHandle() {
        if (const HFONT font = std::exchange(m_current, nullptr))
            DeleteIfUnused(font);
    }

    void DeleteIfUnused(HFONT font) {
        if (font == m_current || m_holds.at(font) > 0)
            return;
        m_holds.erase(font);
        DeleteObject(font);
    }

    std::wstring m_name;
    CY m_size;
    LOGFONTW m_style{};
    HFONT m_current = nullptr;
    /// For each living handle, how often clients hold it.
    std::map<HFONT, int> m_holds;
};

} // namespace

HRESULT OleCreateFontIndirect(const FONTDESC* description, const IID& iid, void** result) {
    if (!description || !result)
        return E_POINTER;
    return MakeObject<StandardFont>(*description)->QueryInterface(iid, result);
}
