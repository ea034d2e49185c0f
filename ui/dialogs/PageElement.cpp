#include "ui/dialogs/PageElement.h"

#include "core/file/Bytes.h"
#include "platform/programs/Resources.h"
#include "ui/html/MessageBoxFont.h"
#include "ui/html/view/ElementHTMLite.h"

std::shared_ptr<ElementHTMLite> MakePageElement(const std::wstring& page, std::span<const PagePicture> pictures) {
    const auto images = std::make_shared<ImageMap>();
    for (const PagePicture& picture : pictures) {
        const auto bytes = Platform::ResourceBytes(nullptr, MAKEINTRESOURCEW(picture.resource), L"PNG");
        images->Add(picture.name, std::make_shared<MemoryRasterBuffer>(std::string(Tesvil::as_text(bytes))));
    }

    const auto element = std::make_shared<ElementHTMLite>("screen");
    element->SetImages(images);
    element->SetContent(SystemLookStyle() + page);
    return element;
}
