#pragma once

#include "platform/Types.h"

#include <memory>
#include <span>
#include <string>

class ElementHTMLite;

/// A PNG resource of the program, under the name that a page knows it by.
struct PagePicture {
    const wchar_t* name;
    WORD resource;
};

/// An element that shows the page of a dialog. Its text and links have the colours of the dialog's controls.
std::shared_ptr<ElementHTMLite> MakePageElement(const std::wstring& page, std::span<const PagePicture> pictures);
