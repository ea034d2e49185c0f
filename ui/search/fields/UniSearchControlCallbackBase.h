#pragma once

#include "ui/search/popup/IUniSearchControlCallback.h"
#include "ui/search/popup/UniSearchPopupControlBehavior.h"

#include <functional>
#include <map>
#include <string_view>

class MapObjectInfoActions;
class VeskCOMDatabase;

/// What all search fields share: they own a behaviour, and turn its hits into rows. A field adds OnEnter,
/// GetBaseViewContext and RegisterResultKinds, which is called at the first query.
class UniSearchControlCallbackBase : public IUniSearchControlCallback {
public:
    /// It refuses a hit by throwing.
    using ItemFactory = std::function<PopupCtrlItemPtr(VeskCOMDatabase& database, MapObjectInfoActions& actions,
                                                       const UniSearch::Interpreter::TranslatedSearchResult& hit)>;

    /// A table that has a factory keeps it.
    void RegisterKind(const UniSearch::Dictionary::DictionaryTable* table, ItemFactory factory);

    /// For a table of the data base, by its name. Nothing happens when the behaviour's client cannot search it.
    template <class Item>
    void RegisterKind(std::string_view tableName) {
        if (const auto* table = FindTable(tableName))
            RegisterKind(table, [](VeskCOMDatabase& database, MapObjectInfoActions& actions, const auto& hit) {
                return std::make_shared<Item>(database, actions, hit);
            });
    }

    /// Takes the place of the one before.
    UniSearchPopupControlBehavior& CreatePopupBehavior();
    /// Null until it is created.
    UniSearchPopupControlBehavior* GetBehavior() const { return m_behavior.get(); }

    /// Hits without a factory, and those that it refuses, are left out.
    PopupCtrlItems GetResults(const UniSearch::Interpreter::TranslatedSearchResults& hits) override;
    void PostProcessResults(PopupCtrlItems&) override {}
    PopupCtrlItemPtr GetSpecialItem(const std::wstring&) override { return nullptr; }
    /// The rows get the theme's colours.
    void FillPopup(VeskPopupCtrl& control, const PopupCtrlItems& items) override;

protected:
    void DeletePopupBehavior() { m_behavior.reset(); }

private:
    const UniSearch::Dictionary::DictionaryTable* FindTable(std::string_view tableName) const;

    std::unique_ptr<UniSearchPopupControlBehavior> m_behavior;
    std::map<const UniSearch::Dictionary::DictionaryTable*, ItemFactory> m_kinds;
};
