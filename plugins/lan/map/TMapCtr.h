#pragma once

#include "plugins/lan/api/JQMain.h"
#include "plugins/lan/files/Records.h"
#include "plugins/shared/api/OnceTimer.h"

namespace LumoLan {

/// The tab "Компьютерные сети" in the callouts of buildings that hold an office of a network or are covered by one.
class TMapCtr : public TJQMapInfoController {
public:
    /// All must last until Terminate. `selCard` shows what a network covers.
    TMapCtr(TJQBaseView& view, TLansFileRec& lans, ComPtr<VeskCore::IRasterSet> images,
            std::function<void(TCardRec&)> selCard);

    void Terminate() override;

protected:
    ~TMapCtr() override = default;

private:
    /// The networks that have something to do with a building, in the file's order.
    struct Related {
        std::vector<const TCardRec*> cards;
        std::vector<const TCardRec*> offices;
        std::vector<const TCardRec*> connections;
    };

    Related FindRelated(DWORD building) const;
    TCardRec* FindCard(std::wstring_view id) const;
    /// By a card's name, a "*" and the office's number.
    const TBranchRec* FindLinked(std::wstring_view office) const;

    void FillTab(DWORD building, VeskCore::ICalloutTab* tab);
    std::wstring MakeTab(DWORD building, const Related& related) const;
    void ShowInDirectory(const ComPtr<VeskCore::ICalloutTab>& tab, const TCardRec& card) const;

    void FollowLink(VeskCore::ICalloutTab* tab, const std::wstring& link) const;
    void ListCards(VeskCore::ICalloutTab* tab, const std::wstring& link) const;
    void ShowCard(TCardRec& card) const;

    TJQBaseView& m_view;
    TLansFileRec& m_lans;
    const ComPtr<VeskCore::IRasterSet> m_images;
    const std::function<void(TCardRec&)> m_selCard;
    OnceTimer m_timer;
};

} // namespace LumoLan
