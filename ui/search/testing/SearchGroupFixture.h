#pragma once

#include "api/idl/Criteria.h"
#include "directory/DirectoryCollection.h"
#include "platform/ribbon/ControlClasses.h"
#include "ui/frame/testing/FrameFixture.h"
#include "ui/search/VeskSearchGroup.h"

/// A search group on a tab of its own, which is shown, and what the directories were last asked.
class SearchGroupFixture : public FrameFixture {
protected:
    VeskSearchGroup& AddGroup(const std::wstring& tag = L"Test", VeskCore::ICommandPopup* searchPopup = nullptr) {
        VeskRibbonTab* tab = Ribbon().TabByTag(L"TestTab");
        if (!tab)
            tab = &Ribbon().AddTab(L"Проба", L"TestTab", L"9000");
        Ribbon().SelectTab(*tab);

        VeskSearchGroup& group = tab->CreateGroupSearch(L"Группа", tag, L"0010");
        group.AddSearchAndClearButtons(searchPopup);
        return group;
    }

    /// Without a field the group would be hidden.
    static void AddPhoneField(VeskSearchGroup& group) {
        group.AddItem(std::make_shared<VeskSearchGroup::ItemInternal>(MakeControlOfClass(L"SearchPhone"), 100,
                                                                      ControlPlacement::FromCode(L"010")));
    }

    /// Throws when there is none with that tag.
    static CXTPControl& ControlOf(VeskSearchGroup& group, const std::wstring& tag) {
        for (const CXTPControlPtr& control : group.GetControls())
            if (control->GetTag() == tag)
                return *control;
        throw std::out_of_range("no such control");
    }

    void Search(VeskSearchGroup& group) {
        group.DoSearch();
        Idle();
    }

    std::wstring Caption() const { return context->GetDirectoryCollection().GetSearchCaption(); }
    std::wstring Description() const { return context->GetDirectoryCollection().GetSearchDescription(); }

    bool HasCriterion(const std::wstring& name) const {
        const auto criteria = context->GetDirectoryCollection().GetCurrentCriteria();
        return criteria && Ask(criteria, &VeskCore::ICriteriaSet::get_Exists, name);
    }

    Variant Criterion(const std::wstring& name) const {
        const auto criteria = context->GetDirectoryCollection().GetCurrentCriteria();
        return Ask(criteria, &VeskCore::ICriteriaSet::get_Criterion, name);
    }
};
