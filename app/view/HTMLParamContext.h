#pragma once

#include "platform/objects/Object.h"

#include <string>

class BaseViewThreadContext;

/// What a generated page begins and ends with: it is transparent, has no margins and no scroll bars, and is set in the
/// font of message boxes. The texts live as long as the object.
struct IHTMLParamContext : IUnknown {
    static constexpr IID kIid{0x44372C50, 0x7306, 0x4283, {0xB1, 0xDE, 0x83, 0x31, 0x8C, 0xFE, 0xA5, 0x67}};

    virtual const std::wstring& Header() = 0;
    virtual const std::wstring& Footer() = 0;
};

class HTMLParamContext final : public Object<IHTMLParamContext> {
public:
    /// The one in the view's bag of values, where it is put if it is missing. Throws for a null view, and _com_error
    /// with E_POINTER for a view without a frame, which has no bag.
    static ComPtr<IHTMLParamContext> Get(BaseViewThreadContext* view);

    const std::wstring& Header() override;
    const std::wstring& Footer() override;

private:
    std::wstring m_header;
};
