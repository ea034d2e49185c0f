#pragma once

#include "directory/org/FoundOrg.h"
#include "directory/org/cells/CellCtl.h"
#include "directory/testing/DirectoryFixture.h"

/// The organisations' page of the sample town.
class OrgFixture : public DirectoryFixture {
protected:
    using Card = ComPtr<DirectoryOrg::CellCtl>;
    using Rows = std::vector<std::uint32_t>;

    static constexpr LONG kPharmacies = 38;
    /// An advertiser with 30 branches, the first of which is always shown; another one is a pharmacy.
    static constexpr LONG kJeweller = 114;

    /// In place of the town.
    void OpenCity(const std::wstring& path) {
        context.reset();
        context = std::make_unique<BaseViewThreadContext>(path);
        context->OpenView();
    }

    ComPtr<DirectoryOrg> Directory() const { return GetDirectoryOrg(*context); }

    /// Also turns to the page.
    void Find(const Criteria& criteria) {
        Search(criteria);
        Directories().ActivatePage(Directory());
        Idle();
    }

    CellControllers Cells() const { return *Directories().GetActivePageCells(); }

    std::vector<Card> Cards() const {
        std::vector<Card> cards;
        for (const auto& cell : Cells()) {
            if (auto* card = dynamic_cast<DirectoryOrg::CellCtl*>(cell.Get()))
                cards.emplace_back(card);
        }
        return cards;
    }

    Rows Listed() const {
        Rows rows;
        for (const Card& card : Cards())
            rows.push_back(card->GetFound().record.org);
        return rows;
    }

    /// Whether or not the link is in sight.
    static HRESULT Follow(const ComPtr<VeskCore::IDirectoryViewCellController>& cell, const std::wstring& link) {
        return cell.As<VeskCore::IDirectoryHTMLViewCellController>()->OnLink(Bstr(link).Get());
    }

    static std::size_t Occurrences(std::wstring_view text, std::wstring_view part) {
        std::size_t count = 0;
        for (auto at = text.find(part); at != text.npos; at = text.find(part, at + 1))
            ++count;
        return count;
    }
};
