#pragma once

#include "plugins/lan/api/JQMain.h"
#include "plugins/lan/files/Records.h"

namespace LumoLan {

/// What the map shows of the networks: marks on their offices, the buildings that one of them covers, and a tab in the
/// callouts of buildings. Before Init and after Done its calls do nothing.
class TMapWork {
public:
    /// The view must outlive this object.
    explicit TMapWork(TJQBaseView& view) : m_view(view) {}
    TMapWork(const TMapWork&) = delete;
    TMapWork& operator=(const TMapWork&) = delete;
    ~TMapWork() { Done(); }

    /// Both must last until Done. Throws _com_error when the program refuses something.
    void Init(TLansFileRec& lans, TJQRasterSetEdit& images);
    void Done() noexcept;

    /// Shows what the network covers, and brings it into view.
    void Select(TCardRec& card);
    /// The same, but the map stays where it is.
    void SelectNoZoom(TCardRec& card);
    /// Takes the coverage away again.
    void Unselect();
    /// The same if it is that network's.
    void Unselect(const TCardRec& card);

    /// Marks the buildings that the network has offices in.
    void SelectOffice(const TCardRec& card);
    /// With the highlighted mark.
    void SelectOffice2(const TCardRec& card);
    void UnselectOffice(const TCardRec& card);
    void UnselectAllOffices();

private:
    /// The buildings that were selected.
    std::vector<ComPtr<VeskCore::IFeature>> ShowCoverage(TCardRec& card);
    template <class Action>
    void ForEachOffice(const TCardRec& card, Action act) const;

    TJQBaseView& m_view;
    TLansFileRec* m_lans = nullptr;
    ComPtr<VeskCore::IRaster> m_highlightedMark;
    ComPtr<TJQMapInfoController> m_controller;
    ComPtr<TJQMapInfoLayerBlock> m_block;

    // The coverage shown, and whose it is.
    ComPtr<VeskCore::ISelection> m_selection;
    TCardRec* m_selectedCard = nullptr;
};

} // namespace LumoLan
