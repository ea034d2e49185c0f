#include "ui/search/fields/UniSearchControlCallbackBase.h"

#include "app/view/BaseViewThreadContext.h"
#include "city/search/UniSearchClientCustomized.h"
#include "core/log/Log.h"
#include "map/ui/LocationResolver.h"
#include "ui/search/items/UniSearchItems.h"
#include "ui/search/popup/VeskPopupCtrlItem.h"

namespace {

void TellApart(LocationResolver& places, const PopupCtrlItems& items) {
    std::vector<UniSearchItemBase*> rows;
    std::vector<std::wstring> readings;
    for (const PopupCtrlItemPtr& item : items) {
        if (auto* row = dynamic_cast<UniSearchItemBase*>(item.get())) {
            rows.push_back(row);
            readings.push_back(row->GetText() + L'\n' + row->GetTypeText());
        }
    }
    const auto surroundings = places.TellApart(readings, [&](std::size_t index) { return rows[index]->FindPoint(); });
    for (std::size_t index = 0; index < rows.size(); ++index)
        rows[index]->SetSurroundings(surroundings[index]);
}

} // namespace

void UniSearchControlCallbackBase::RegisterKind(const UniSearch::Dictionary::DictionaryTable* table,
                                                ItemFactory factory) {
    m_kinds.try_emplace(table, std::move(factory));
}

const UniSearch::Dictionary::DictionaryTable*
UniSearchControlCallbackBase::FindTable(std::string_view tableName) const {
    if (!m_behavior || !m_behavior->GetSearchClient())
        return nullptr;
    return m_behavior->GetSearchClient()->GetContext()->GetTable(MakeResultKindKey(tableName));
}

UniSearchPopupControlBehavior& UniSearchControlCallbackBase::CreatePopupBehavior() {
    BaseViewThreadContext& context = GetBaseViewContext();
    m_behavior = std::make_unique<UniSearchPopupControlBehavior>(context.GetTimedDelayActionContainer(),
                                                                 context.GetCommandBars());
    return *m_behavior;
}

PopupCtrlItems UniSearchControlCallbackBase::GetResults(const UniSearch::Interpreter::TranslatedSearchResults& hits) {
    if (m_kinds.empty())
        RegisterResultKinds();

    PopupCtrlItems items;
    items.reserve(hits.size());
    VeskCOMDatabase& database = GetBaseViewContext().GetCOMDatabase();
    MapObjectInfoActions& actions = GetBaseViewContext().GetMapObjectInfoActions();
    for (const auto& hit : hits) {
        const auto kind = m_kinds.find(hit.GetTable());
        if (kind == m_kinds.end())
            continue;

        try {
            hit.GetTitle(); // A row that cannot be read is left out here, and not found out while painting.
            hit.GetDescription();
            hit.GetSynonym();
            items.push_back(kind->second(database, actions, hit));
        } catch (const std::exception& error) {
            VeskLog::Log<VeskLog::lvl::TRACE>(L"UniSearchControlCallbackBase") << "hit left out: " << error.what();
        }
    }
    TellApart(GetBaseViewContext().GetLocationResolver(), items);
    return items;
}

void UniSearchControlCallbackBase::FillPopup(VeskPopupCtrl& control, const PopupCtrlItems& items) {
    control.ClearItems();
    for (const PopupCtrlItemPtr& item : items) {
        if (auto* coloured = dynamic_cast<PopupCtrlItemBase*>(item.get()))
            coloured->SetColors(&GetThemePopupColors());
        if (item)
            control.AddItem(item);
    }
}
