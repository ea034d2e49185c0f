#pragma once

#include "plugins/lan/api/JQMain.h"
#include "plugins/lan/directory/LentControllers.h"
#include "plugins/lan/files/Records.h"
#include "plugins/shared/api/OnceTimer.h"

namespace LumoLan {

class TMapWork;
class TOrgCtr;

/// The directory "Компьютерные сети", which lists the networks that a search has found. A city without networks has it
/// only when their editor is installed.
class TDirWork {
public:
    /// The view must outlive this object.
    explicit TDirWork(TJQBaseView& view);
    TDirWork(const TDirWork&) = delete;
    TDirWork& operator=(const TDirWork&) = delete;
    ~TDirWork();

    /// Names the cards. They and the map must last until Done. `onCard` is to show what a network covers. Throws
    /// _com_error when the program refuses something.
    void Init(TLansFileRec& lans, std::function<void(TCardRec&)> onCard, TMapWork& map);
    void Done() noexcept;

    /// A name for a new card's Reserved.
    std::wstring GetNextCardId() { return L"lumolan_card_" + std::to_wstring(m_nextId++); }
    /// For a card that was added or changed: takes over its logo, and lists the card alone. A city that had no networks
    /// gets the directory.
    void ShowCard(const TCardRec& card);

    /// The pictures that the networks' HTML names. There from Init to Done.
    TJQRasterSetEdit& Images() { return *m_images; }

private:
    void CreateImages();
    void TakeLogo(const TCardRec& card);
    void CreateDirectory();
    void AddDirectory();
    void AddEditor();
    void HookIntoOrganisations();

    ComPtr<VeskCore::IDirectorySearchCursor> DoSearch(VeskCore::ICriteriaSet* criteria);
    std::vector<TCardRec*> FindCards(VeskCore::ICriteriaSet* criteria);
    ComPtr<VeskCore::IDirectoryViewCellController> MakeController(TCardRec& card);

    void ShowBuilding(const TNumberRec& house);
    void ShowCardOfOrg(TCardRec& card);
    void DoShowMap(TCardRec& card);
    void DoExpand(TCardRec& card);
    void DoCollapse(TCardRec& card);
    void DoHide(TCardRec& card);

    TJQBaseView& m_view;
    TLansFileRec* m_lans = nullptr;
    TMapWork* m_map = nullptr;
    std::function<void(TCardRec&)> m_onCard;

    std::optional<TJQRasterSetEdit> m_images;
    std::optional<LentControllers> m_cards;
    int m_nextId = 0;
    /// The one that was expanded last, whose offices are highlighted.
    TCardRec* m_selectedCard = nullptr;

    ComPtr<TJQDirectoryEx> m_directory;
    bool m_isAdded = false;
    ComPtr<TJQCommand> m_showAll;
    /// Null unless the editor is installed.
    ComPtr<TJQCommand> m_editor;

    ComPtr<VeskCore::IStdDirectoryCustomControllerContainer> m_organisations;
    ComPtr<TOrgCtr> m_orgController;
    OnceTimer m_timer;
};

} // namespace LumoLan
