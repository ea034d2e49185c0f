#include "feedback/card/CardChanges.h"

#include "feedback/card/ChangesLayer.h"
#include "feedback/card/RecordFields.h"
#include "feedback/drafts/PackedText.h"

#include <algorithm>
#include <stdexcept>

namespace Feedback {
namespace {

/// Begins an older text, which lacks the branches that the user has left as they were. All are read alike.
constexpr std::wstring_view kOnlyChanges = L"changes ";

/// Branches and their contacts are kept unchanged too: by them the changed ones are found in the next issue.
template <class T>
bool IsKept(const Keeper<T>& item) {
    return !std::is_same_v<T, OrganizationRubric> || HasChanges(item);
}

/// Goes once through the items of a card that are kept, and writes them into the text or reads them from there.
class ChangesArchive {
public:
    ChangesArchive() = default;
    explicit ChangesArchive(std::wstring text) : m_text(std::move(text)) {}

    /// Null only before it is read.
    template <class T>
    void Item(KeeperPtr<T>& keeper) {
        bool existing = keeper && keeper->existing;
        ChangeState state = keeper ? keeper->state : ChangeState::NotChanged;
        T before = keeper ? keeper->seen_value : T(), now = keeper ? keeper->value : T();
        m_text.Values(existing, state);
        Record(before);
        Record(now);
        if (m_text.IsReading()) {
            keeper = std::make_shared<Keeper<T>>(std::move(before), existing);
            keeper->Set(std::move(now));
            if (state == ChangeState::Deleted)
                keeper->Delete();
        }
        Below(*keeper);
    }

    const PackedText& Text() const { return m_text; }

private:
    template <class T>
    void Record(T& record) {
        std::apply([&](auto&... fields) { (Field(fields), ...); }, FieldsOf(record));
    }

    void Field(auto& field) { m_text.Value(field); }
    void Field(std::vector<std::wstring>& texts) {
        std::size_t size = texts.size();
        m_text.Size(size);
        texts.resize(size);
        for (std::wstring& text : texts)
            m_text.Value(text);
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

    void OptionalItem(auto& keeper) {
        bool isThere = keeper && HasChanges(*keeper);
        m_text.Value(isThere);
        if (isThere)
            Item(keeper);
    }

    template <class T>
    void Items(KeeperList<T>& list) {
        const bool isReading = m_text.IsReading();
        std::size_t size = std::ranges::count_if(list, [](const auto& item) { return IsKept(*item); });
        m_text.Size(size);
        if (isReading)
            list.resize(size);
        for (auto& item : list)
            if (isReading || IsKept(*item))
                Item(item);
    }

    PackedText m_text;
};

/// Null for a text that can't be read.
KeeperPtr<Organization> Unpack(std::wstring_view text) try {
    if (text.starts_with(kOnlyChanges))
        text.remove_prefix(kOnlyChanges.size());
    ChangesArchive archive{std::wstring(text)};
    KeeperPtr<Organization> changes;
    archive.Item(changes);
    return archive.Text().IsAtEnd() ? changes : nullptr;
} catch (const std::exception&) {
    return nullptr;
}

} // namespace

std::wstring PackChanges(const Keeper<Organization>& card) {
    if (!HasChanges(card))
        return {};
    ChangesArchive archive;
    auto copy = std::make_shared<Keeper<Organization>>(card);
    archive.Item(copy);
    return archive.Text().Text();
}

void LayOver(const std::wstring& text, Keeper<Organization>& card, const RubricFinder& findRubric) {
    if (const auto changes = Unpack(text))
        LayOver(*changes, card, findRubric, !text.starts_with(kOnlyChanges));
}

} // namespace Feedback
