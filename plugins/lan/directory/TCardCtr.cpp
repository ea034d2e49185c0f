#include "plugins/lan/directory/TCardCtr.h"

#include "plugins/lan/html/Contacts.h"
#include "plugins/lan/html/Elements.h"
#include "plugins/lan/html/THTMLMaker.h"
#include "plugins/lan/html/TShellExec.h"

using namespace VeskCore;

namespace LumoLan {
namespace {

struct ToolTip {
    std::wstring_view elemId;
    const wchar_t* caption;
};

constexpr ToolTip kToolTips[] = {{L"lumolan_showmap", L"Показать зону покрытия сети на карте"},
                                 {L"lumolan_address", L"Показать здание офиса на карте"},
                                 {L"lumolan_website", L"Открыть сайт в браузере"},
                                 {L"lumolan_emailto", L"Написать письмо"}};

/// Of a link to one of an office's addresses; the office's number follows.
constexpr std::size_t kKindLength = std::wstring_view(L"lumolan_address").size();

} // namespace

TCardCtr::TCardCtr(TCardRec& card, const TAddrTableRec& addresses) : m_card(&card), m_addresses(addresses) {
    card.Link = this;
    OnAttach = [this](auto&, IDirectoryViewCell*) {
        m_card->Link = this;
        Fire(OnShow, *m_card);
    };
    OnDetach = [this](auto&) { Fire(OnHide, *m_card); };

    OnGetContent = [this](auto&, std::wstring& html) {
        html = kPictureStyle;
        html +=
            Expanded() ? THTMLMaker::MakeDirContent(MapName, m_addresses, *m_card) : THTMLMaker::MakeDirHeader(*m_card);
    };
    OnMakePrint = OnGetClipboardHTML = [this](auto&, std::wstring& html) {
        html = kPictureStyle;
        html += THTMLMaker::MakeDirPrintContent(MapName, m_addresses, *m_card);
    };
    OnGetClipboardText = [this](auto&, std::wstring& text) {
        text = THTMLMaker::MakeClipboardText(m_addresses, *m_card);
    };
    OnGetImages = OnGetPrintImages = [this](auto&, ComPtr<IRasterSet>& images) { images = Images; };
    OnCanPrint = [this](auto&, bool& canPrint) { canPrint = Expanded(); };

    OnClick = [this](auto&, const std::wstring& elemId) {
        if (elemId == L"lumolan_header")
            Expanded() ? Collapse() : Expand();
    };
    OnHitTest = [](auto&, const std::wstring& elemId, IHitTestFill* toolTip, bool& done) {
        const auto* const found = std::ranges::find(kToolTips, elemId, &ToolTip::elemId);
        if (found == std::end(kToolTips))
            return;
        Tell(toolTip, &IHitTestFill::SetCaption, found->caption);
        done = true;
    };
    OnLinkClick = [this](auto&, const std::wstring& target) { FollowLink(target); };
}

void TCardCtr::FollowLink(const std::wstring& target) {
    if (target == L"lumolan_showmap") {
        Fire(OnShowMap, *m_card);
        return;
    }

    const std::wstring kind = target.substr(0, kKindLength);
    const TBranchRec* const office = FindOffice(*m_card, target.substr(kind.size()));
    if (!office)
        return;
    if (kind == L"lumolan_emailto")
        TShellExec::CallEMail(*office);
    else if (kind == L"lumolan_website")
        TShellExec::CallWebsite(*office);
    else if (const TNumberRec* house = m_addresses.Find(office->Address); house && kind == L"lumolan_address")
        Fire(OnShowAddress, *house);
}

HRESULT TCardCtr::Expand() {
    return ApiCall([&] {
        const ComPtr<IUnknown> whole(Unk());
        ThrowIfFailed(TJQDirectoryHTMLCellController::Expand());
        EnsureVisible();
        if (m_card)
            Fire(OnExpand, *m_card);
    });
}

HRESULT TCardCtr::Collapse() {
    return ApiCall([&] {
        const ComPtr<IUnknown> whole(Unk());
        ThrowIfFailed(TJQDirectoryHTMLCellController::Collapse());
        if (m_card)
            Fire(OnCollapse, *m_card);
    });
}

void TCardCtr::ClearEvents() {
    TJQDirectoryHTMLCellController::ClearEvents();
    OnShowAddress = nullptr;
    OnShowMap = OnShow = OnHide = OnExpand = OnCollapse = nullptr;
}

void TCardCtr::Terminate() {
    if (TCardRec* const card = std::exchange(m_card, nullptr); card && card->Link == this)
        card->Link = nullptr;
    TJQDirectoryHTMLCellController::Terminate();
}

} // namespace LumoLan
