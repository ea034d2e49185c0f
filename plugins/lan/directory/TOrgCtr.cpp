#include "plugins/lan/directory/TOrgCtr.h"

#include "plugins/lan/html/THTMLMaker.h"
#include "plugins/shared/text/LatinCase.h"

using namespace VeskCore;

namespace LumoLan {
namespace {

class TOrgCellCtr : public TJQStdDirectoryCellController {
public:
    TOrgCellCtr(TCardRec& card, const ComPtr<IRasterSet>& images, const std::function<void(TCardRec&)>& onLink) {
        OnGetImages = [images](auto&, auto, auto, ComPtr<IRasterSet>& given) { given = images; };
        OnMakeContent = [&card](auto&, CellAdditionalContentType type, auto, IDataRow* record, std::wstring& html) {
            if (type == CellAdditionalContentTypeViewHTML && Ask(record, &IDataRow::get_Type) == L"vesk_org")
                html = THTMLMaker::MakeOrgLink(card);
        };
        OnHitTest = [&card, images](auto&, auto, const std::wstring& elemId, IHitTestFill* toolTip, bool& done) {
            if (elemId != card.Reserved)
                return;
            Tell(toolTip, &IHitTestFill::SetCaption, card.Title);
            Tell(toolTip, &IHitTestFill::SetDescription, L"Показать карточку компьютерной сети.");
            toolTip->SetImage(ImageOf(card, images).Get());
            done = true;
        };
        OnClickLink = [&card, onLink](auto&, auto, const std::wstring& target, bool& done) {
            done = target == card.Reserved;
            if (done)
                onLink(card);
        };
    }

protected:
    ~TOrgCellCtr() override = default;

private:
    /// Null for a card whose logo is no picture.
    static ComPtr<IUnknown> ImageOf(const TCardRec& card, const ComPtr<IRasterSet>& images) {
        ComPtr<IRaster> logo;
        images->get_Raster(Bstr(card.Reserved).Get(), logo.Receive());
        return logo;
    }
};

} // namespace

TOrgCtr::TOrgCtr(TLansFileRec& lans, ComPtr<IRasterSet> images, std::function<void(TCardRec&)> onLink) {
    m_cells.emplace();
    OnMake = [this, &lans, images = std::move(images), onLink = std::move(onLink)](
                 auto&, IStdDirectoryCellInfo* cell, ComPtr<IStdDirectoryCellCustomController>& controller) {
        const auto record = Ask(cell, &IStdDirectoryCellInfo::get_Record);
        const std::wstring name = Ask(record, &IDataRow::get_Value, L"name").AsText();
        const auto card = std::ranges::find_if(lans.Cards, [&](const TCardRec& known) {
            return !known.VeskOrgName.empty() && EqualNoLatinCase(known.VeskOrgName, name);
        });
        if (card != lans.Cards.end())
            controller = m_cells->Lend<TOrgCellCtr>(*card, images, onLink);
    };
}

} // namespace LumoLan
