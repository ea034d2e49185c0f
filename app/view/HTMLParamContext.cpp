#include "app/view/HTMLParamContext.h"

#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "core/Exceptions.h"
#include "ui/html/MessageBoxFont.h"

namespace {

constexpr const wchar_t* kKey = L"Vesk.HTMLParamContext";

ComPtr<IHTMLParamContext> FindIn(VeskCore::IContextBase& bag) try {
    const Variant value = Ask(&bag, &VeskCore::IContextBase::get_CustomInfo, std::wstring(kKey));
    return value.vt == VT_UNKNOWN && value.punkVal ? QueryAs<IHTMLParamContext>(value.punkVal) : nullptr;
} catch (const _com_error&) {
    return nullptr;
}

} // namespace

ComPtr<IHTMLParamContext> HTMLParamContext::Get(BaseViewThreadContext* view) {
    if (!view)
        throw Tesvil::exception("");
    if (!view->GetFrame())
        throw _com_error(E_POINTER);

    const auto bag = view->GetActionContainer().GetContext();
    if (auto stored = FindIn(*bag.Get()))
        return stored;

    const ComPtr<IHTMLParamContext> made = MakeObject<HTMLParamContext>();
    Tell(bag.Get(), &VeskCore::IContextBase::put_CustomInfo, std::wstring(kKey), Variant(made.Get()));
    return made;
}

const std::wstring& HTMLParamContext::Header() {
    if (!m_header.empty())
        return m_header;

    const PageFont font = GetMessageBoxFont();
    m_header = L"<html><head><style>html {background-color: transparent; overflow:hidden;font-family:" + font.face +
               L";font-size:" + std::to_wstring(font.pixels) +
               L"px;}body {margin-top:0px; margin-bottom:0px; margin-left:0px; margin-right:0px;}</style></head><body>";
    return m_header;
}

const std::wstring& HTMLParamContext::Footer() {
    static const std::wstring footer = L"</body></html>";
    return footer;
}
