#include "ui/dialogs/VeskHTMLDialog.h"

#include "core/Exceptions.h"
#include "core/dialogs/DialogItems.h"
#include "core/drawing/OffscreenDC.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/StringResource.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/Text.h"
#include "ui/html/view/ElementHTMLite.h"

namespace {

/// Marks where the message goes.
constexpr int kPlaceholder = 1079;
constexpr int kHalfButtonGap = 5;
constexpr int kCaptionMargin = 12;

} // namespace

void VeskHTMLDialog::Init(std::shared_ptr<ElementHTMLite> element, UINT okCaptionId, UINT cancelCaptionId) {
    if (Handle())
        throw Tesvil::exception("нельзя инициализировать уже созданное окно");
    SetElement(std::move(element));
    m_okCaptionId = okCaptionId;
    m_cancelCaptionId = cancelCaptionId;
}

DialogTemplate VeskHTMLDialog::GetTemplate() const {
    using namespace DialogItems;
    return {.width = 310,
            .height = 72,
            .items = {Make(WC_BUTTON, kOkButton, {}, {18, 48, 60, 18}, WS_TABSTOP | BS_DEFPUSHBUTTON),
                      Button(kCancelButton, {}, {202, 48, 60, 18}),
                      Hidden(Make(WC_BUTTON, kPlaceholder, {}, {6, 6, 298, 36}, BS_GROUPBOX))}};
}

bool VeskHTMLDialog::OnInitDialog() {
    if (!GetElement())
        throw Tesvil::exception("invalid HTML control");

    const RECT place = ItemRect(kPlaceholder), client = ClientRectOf(Handle());
    const SIZE content = GetElement()->ContentSize();
    const int width = Width(client) + content.cx - Width(place), dy = content.cy - Height(place);
    ResizeClient({width, Height(client) + dy});
    SetElementRect({place.left, place.top, place.left + content.cx, place.top + content.cy});

    SetText(kOkButton, LoadStringResource(m_okCaptionId));
    SetText(kCancelButton, LoadStringResource(m_cancelCaptionId));
    PlaceButtons(width, dy);
    return false;
}

RECT VeskHTMLDialog::WithRoomForCaption(int button) const {
    const std::wstring caption = GetText(button);
    const OffscreenDC dc(nullptr, {0, 0, 1, 1});
    SelectObject(dc, reinterpret_cast<HFONT>(SendMessageW(Item(button), WM_GETFONT, 0, 0)));
    SIZE text{};
    GetTextExtentPoint32W(dc, caption.c_str(), static_cast<int>(caption.size()), &text);

    RECT rect = ItemRect(button);
    rect.right = std::max(rect.right, rect.left + text.cx + 2 * kCaptionMargin);
    return rect;
}

void VeskHTMLDialog::PlaceButtons(int clientWidth, int dy) {
    RECT ok = WithRoomForCaption(kOkButton), cancel = WithRoomForCaption(kCancelButton);
    if (const int excess = Width(ok) + Width(cancel) - clientWidth; excess > 0) {
        ok.right -= excess / 2;
        cancel.right -= excess - excess / 2;
    }

    const int margin = (clientWidth - Width(ok) - Width(cancel)) / 2 - kHalfButtonGap;
    OffsetRect(&ok, margin - ok.left, dy);
    OffsetRect(&cancel, clientWidth - margin - cancel.right, dy);
    MoveWindowTo(Item(kOkButton), ok);
    MoveWindowTo(Item(kCancelButton), cancel);
}

void VeskHTMLDialog::OnClicked(int id) {
    if (id == kOkButton)
        OnOK();
    else if (id == kCancelButton)
        OnCancel();
}
