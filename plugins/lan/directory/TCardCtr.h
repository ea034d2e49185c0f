#pragma once

#include "plugins/lan/api/JQDirWork.h"
#include "plugins/lan/files/Records.h"

namespace LumoLan {

/// A network in the results of a search. While a cell shows it, it is its card's Link. After Terminate it has no card,
/// and does nothing.
class TCardCtr : public TJQDirectoryHTMLCellController {
public:
    /// Both must last until Terminate.
    TCardCtr(TCardRec& card, const TAddrTableRec& addresses);

    /// Whether the directory lists it now.
    bool Visible() const { return static_cast<bool>(Cell); }

    /// Also brings the cell into view.
    HRESULT Expand() override;
    HRESULT Collapse() override;
    void ClearEvents() override;
    void Terminate() override;

    ComPtr<VeskCore::IRasterSet> Images;
    /// The open city.
    std::wstring MapName;

    std::function<void(const TNumberRec&)> OnShowAddress;
    std::function<void(TCardRec&)> OnShowMap;
    // The cell has come and is going.
    std::function<void(TCardRec&)> OnShow;
    std::function<void(TCardRec&)> OnHide;
    // These two come after the change, in place of the wrapper's events of the same names.
    std::function<void(TCardRec&)> OnExpand;
    std::function<void(TCardRec&)> OnCollapse;

protected:
    ~TCardCtr() override = default;

private:
    void FollowLink(const std::wstring& target);

    TCardRec* m_card;
    const TAddrTableRec& m_addresses;
};

} // namespace LumoLan
