#include "ui/search/rubrictree/VeskRubricatorTreeFill.h"

#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/search/UniSearchClientCustomized.h"
#include "data/file/vesk_data_file.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Messages.h"
#include "ui/frame/VeskPaintManager.h"
#include "ui/search/rubrics/Rubrics.h"

namespace {

/// A shorter text finds too much to show it all at once.
constexpr std::size_t kShortestTextThatExpands = 3;

class RedrawPause {
public:
    explicit RedrawPause(HWND window) : m_window(window) { SendMessageW(window, WM_SETREDRAW, FALSE, 0); }
    RedrawPause(const RedrawPause&) = delete;
    RedrawPause& operator=(const RedrawPause&) = delete;

    ~RedrawPause() {
        SendMessageW(m_window, WM_SETREDRAW, TRUE, 0);
        InvalidateRect(m_window, nullptr, TRUE);
    }

private:
    HWND m_window;
};

const VeskData::tbl_rub3* LeafTable(City& city) {
    return city.GetDataFile().get_tables().get<VeskData::tbl_rub3>();
}

} // namespace

void VeskRubricatorTreeFill::Reset(VeskCustomTreeCtrl& tree, City& city) {
    m_tree = &tree;
    m_city = &city;
    m_fill = {};
}

// Filling

void VeskRubricatorTreeFill::FillTree(const std::wstring& text, std::uint32_t rubricToSelect) {
    const RedrawPause pause(m_tree->Handle());
    m_filterText = text;
    m_tree->DeleteAllItems();
    m_fill = {};
    text.empty() ? FillAll() : FillFromSearch(text);

    const RubricItemData wanted{RubricItemData::Leaf, rubricToSelect};
    HTREEITEM selection = rubricToSelect ? m_tree->FindItem(wanted.Word(), TVI_ROOT, true) : nullptr;
    if (!selection)
        selection = m_fill.firstLeaf ? m_fill.firstLeaf : m_fill.firstPopular;
    m_tree->SelectItem(selection);
}

void VeskRubricatorTreeFill::FillAll() {
    const auto add = [this](std::uint32_t main, const wchar_t* mainName, std::uint32_t group, const wchar_t* groupName,
                            std::uint32_t leaf, const wchar_t* leafName, const auto& /*aliases*/, auto /*match*/) {
        AddRubric({main, mainName}, {group, groupName}, {leaf, leafName}, {});
        return true;
    };
    if (const auto* leaves = LeafTable(*m_city))
        leaves->enumerate_tree(add, {}, false);
}

void VeskRubricatorTreeFill::FillFromSearch(const std::wstring& text) {
    BaseQueryCache& cache = m_city->GetQueryCache();
    for (const auto& hit : GetSearchClient().SearchWithTableLimit(text)) {
        const std::uint32_t group = cache.rub3_query_rub2()->key_of(hit.GetRowId());
        const std::uint32_t main = cache.rub2_query_rub1()->key_of(group);
        AddRubric({main, cache.rub1_query_name()->get(main)}, {group, cache.rub2_query_name()->get(group)},
                  {hit.GetRowId(), cache.rub3_query_name()->get(hit.GetRowId())}, hit.GetSynonym());
    }
}

UniSearchClientCustomized& VeskRubricatorTreeFill::GetSearchClient() {
    if (!m_searchClient)
        m_searchClient = CreateRubricSearchClient(*m_city);
    return *m_searchClient;
}

/// The order of the calls is kept, so a branch shows again when rubrics of another have come in between.
void VeskRubricatorTreeFill::AddRubric(const Rubric& main, const Rubric& group, const Rubric& leaf,
                                       const std::wstring& keyWords) {
    const bool isNewMain = EnterBranch(m_fill.main, RubricItemData::Main, main, TVI_ROOT);
    const bool isNewGroup = EnterBranch(m_fill.group, RubricItemData::Group, group, m_fill.main);
    if (isNewMain)
        m_tree->AddItemState(m_fill.main, TVIS_BOLD);

    if (leaf.name.starts_with(L' ')) {
        const HTREEITEM copy =
            InsertLeaf(leaf, keyWords, TVI_ROOT, m_fill.firstPopular ? m_fill.firstPopular : TVI_FIRST);
        if (!m_fill.firstPopular)
            m_fill.firstPopular = copy;
    }
    const HTREEITEM item = InsertLeaf(leaf, keyWords, m_fill.group, TVI_LAST);
    if (!m_fill.firstLeaf && !m_filterText.empty())
        m_fill.firstLeaf = item;

    if (m_filterText.size() >= kShortestTextThatExpands && (isNewMain || isNewGroup))
        m_tree->ExpandAll(isNewMain ? m_fill.main : m_fill.group);
}

/// Makes a new current branch unless the rubric is the current one's. True if it did.
bool VeskRubricatorTreeFill::EnterBranch(HTREEITEM& branch, RubricItemData::Level level, const Rubric& rubric,
                                         HTREEITEM parent) {
    if (branch && DataOf(branch).id == rubric.id)
        return false;
    branch = m_tree->InsertItem(rubric.name, RubricItemData{level, rubric.id, m_filterText.empty()}.Word(), parent);
    return true;
}

HTREEITEM VeskRubricatorTreeFill::InsertLeaf(const Rubric& leaf, const std::wstring& keyWords, HTREEITEM parent,
                                             HTREEITEM after) {
    const RubricItemData data{.level = RubricItemData::Leaf, .id = leaf.id, .disabled = !IsRubricAllowed(leaf.id)};
    const HTREEITEM item =
        m_tree->InsertItem(leaf.name.substr(leaf.name.starts_with(L' ')), data.Word(), parent, after);
    if (!keyWords.empty()) {
        m_tree->InsertItem(keyWords, RubricItemData{.disabled = data.disabled}.Word(), item);
        m_tree->AddItemState(item, TVIS_EXPANDED);
    }
    return item;
}

// Completing a branch that shows only what was found

void VeskRubricatorTreeFill::ExpandItem(HTREEITEM item) {
    RubricItemData data = DataOf(item);
    const bool isBranch = data.level == RubricItemData::Main || data.level == RubricItemData::Group;
    const bool wasOpen = TreeView_GetItem(m_tree->Handle(), item).state & (TVIS_EXPANDED | TVIS_EXPANDEDONCE);
    if (isBranch && wasOpen && !data.complete) {
        const RedrawPause pause(m_tree->Handle());
        data.level == RubricItemData::Main ? CompleteRubric1(item, data.id) : CompleteRubric2(item, data.id);
        data.complete = true;
        m_tree->SetItemData(item, data.Word());
    }
    m_tree->Expand(item);
}

void VeskRubricatorTreeFill::CompleteRubric1(HTREEITEM main, std::uint32_t id) {
    const auto add = [&](std::uint32_t group, const wchar_t* groupName, std::uint32_t leaf, const wchar_t* leafName) {
        AddSubRubric(main, {group, groupName}, {leaf, leafName});
        return true;
    };
    LeafTable(*m_city)->for_each_in_rub1(add, id);
}

void VeskRubricatorTreeFill::CompleteRubric2(HTREEITEM group, std::uint32_t id) {
    const auto add = [&](std::uint32_t leaf, const wchar_t* leafName) {
        AddLeafRubric(group, {leaf, leafName});
        return true;
    };
    LeafTable(*m_city)->for_each_in_rub2(add, id);
}

void VeskRubricatorTreeFill::AddSubRubric(HTREEITEM main, const Rubric& group, const Rubric& leaf) {
    const std::uint32_t partial = RubricItemData{RubricItemData::Group, group.id}.Word();
    const std::uint32_t complete = RubricItemData{RubricItemData::Group, group.id, true}.Word();

    HTREEITEM item = m_tree->FindItem(complete, main, false);
    if (!item)
        item = m_tree->FindItem(partial, main, false);
    if (!item)
        item = m_tree->InsertItem(group.name, complete, main);
    m_tree->SetItemData(item, complete);
    AddLeafRubric(item, leaf);
}

void VeskRubricatorTreeFill::AddLeafRubric(HTREEITEM group, const Rubric& leaf) {
    if (!m_tree->FindItem(RubricItemData{RubricItemData::Leaf, leaf.id}.Word(), group, true))
        InsertLeaf(leaf, {}, group, TVI_LAST);
}

// Answers to the tree

bool VeskRubricatorTreeFill::SetCursorForItem(HTREEITEM item) {
    const bool isLink = IsLeafRubric(item) && IsEnabled(item);
    if (isLink)
        SetCursor(LoadCursorW(nullptr, IDC_HAND));
    return isLink;
}

VeskPaintManager& VeskRubricatorTreeFill::GetPaintManager() const {
    return GetVeskPaintManager();
}

bool VeskRubricatorTreeFill::ItemDataMatches(std::uint32_t a, std::uint32_t b) const {
    return ((a ^ b) & ~RubricItemData{.disabled = true}.Word()) == 0;
}
