#include "feedback/card/CardDraft.h"

#include <concepts>
#include <stdexcept>

namespace Feedback {
namespace {

/// Goes once through a card, and writes it into the text or reads it from there. Each text has its length before it.
class CardArchive {
public:
    CardArchive() : m_isReading(false) {}
    explicit CardArchive(std::wstring text) : m_isReading(true), m_text(std::move(text)) {}

    void Value(std::wstring& text) {
        std::size_t size = text.size();
        Value(size);
        if (!m_isReading) {
            m_text += text;
            return;
        }
        if (size > m_text.size() - m_position)
            throw std::runtime_error("the draft of a card is cut");
        text = m_text.substr(m_position, size);
        m_position += size;
    }

    template <class Number>
    requires std::integral<Number> || std::is_enum_v<Number>
    void Value(Number& number) {
        if (!m_isReading) {
            m_text += std::to_wstring(static_cast<long long>(number)) + L' ';
            return;
        }
        const std::size_t end = m_text.find(L' ', m_position);
        if (end == std::wstring::npos)
            throw std::runtime_error("the draft of a card is cut");
        number = static_cast<Number>(std::stoll(m_text.substr(m_position, end - m_position)));
        m_position = end + 1;
    }

    void Values(auto&... values) { (Value(values), ...); }

    void Record(Organization& record) { Values(record.comment, record.caption, record.stable_id); }
    void Record(OrganizationRubrics& record) { Values(record.comment); }
    void Record(OrganizationRubric& record) { Values(record.stable_id, record.name, record.index); }
    void Record(Branches&) {}
    void Record(Branch& record) { Values(record.comment, record.address, record.office, record.description); }
    void Record(ContactGroups&) {}
    void Record(ContactGroup& record) { Values(record.comment, record.caption); }
    void Record(Contact& record) {
        Values(record.comment, record.type, record.value, record.additional, record.description);
    }
    void Record(Hours& record) { Values(record.comment, record.schedule, record.work_comment); }
    void Record(PaymentTypes& record) {
        Value(record.comment);
        Resize(record.types);
        for (std::wstring& type : record.types)
            Value(type);
    }

    /// Null only before it is read.
    template <class T>
    void Item(KeeperPtr<T>& keeper) {
        bool existing = keeper && keeper->existing;
        ChangeState state = keeper ? keeper->state : ChangeState::NotChanged;
        T before = keeper ? keeper->old_value : T(), now = keeper ? keeper->value : T();
        Values(existing, state);
        Record(before);
        Record(now);
        if (m_isReading) {
            keeper = std::make_shared<Keeper<T>>(std::move(before), existing);
            keeper->Set(std::move(now));
            if (state == ChangeState::Deleted)
                keeper->Delete();
        }
        Below(*keeper);
    }

    bool IsAtEnd() const { return m_position == m_text.size(); }
    const std::wstring& Text() const { return m_text; }

private:
    void OptionalItem(auto& keeper) {
        bool isThere = keeper != nullptr;
        Value(isThere);
        if (isThere)
            Item(keeper);
    }

    void Below(auto&) {}
    void Below(Keeper<Organization>& keeper) {
        Item(keeper.rubrics);
        Item(keeper.branches);
    }
    void Below(Keeper<OrganizationRubrics>& keeper) { Items(keeper.items); }
    void Below(Keeper<Branches>& keeper) { Items(keeper.items); }
    void Below(Keeper<Branch>& keeper) {
        Item(keeper.rubrics);
        Item(keeper.contact_groups);
        OptionalItem(keeper.hours);
        OptionalItem(keeper.payment_types);
    }
    void Below(Keeper<ContactGroups>& keeper) { Items(keeper.items); }
    void Below(Keeper<ContactGroup>& keeper) { Items(keeper.contacts); }

    void Items(auto& list) {
        Resize(list);
        for (auto& item : list)
            Item(item);
    }

    void Resize(auto& list) {
        std::size_t size = list.size();
        Value(size);
        if (size > m_text.size())
            throw std::runtime_error("the draft of a card is cut");
        list.resize(size);
    }

    const bool m_isReading;
    std::wstring m_text;
    std::size_t m_position = 0;
};

} // namespace

std::wstring PackCard(const Keeper<Organization>& card) {
    CardArchive archive;
    auto copy = std::make_shared<Keeper<Organization>>(card);
    archive.Item(copy);
    return archive.Text();
}

KeeperPtr<Organization> UnpackCard(const std::wstring& text) try {
    CardArchive archive(text);
    KeeperPtr<Organization> card;
    archive.Item(card);
    return archive.IsAtEnd() ? card : nullptr;
} catch (const std::exception&) {
    return nullptr;
}

Draft OpenCardDraft(City& city, const Keeper<Organization>& card) {
    return {city,
            card.existing ? L"card " + std::to_wstring(card.old_value.stable_id) : L"new " + card.old_value.caption};
}

Draft OpenNameDraft(City& city) {
    return {city, L"new"};
}

void ForgetCard(City& city, const Keeper<Organization>& card) {
    OpenCardDraft(city, card).Save({});
    if (!card.existing)
        OpenNameDraft(city).Save({});
}

} // namespace Feedback
