#include "feedback/card/LoadCardModel.h"

#include "api/idl/Commands.h"
#include "api/idl/HtmlView.h"
#include "api/rows/OrgRows.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/cards/VeskContactList.h"
#include "api/rows/tables/RowCount.h"
#include "api/rows/tables/VeskCOMTableOrg.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/log/Log.h"
#include "core/text/Escaping.h"
#include "data/tables/organisations/WorkTimeWeek.h"
#include "data/tables/rubrics/rubric_tables.h"
#include "feedback/card/CardChanges.h"

namespace Feedback {
namespace {

using Entry = VeskCOMDataRowOrgFilContactEntry;
using Kind = Entry::Kind;

template <class T>
KeeperPtr<T> Loaded(T value) {
    return std::make_shared<Keeper<T>>(std::move(value), true);
}

OrganizationRubric MakeRubric(BaseQueryCache& cache, std::uint32_t row) {
    auto* ids = cache.rub3_query_rub3_id();
    return {.stable_id = ids ? static_cast<std::int32_t>(ids->id(row)) : 0,
            .name = cache.rub3_query_name()->get(row),
            .index = static_cast<std::int32_t>(row)};
}

class CardLoader {
public:
    explicit CardLoader(VeskCOMDatabase& database)
        : m_database(database), m_cache(database.GetCity().GetQueryCache()) {}

    KeeperPtr<Organization> Load(std::uint32_t row) {
        const auto org = m_database.GetOrgTable().GetOrg(row);
        auto organization = MakeOrganization(
            {.caption = HtmlUnescape(org->GetNameHtml()), .stable_id = static_cast<std::int32_t>(org->GetStableId())},
            true);
        LoadRubrics(m_cache.org_rub_query(), row, organization->rubrics->items);
        for (std::size_t position = 0; position < org->GetBranchCount(); ++position) {
            if (const auto branch = org->GetBranchAt(position))
                organization->branches->items.push_back(LoadBranch(*branch.Get()));
        }
        return organization;
    }

private:
    /// The query is null in a city without its table.
    void LoadRubrics(VeskData::itf_rub::i_query_rub* query, std::uint32_t owner,
                     KeeperList<OrganizationRubric>& rubrics) {
        for (bool found = query && query->find(owner); found; found = query->next()) {
            rubrics.push_back(Loaded(MakeRubric(m_cache, query->rub())));
        }
    }

    KeeperPtr<Branch> LoadBranch(IVeskCOMDataRowOrgFilInternal& row) {
        auto branch =
            MakeBranch({.address = HtmlUnescape(row.GetAddressText()), .office = HtmlUnescape(row.GetOffice())}, true);
        LoadRubrics(m_cache.fil_rub_query(), row.GetIndex(), branch->rubrics->items);
        LoadContacts(row, branch->contact_groups->items);
        LoadHours(row, branch->hours);
        if (const auto& types = row.GetPaymentTypes(); !types.empty())
            branch->payment_types = Loaded<PaymentTypes>({.types = types});
        return branch;
    }

    static void LoadContacts(IVeskCOMDataRowOrgFilInternal& row, KeeperList<ContactGroup>& groups) {
        for (const VeskContactGroup& loaded : row.GetContactList().GetGroups()) {
            groups.push_back(Loaded<ContactGroup>({.caption = loaded.title}));
            for (const auto& entry : loaded.entries)
                groups.back()->contacts.push_back(Loaded(MakeContact(*entry)));
        }
        if (groups.empty())
            groups.push_back(Loaded<ContactGroup>({}));
    }

    static Contact MakeContact(const Entry& entry) {
        Contact contact{.type = TypeOf(entry.GetKind()),
                        .value = entry.GetValue(),
                        .description = HtmlUnescape(entry.GetComment())};
        if (const auto* phone = dynamic_cast<const VeskCOMDataRowOrgFilContactPhone*>(&entry))
            contact.additional = phone->GetTexts().extension;
        else if (const auto* site = dynamic_cast<const VeskCOMDataRowOrgFilContactWww*>(&entry))
            contact.value = site->GetLink();
        return contact;
    }

    static ContactType TypeOf(Kind kind) {
        switch (kind) {
        case Kind::contact_fax: return ContactType::Fax;
        case Kind::contact_web: return ContactType::Site;
        case Kind::contact_mail: return ContactType::Email;
        case Kind::contact_icq: return ContactType::Icq;
        case Kind::contact_jabber: return ContactType::Jabber;
        case Kind::contact_skype: return ContactType::Skype;
        default: return ContactType::Phone;
        }
    }

    void LoadHours(IVeskCOMDataRowOrgFilInternal& row, KeeperPtr<Hours>& hours) try {
        auto* branches = m_cache.fil_query_cardscan();
        auto* schedules = m_cache.wrk_time_query();
        if (!branches->go_to(row.GetIndex()) || branches->wrk_time() == 0 || !schedules)
            return;
        const wchar_t* schedule = schedules->schedule(branches->wrk_time());
        if (schedule && WorkTimeWeek::Parse(schedule))
            hours = Loaded<Hours>({.schedule = schedule, .work_comment = HtmlUnescape(row.GetWorkTimeComment())});
    } catch (const std::exception& error) {
        VeskLog::Log<VeskLog::lvl::ERROR>(L"Feedback")
            << "can't read the hours of branch " << row.GetIndex() << ": " << error.what();
    }

    VeskCOMDatabase& m_database;
    BaseQueryCache& m_cache;
};

OrganizationRubric FindRubric(City& city, const std::wstring& name) {
    BaseQueryCache& cache = city.GetQueryCache();
    for (std::uint32_t row = RowCount<VeskData::tbl_rub3>(city); row >= VeskData::kFirstRow; --row) {
        if (cache.rub3_query_name()->get(row) == name)
            return MakeRubric(cache, row);
    }
    return {.name = name};
}

} // namespace

KeeperPtr<Organization> LoadOrganization(VeskCOMDatabase& database, std::uint32_t row) {
    return CardLoader(database).Load(row);
}

std::shared_ptr<Draft> OpenQuestionnaire(City& city, const std::wstring& name) {
    return std::make_shared<Draft>(city, L"questionnaire",
                                   [&](const Draft& kept) { return name.empty() || kept.Text(kNamePart) == name; });
}

CardModel LoadCardModel(VeskCOMDatabase& database, CardPage page, std::uint32_t row, const std::wstring& newName) {
    page.offersFirstPhone = row == 0;
    const auto card = row == 0 ? MakeOrganization({.caption = newName}, false) : LoadOrganization(database, row);
    const auto draft = row == 0 ? OpenQuestionnaire(page.city, newName)
                                : std::make_shared<Draft>(page.city, L"card " + std::to_wstring(card->value.stable_id));
    if (row == 0)
        draft->Keep(newName, kNamePart);
    LayOver(draft->Text(), *card, [&](const std::wstring& name) { return FindRubric(page.city, name); });
    draft->Keep(PackChanges(*card)); // the city may have made some of them by now
    page.onChanged = [draft, onChanged = std::move(page.onChanged), weak = std::weak_ptr(card)] {
        if (const auto changed = weak.lock())
            draft->Keep(PackChanges(*changed));
        if (onChanged)
            onChanged();
    };

    SetCardImages(page);
    auto controller = Controller<Organization>::Create(std::make_shared<CardPage>(std::move(page)), card);
    return {card, std::move(controller), draft};
}

} // namespace Feedback
