#pragma once

#include "ui/search/rubrictree/RubricItemData.h"
#include "ui/search/rubrictree/VeskCustomTreeCtrl.h"

#include <memory>

class City;
class UniSearchClientCustomized;

/// Fills a tree with the rubrics, all of them or those that a text finds, and tells it what its items are. Popular
/// rubrics, whose names begin with a space, also stand at the top. What the tables, the search or IsRubricAllowed throw
/// ends a fill and passes through.
class VeskRubricatorTreeFill : public IVeskCustomTreeDrawConfigurator {
public:
    virtual ~VeskRubricatorTreeFill() = default;

    /// Neither is owned. To be called before anything else.
    void Reset(VeskCustomTreeCtrl& tree, City& city);

    /// The text is also the one to highlight. Selects the rubric if it is there, else the first one found.
    void FillTree(const std::wstring& text, std::uint32_t rubricToSelect);
    /// Opens a branch. One that has been open before first gets the rubrics that the text did not find.
    void ExpandItem(HTREEITEM item);

    bool SetCursorForItem(HTREEITEM item) override;
    std::wstring GetHighlightText() const override { return m_filterText; }
    void SetHighlightText(std::wstring text) override { m_filterText = std::move(text); }
    VeskPaintManager& GetPaintManager() const override;
    bool IsTopLevelRubric(HTREEITEM item) const override { return DataOf(item).level == RubricItemData::Main; }
    bool IsLeafRubric(HTREEITEM item) const override { return DataOf(item).level == RubricItemData::Leaf; }
    bool IsKeywordLine(HTREEITEM item) const override { return DataOf(item).level == RubricItemData::Keywords; }
    bool DrawsBranchLines(HTREEITEM item) const override { return IsLeafRubric(item); }
    bool IsHighlightable(HTREEITEM item) const override { return DataOf(item).level >= RubricItemData::Group; }
    bool IsEnabled(HTREEITEM item) const override { return !DataOf(item).disabled; }
    bool ItemDataMatches(std::uint32_t a, std::uint32_t b) const override;
    void OnKillFocus() override {}

protected:
    /// Asked for each rubric of the third level that goes into the tree.
    virtual bool IsRubricAllowed(std::uint32_t rubric) = 0;

    VeskCustomTreeCtrl& Tree() const { return *m_tree; }
    RubricItemData DataOf(HTREEITEM item) const { return RubricItemData::FromWord(m_tree->GetItemData(item)); }

private:
    struct Rubric {
        std::uint32_t id;
        std::wstring name;
    };

    /// Where one fill has got to.
    struct type_rub_enum_ctx {
        HTREEITEM firstPopular = nullptr;
        HTREEITEM firstLeaf = nullptr;
        HTREEITEM main = nullptr;
        HTREEITEM group = nullptr;
    };

    UniSearchClientCustomized& GetSearchClient();
    void FillAll();
    void FillFromSearch(const std::wstring& text);
    void AddRubric(const Rubric& main, const Rubric& group, const Rubric& leaf, const std::wstring& keyWords);
    bool EnterBranch(HTREEITEM& branch, RubricItemData::Level level, const Rubric& rubric, HTREEITEM parent);
    HTREEITEM InsertLeaf(const Rubric& leaf, const std::wstring& keyWords, HTREEITEM parent, HTREEITEM after);

    void CompleteRubric1(HTREEITEM main, std::uint32_t id);
    void CompleteRubric2(HTREEITEM group, std::uint32_t id);
    void AddSubRubric(HTREEITEM main, const Rubric& group, const Rubric& leaf);
    void AddLeafRubric(HTREEITEM group, const Rubric& leaf);

    VeskCustomTreeCtrl* m_tree = nullptr;
    City* m_city = nullptr;
    std::wstring m_filterText;
    type_rub_enum_ctx m_fill;
    std::shared_ptr<UniSearchClientCustomized> m_searchClient;
};
